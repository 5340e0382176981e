// The ways through a level, for its picture and for whoever draws it. They are those of a battle
// that has just begun.
#pragma once

#include "data/levels/FieldData.h"
#include "engine/math/Grid.h"

class World;

struct LevelWay
{
    int Route = 0;
    std::vector<Cell> Steps; // from the entrance on
    // None: it arrives, perhaps not before something has gone. Else the two tiles between which it
    // is missing, nearest to each other.
    std::optional<std::pair<Cell, Cell>> Gap;
};

namespace LevelWays
{
// One for each route whose portal is drawn. For a moment the battlefield is built in this world,
// unless it stands there already. Whoever gathers remarks learns what had no room on it, and which
// way is closed at first.
std::vector<LevelWay> Of(const FieldData& level, World& world);
} // namespace LevelWays
