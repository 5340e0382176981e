/*
 * Builds a labyrinth in passes: gates are placed first, each starting a region, and then the
 * regions add tunnels and rooms at their open exits. An exit is taken off its list when it is
 * tried, and those of new rooms wait for the next pass. Regions that meet are merged, and a run
 * succeeds only if one is left. The map stores region numbers that are indices into the list of
 * regions, so the two must change together.
 */
#include "battle/level/labyrinth/RoomGrowth.h"

#include <algorithm>

bool RoomGrowth::Run(int entranceCount, int portalCount)
{
    // A try to place a gate uses up a pass as well, so gates that fit nowhere can't hold the loop
    // forever. Failures are counted over the whole run, not in a row.
    constexpr int MostPasses = 1000, FewestRooms = 7, Patience = 3;
    int failures = 0;
    for (int pass = 0; pass < MostPasses && failures < Patience; ++pass)
    {
        if (_entranceCount < entranceCount)
        {
            PlaceEntrance();
            continue;
        }
        // A pass that places no room has still used up exits and may have dug. These copies take
        // it back, so that the next one can try other random rooms at the same exits.
        const Map map = _map;
        const std::vector<Region> regions = _regions;
        if (GrowAll())
            continue;
        if (++failures < Patience)
            _map = map;
        // After the last failure the map stays as it is, but portals need the exits, which the
        // pass has taken off the lists.
        if (failures < Patience || portalCount > 0)
            _regions = regions;
    }
    // Running out of passes is no success: the growth must have ended because nothing fitted.
    return failures == Patience && _map.RoomCount() >= FewestRooms &&
           (portalCount == 0 || PlacePortals()) && _regions.size() == 1;
}

void RoomGrowth::PlaceEntrance()
{
    constexpr int Orientations = 3, LeastSpace = 3;
    Room& room = _rooms.GetRandomEntranceRoom(_random);
    // The longer side is kept free both ways, so that the room stays on the map however it is
    // turned. A room of 5 by 7 on a map 30 wide gets a column from 0 to 23.
    const int side = std::max(room.Width(), room.Height());
    const int column = _random.Next(std::max(_map.Width() - side + 1, 1));
    const Cell origin{column, _random.Next(std::max(_map.Height() - side + 1, 1))};
    if (!_map.IsRoomPlacementPossible(room, origin, Map::Over::Nothing))
        return;
    room.RandomizeDirection(_random);

    // One exit with 3 by 3 free tiles before it is enough.
    const auto leadsOn = [&] {
        for (const PosDir& exit : room.Exits(origin))
            for (Cell space : _map.MeasureEmptySpaceFromPosDir(exit))
                if (space.Column >= LeastSpace && space.Row >= LeastSpace)
                    return true;
        return false;
    };
    for (int tries = 0; !leadsOn(); ++tries)
    {
        room.Rotate();
        if (tries + 1 == Orientations)
            return;
    }
    // Turned, it may lie over another gate.
    if (!_map.IsRoomPlacementPossible(room, origin, Map::Over::Nothing))
        return;
    // The room is a reference into the manager's list and keeps its letter when it is drawn again.
    // Placed as the second gate, its A becomes B; drawn again for the third, B becomes C.
    for (char letter = 'A'; letter < 'A' + _entranceCount; ++letter)
        room.ReplaceTiles(letter, static_cast<char>('A' + _entranceCount));
    // The count before the increment is the index that the region gets in the next line, as
    // regions don't merge until all gates are placed.
    _map.PlaceRoom(room, origin, _entranceCount++, true);
    _regions.push_back({room.Exits(origin), {}});
}

bool RoomGrowth::GrowAll()
{
    bool hasGrown = false;
    for (int region = 0; region < static_cast<int>(_regions.size()); ++region)
        if (const auto met = Grow(region, hasGrown))
        {
            Merge(region, *met);
            // Merging has renumbered the regions, so the loop can't go on; the others wait for the
            // next pass.
            break;
        }
    if (hasGrown)
        for (Region& region : _regions)
        {
            region.Exits.insert(region.Exits.end(), region.NewExits.begin(), region.NewExits.end());
            region.NewExits.clear();
        }
    return hasGrown;
}

