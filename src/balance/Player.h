// Who plays: somebody who has come as far as this stage, and has spent what he won on the way.
#pragma once

#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/types/TrapTypes.h"

#include <vector>

struct Settings;

class Player
{
public:
    // Who has won all the stages before this one, and owns what the settings say.
    static Player Before(const StageData& stage, const Settings& settings, int seed);

    // Where a goal asks for experience he carries runes: the mildest ones, or with another number
    // a choice of its own.
    void PrepareFor(const StageMissionData& mission, const StageData& stage, int runes = 0);

    // His belt holds no more than these, and his gems go to them. Mastery 0: as far as they last.
    void Choose(std::vector<TrapType> deck, int mastery);

    int Level = 1;
    std::size_t BeltSize = 2;
    std::vector<TrapType> Traps;      // that he may build
    std::vector<TrapType> Favourites; // that he takes along in any case
};
