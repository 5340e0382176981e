// The ways through a level that nobody has built yet: for its picture, and for whoever draws it.
// They are sought as in a battle that has just begun.
#pragma once

#include "data/levels/FieldData.h"
#include "engine/math/Grid.h"

struct LevelWay
{
    int Route = 0;
    std::vector<Cell> Steps; // from the entrance on
    // None: it arrives. Else the two tiles between which it is missing, nearest to each other.
    std::optional<std::pair<Cell, Cell>> Gap;
};

namespace LevelWays
{
// One for each route whose portal is drawn.
std::vector<LevelWay> Of(const FieldData& level);
} // namespace LevelWays
