// Who plays: somebody who has come as far as this stage, and has spent what he won on the way.
#pragma once

#include "data/TrapTypes.h"
#include "data/stages/StageData.h"

#include <vector>

class Player
{
public:
    // Level 0: as high as one is who has won all the stages before this one.
    static Player Before(const StageData& stage, int level, int mastery);

    int Level = 1;
    std::vector<TrapType> Traps; // that he may build
};
