// What a player buys, wears, learns and takes along, through the windows for it.
#pragma once

#include "balance/Bot.h"
#include "balance/whole/Guest.h"

class Outfit
{
public:
    explicit Outfit(Guest& guest) : _guest(guest), _hand(guest.TheHand) {}

    // On the map
    void GoShopping(); // whatever he can pay: first what lasts, then cards
    void GoShoppingInRun();
    void WearAndLearn(); // sigils, and a conqueror's skills

    // In the loadout that is open. Who has failed there tries other traps.
    void ChooseBelt(const Ways::Traffic& expected, bool hasFailed);

private:
    void WearSigils();
    void LearnAsConqueror();
    void Master(const std::vector<TrapType>& belt);
    void Learn(TrapType type, int tier);

    Guest& _guest;
    Hand& _hand;
    std::vector<TrapType> _mastered; // to which all gems went
};
