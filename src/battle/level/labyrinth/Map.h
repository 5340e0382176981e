// A labyrinth that nobody drew: rooms that have grown into each other, and what was strewn over
// them. Every step draws from the same stream of chance, so that a seed is always the same map.
#pragma once

#include "battle/level/labyrinth/Room.h"
#include "data/levels/FieldData.h"

#include <cstdint>

class Map
{
public:
    // Throws a LevelError when all attempts have failed. Modifiers are those of map tokens.
    static FieldData GenerateRandomMap(int difficulty, std::int32_t seed,
                                       const OrderedMap<std::string, float>& modifiers);

    // Who comes where a level names nobody: a few plain kinds, more and stronger ones on harder
    // stages, and one or more with a trick. The same for the same seed.
    static std::vector<UnitType> GenerateAllowedUnitTypes(float difficulty, std::int32_t seed);

    // ------------------------------------------------------------------------------ the ground

    Map(int width, int height) : _ground(width, height) {} // rock

    int Width() const { return _ground.Width(); }
    int Height() const { return _ground.Height(); }
    bool Contains(Cell cell) const { return _ground.Contains(cell); }
    char GetTile(Cell cell) const { return Contains(cell) ? _ground[cell].Sign : 'X'; }
    bool SetTile(Cell cell, char sign);           // false: it belongs to a gate or a portal
    bool HasNeighbor(Cell cell, char sign) const; // beside it

    // ------------------------------------------------------------------------------- its rooms

    static constexpr int NoRegion = -1;
    int RegionAt(Cell cell) const { return Contains(cell) ? _ground[cell].Region : NoRegion; }
    template <class F> void RenameRegions(F nameOf)
    {
        for (Ground& ground : _ground.Cells())
            if (ground.Region != NoRegion)
                ground.Region = nameOf(ground.Region);
    }
    int RoomCount() const { return _roomCount; }

    enum class Over { Nothing, Rooms }; // gates and portals are never built over
    bool IsRoomPlacementPossible(const Room& room, Cell origin, Over over) const;
    void PlaceRoom(const Room& room, Cell origin, int region, bool isGuarded = false);

    // The free rectangles beyond an exit, from the flattest to the deepest.
    std::vector<Cell> MeasureEmptySpaceFromPosDir(const PosDir& exit) const;
    Facing GetNextRoomPreferredExitDirection(const PosDir& exit) const; // where most room is left
    bool DigFromAToB(const PosDir& from, const PosDir& to, int region);
    bool DigTunnelFromPosDir(const PosDir& exit); // through two tiles of rock, onto floor

    bool HasGoodWays() const; // from every gate to every portal, and none is too short
    void RemoveTilesUnreachableFromEntrances();
    void RemoveEmptyArea(); // the rock around it, but for two tiles
    void WrapWithWalls(int thickness);

    // --------------------------------------------------------------- what is strewn over them

    // Each answers whether there was a place for it.
    void CreateBedrockZone(int tileCount, Random& random); // in which no room is laid
    bool CreateAbyss(int tileCount, Random& random);
    bool CreateDestructibleFloorZone(int tileCount, Random& random);
    bool CreateDestructiveWallZone(int tileCount, Random& random);
    bool CreateThing(const char* type, Random& random); // in the middle of free floor
    DecorationData* CreateLargeThing(const char* type, Random& random); // of 2 x 2 tiles
    bool CreateUnitGroup(Random& random);
    bool CreatePrebuiltFloorTrap(TrapType type, Random& random);
    bool CreateMinecartTrack(Random& random);
    void CreateRandomDoor(int count, Random& random);
    void HangTorches(); // so that it doesn't lie in the dark

    FieldData GetFieldData(int entranceCount, Random& random) const;

private:
    struct Ground
    {
        char Sign = '1';
        signed char Region = NoRegion;
        bool IsFree = true;     // neither a room nor bedrock
        bool IsGuarded = false; // a gate's or a portal's, which stays as it is
    };

    template <class F> std::optional<Cell> FindPlace(int tries, Random& random, F isGood) const;
    bool IsRockBesideFloor(Cell cell) const;
    template <class F> bool GrowZone(Cell start, char sign, int tileCount, F choose);
    bool IsNearEntrance(Cell cell, bool isLarge) const;
    bool IsThingNearby(Cell cell, int distance) const;
    bool IsTaken(Cell cell) const; // by a thing or a trap
    std::vector<std::vector<Cell>> FindRuns() const;
    bool CanCarryRail(Cell cell) const;
    bool IsRailFree(Cell cell) const;
    std::optional<Cell> FindStation(std::vector<Cell>& track) const; // beyond its last tile
    DecorationData& Add(const char* type, Cell cell);
    void FreeAround(const DecorationData& thing); // the walls there go
    void CropTo(Cell first, Cell size);
    Grid<int> StepsFrom(Cell start, bool overBridges) const; // -1: nobody gets there

    Grid<Ground> _ground;
    int _roomCount = 0;
    std::vector<DecorationData> _things;
    std::vector<PrebuiltTrapData> _traps;
    std::vector<RailData> _rails;
    std::vector<Cell> _stations;
};
