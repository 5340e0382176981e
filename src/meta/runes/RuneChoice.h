// The runes that the player chooses for a stage. They are the very levels that its battle reads.
#pragma once

#include "data/stages/StageData.h"
#include "data/types/ProgressTypes.h"

class RuneChoice
{
public:
    explicit RuneChoice(const StageData& stage);
    const StageData& Stage() const { return _stage; }

    int LevelOf(DifficultyType rune) const;         // 0: it isn't chosen
    static int HighestLevelOf(DifficultyType rune); // that it has learnt
    static bool IsKnown(DifficultyType rune);       // by the player
    bool MayChange(DifficultyType rune) const;      // known, and of use here
    int Count() const;                              // of those that are chosen
    bool CanClear() const;                          // some could be put away again

    // Each tells whether anything has changed.
    bool Raise(DifficultyType rune, bool fully = false); // from the highest level back to none
    bool Lower(DifficultyType rune);
    bool ChooseAll(); // of those that make it harder, as far as they go
    bool Clear(bool isInfinityKept = false);

    bool IsNewHere(DifficultyType rune) const; // no victory with it yet, and it would pay fragments
    bool IsWanted(DifficultyType rune) const;  // by a mission that isn't fulfilled

private:
    bool Set(DifficultyType rune, int level);

    StageData _stage;
};
