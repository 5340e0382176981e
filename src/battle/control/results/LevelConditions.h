// What the conditions of levels ask of the battle.
#pragma once

#include "data/levels/InGameEventData.h"

class LevelConditions : public InGameEventSource
{
public:
    int Life() const override;
    int Gold() const override;
    int StartGold() const override;
    int WrathLevel() const override;
    int CurrentWave() const override;
    std::optional<int> KillStreakLevel() const override;
    std::optional<Decoration> DecorationAt(Cell cell) const override; // what broke is none
};
