// Buys and gives back what traps have learnt, for the gems of the campaign or of the run that is
// being played. Callers save once they are done.
#pragma once

#include "data/types/TrapTypes.h"

class TrapMastery
{
public:
    static int Gems();
    static int MaxLevel(TrapType type);   // 0: it learns nothing
    static int BonusLevel(TrapType type); // comes on top of what was bought
    static int NextPrice(TrapType type);  // gems; 0: there is no further level
    static bool CanLearn(TrapType type);  // the player has the trap, and it can be mastered

    // How many levels one click stands for.
    static int GetRepeatCount(TrapType type, bool isAdding, bool isShiftHeld, bool isControlHeld);
    // Both go as far as gems and levels reach, and tell whether anything has changed.
    static bool ProcessTrapUpgrade(TrapType type, int repeatCount);
    static bool ProcessTrapDelevel(TrapType type, int repeatCount);
    static bool UnlockTrap(TrapType type); // buys no level
    static void ResetUpgrades();
};