std::optional<int> RoomGrowth::Grow(int number, bool& hasGrown)
{
    constexpr int MostTunnels = 2; // in a pass
    Region& region = _regions[static_cast<std::size_t>(number)];
    int tunnels = 0;
    std::optional<int> met;
    // The count is taken beforehand and each exit gets one try, from the back of the list.
    for (std::size_t count = region.Exits.size(); count > 0; --count)
    {
        const PosDir exit = region.Exits.back();
        region.Exits.pop_back();
        // Once a room has met another region, this returns at the next exit, and those still in
        // the list pass to the merged region.
        if (const auto other = Connect(number, exit, met))
            return other;
        if (tunnels < MostTunnels && _tunnelsLeft > 0 && _map.DigTunnelFromPosDir(exit))
        {
            ++tunnels;
            --_tunnelsLeft;
        }
        // Unlike a short-circuiting or, this places a room even if one has been placed before.
        hasGrown |= PlaceRoom(number, exit, met);
    }
    return met;
}

// Digs to an exit of a later region that looks this way, if it is near. The answer: which one it
// has met now or before.
std::optional<int> RoomGrowth::Connect(int region, const PosDir& exit, std::optional<int> met)
{
    constexpr int Near = 3;
    for (int other = region + 1; other < static_cast<int>(_regions.size()); ++other)
    {
        // From {10, 5} an end at {12, 8} is near enough, being 2 and 3 tiles away; one at {14, 5}
        // is not.
        for (const PosDir& end : _regions[static_cast<std::size_t>(other)].Exits)
            if (const Cell away = end.Position - exit.Position;
                end.Direction == Opposite(exit.Direction) && std::abs(away.Column) <= Near &&
                std::abs(away.Row) <= Near && _map.DigFromAToB(exit, end, region))
                return other;
        if (met)
            break;
    }
    return met;
}

bool RoomGrowth::PlaceRoom(int region, const PosDir& exit, std::optional<int>& met)
{
    const Facing preferred = _map.GetNextRoomPreferredExitDirection(exit);
    Room* room = nullptr;
    for (Cell space : _map.MeasureEmptySpaceFromPosDir(exit))
        if ((room =
                 _rooms.GetRandomGeneralConnectingRoom(space, exit.Direction, preferred, _random)))
            break;
    if (!room)
        return false;
    for (const PosDir& door : room->Exits())
    {
        // This puts the door on the tile ahead of the exit. If that is {5, 6} and the door is at
        // {0, 2}, the room begins at {5, 4}.
        const Cell origin = exit.AheadPosition() - door.Position;
        if (door.Direction != Opposite(exit.Direction) ||
            !_map.IsRoomPlacementPossible(*room, origin, Map::Over::Nothing))
            continue;
        _map.PlaceRoom(*room, origin, region);
        for (const PosDir& next : room->Exits(origin))
        {
            _regions[static_cast<std::size_t>(region)].NewExits.push_back(next);
            const int beyond = _map.RegionAt(next.AheadPosition());
            // The door just used is among these exits too; a way back into the same region is no
            // meeting.
            if (beyond != Map::NoRegion && beyond != region)
                met = beyond;
        }
        return true;
    }
    return false;
}

// Together they are the last one from now on.
void RoomGrowth::Merge(int one, int other)
{
    Region& first = _regions[static_cast<std::size_t>(one)];
    const Region& second = _regions[static_cast<std::size_t>(other)];
    first.Exits.insert(first.Exits.end(), second.Exits.begin(), second.Exits.end());
    first.NewExits.insert(first.NewExits.end(), second.NewExits.begin(), second.NewExits.end());
    // Both references may dangle from here on, so everything has been copied out of the second
    // region before.
    _regions.push_back(std::move(first));
    // The higher index goes first, as erasing the lower one would shift it.
    _regions.erase(_regions.begin() + std::max(one, other));
    _regions.erase(_regions.begin() + std::min(one, other));
    _map.RenameRegions([&](int region) {
        // Each number drops by one for every erased index below it. With 0 and 2 of four regions
        // merged, 1 becomes 0, 3 becomes 1, and both merged ones become 2.
        return static_cast<signed char>(region == one || region == other
                                            ? static_cast<int>(_regions.size()) - 1
                                            : region - (region > one) - (region > other));
    });
}

// It may lie over rooms, but over no gate.
bool RoomGrowth::PlacePortals()
{
    bool hasPortal = false;
    for (const Region& region : _regions)
        for (std::size_t tries = region.Exits.size(); tries > 0; --tries)
        {
            // The exit's own tile becomes the origin of the portal room, which is why it must be
            // allowed over rooms. Draws may repeat an exit, so a region can end up without a
            // portal.
            const Cell origin = _random.Item(region.Exits).Position;
            const Room& room = _rooms.GetRandomExitRoom(_random);
            if (!_map.IsRoomPlacementPossible(room, origin, Map::Over::Rooms))
                continue;
            _map.PlaceRoom(room, origin, Map::NoRegion, true);
            hasPortal = true;
            break;
        }
    return hasPortal;
}
