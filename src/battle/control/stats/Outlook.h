// What windows between battles tell of traps is what these will do: as long as one of these lasts,
// Battle::Stats() are those that the player has on every stage. In a battle it changes nothing.
#pragma once

#include "battle/control/stats/GameStats.h"
#include "profile/UserProfile.h"

class Outlook
{
public:
    Outlook() { _current = &_stats; }
    ~Outlook() { _current = nullptr; }
    Outlook(const Outlook&) = delete;

    static const GameStats* Current() { return _current; } // none: nobody looks ahead

private:
    GameStats _stats = GameStats::Compute(UserProfile::Instance(), nullptr);
    static inline const GameStats* _current = nullptr;
};
