// A block of tiles that travels over the field, or hides a part of it.
#pragma once

#include "data/levels/InGameEventData.h"

#include <string>
#include <vector>

struct MovingPlatformData
{
    int Row = 0, Col = 0;            // of its lower left tile
    std::vector<int> RouteH, RouteV; // its steps: tiles to the right and up, each -1, 0 or 1
    bool IsRouteLooped = false;
    bool IsManuallyActivated = false;
    bool StopAtFinalCheckpoint = false;
    float MoveSpeed = 0;              // world units a second
    float StopTime = 0;               // seconds at each end
    float InitialMoveDelay = 0;       // seconds
    std::vector<std::string> Terrain; // from the top row; '1' is a tile of the platform
    bool CoverObjectsBelow = false;
    std::vector<InGameEventData> UncoverConditions;
    std::string Tileset; // empty: that of the level

    int Width() const { return Terrain.empty() ? 0 : static_cast<int>(Terrain[0].size()); }
    int Height() const { return static_cast<int>(Terrain.size()); }
    bool Covers(int row, int col) const
    {
        return row >= Row && row - Row < Height() && col >= Col && col - Col < Width();
    }

    static void Describe(Fields& field);
};
