// Lets the rooms of a labyrinth grow from its gates until nothing fits in any more, and puts the
// portal where one could have gone on.
#pragma once

#include "battle/level/labyrinth/Map.h"
#include "battle/level/labyrinth/RoomManager.h"

class RoomGrowth
{
public:
    RoomGrowth(Map& map, Random& random, int maxTunnelCount)
        : _map(map), _random(random), _tunnelsLeft(maxTunnelCount)
    {}

    // False: it has become no labyrinth.
    bool Run(int entranceCount, int portalCount);
    int EntranceCount() const { return _entranceCount; }

private:
    // All that has grown from one gate, or from several that have met.
    struct Region
    {
        std::vector<PosDir> Exits, NewExits; // that lead on: now, and after this pass
    };

    void PlaceEntrance();
    bool GrowAll();                                      // one pass; false: no room was placed
    std::optional<int> Grow(int number, bool& hasGrown); // the answer: it has met this region
    std::optional<int> Connect(int region, const PosDir& exit, std::optional<int> met);
    bool PlaceRoom(int region, const PosDir& exit, std::optional<int>& met);
    void Merge(int one, int other);
    bool PlacePortals();

    Map& _map;
    Random& _random;
    RoomManager _rooms;
    std::vector<Region> _regions;
    int _entranceCount = 0, _tunnelsLeft;
};
