// The battlefield: built from a level, changed by all that breaks and builds, and asked by
// everybody.
#pragma once

#include "battle/grid/FieldGrid.h"
#include "battle/grid/WallColliders.h"
#include "battle/pathfinding/PathfindingManager.h"
#include "data/levels/FieldData.h"
#include "engine/core/Event.h"
#include "engine/core/OrderedMap.h"
#include "engine/math/Random.h"
#include "engine/scene/Single.h"

#include <functional>
#include <set>

class Field : public Component, public Single<Field>, public FieldGrid, public IRouteField
{
public:
    // Builds the level, which was checked when it was read. A field shows one level in its life.
    void Init(FieldData fieldData, std::string stageName = {});

    const FieldData& GetFieldData() const { return _fieldData; }
    const TilesetData& Tileset() const { return *_tileset; }
    PathfindingManager& Paths() const { return *_paths; }
    Object& ParentOfDecorations() const { return *_decorations; }

    // A stream of chance for one purpose. It is the same whenever the same stage is played.
    Random& GetRandomGenerator(const std::string& purpose);
    int GetStageSeed(int offset = 0) const;

    static TileType TypeOf(char sign); // of a drawing
    static bool IsEntrance(char sign);

    // ------------------------------------------------------------------------ how it changes

    // Who may pass, neighbours, colliders, pictures, light and ways follow every change in the same
    // step. Many changes cost little more than one.

    // What stands there closes a tile, or frees it again. It is free as well as soon as what closed
    // it has ended. Ways lead on through a door, but whom it stops can't enter.
    void CloseTile(TileBase& tile, ITileTrap& barricade); // the tile's installed trap from now on
    void CloseTile(TileBase& tile, ITileDecoration& decoration);
    void OpenTile(TileBase& tile);

    enum class Leaving {
        Refunded, // their owner gets all that he has spent
        Fallen,   // with the ground below it
        Erased
    };
    void ClearTile(TileBase& tile, Leaving how); // all that stands on it ends
    // Raised once for each clearing, before anything ends: traps leave now.
    Event<TileBase&, Leaving> TileClearing;

    // Other ground, on which nothing stands.
    void ChangeTile(Tile& tile, TileType type, Leaving how = Leaving::Erased);
    void RemoveWall(Tile& tile, TileType type = TileType::Floor); // nothing if it is none

    // The same with dust: it becomes open ground, or ground below a portal.
    void FlattenTile(Tile& tile, TileType type = TileType::Floor);
    void RemoveOtherOnTile(Tile& tile); // so that a boulder has room: doors and clutter go as well
    void InstallPortal(Tile& centre, int finishPointID); // takes the eight tiles around as well
    void BridgePit(Tile& pit, bool isBridged);           // one can walk over it, or no more

    // Follows a new drawing of the whole field, in one step: what stood where it differs is
    // refunded, and entrances move. Where it is wanted, the ground becomes as drawn whatever is
    // there now. The answer: the cells that are new, or were wanted.
    Grid<char> Redraw(FieldData drawn, const std::function<bool(Cell)>& isWantedAnew);

    Event<Tile&> TerrainChanged;                 // at once, for each change
    Event<const std::vector<Tile*>&> TilesDirty; // once in a step, each tile once

    // How far somebody comes who moves by his own code: along walls, never into them. Who stands in
    // one may leave it. A door that is closed to him is a wall until it breaks.
    using Doors = PathfindingManager::Doors;
    Vec2 Walk(Vec2 from, Vec2 to, bool isFlying, Doors doors = Doors::Closed) const;

    // ------------------------------------------------------------------------------- routes

    const RouteInfo* GetRouteInfo(int routeIndex) const; // none: there is no such route
    Tile* GetEntranceTileWithRouteIndex(int routeIndex) const;
    int RoutePointIndex(int pointID) const; // how entrances and portals are numbered for the player
    bool IsBlockable(Cell cell) { return _paths->IsBlockable(cell); }
    const std::vector<InstallablePortalData>& InstallablePortalDatas() const
    {
        return _installablePortals;
    }
    std::optional<InstallablePortalData> PopInstallablePortalData(); // the next one to be offered

    // ---------------------------------------------------------------- what others keep in here

    void AddMovingPlatform(IMovingPlatform& platform) { _movingPlatforms.push_back(&platform); }
    void RemoveMovingPlatform(IMovingPlatform& platform); // what it hid can be seen from now on
    void AddBuildingTile(int side, Tile& tile) { _buildingTiles[side].push_back(&tile); }
    void RemoveBuildingTile(int side, Tile& tile); // the building has fallen

    // ------------------------------------------------------- what the ways through it ask for

    int Width() const override { return FieldGrid::Width(); }
    int Height() const override { return FieldGrid::Height(); }
    IPathfindingTile* GetPathfindingTile(Cell cell) const override { return GetTile(cell); }
    const Grid<char>& DynamicObstacleTable() const override { return _dynamicObstacles; }
    const std::vector<Cell>& LogicDirtyTiles() const override { return _logicDirtyTiles; }
    RouteInfos& GetRouteInfos() override { return _routes; }
    const std::vector<IPathfindingTile*>& StartPoints() const override { return _startPoints; }
    const std::vector<IPathfindingTile*>& BarricadeTiles() const override
    {
        return _barricadeTiles;
    }
    IBarricade* BarricadeOn(const IPathfindingTile& tile) const override;
    const std::vector<IPathfindingTile*>& DestroyableWalls() const override
    {
        return _destroyableWalls;
    }
    const std::vector<IPathfindingTile*>& BuildingTiles(int side) const override
    {
        return _buildingTiles[side];
    }
    std::vector<Cell> DoorCells() const override;

protected:
    void Awake() override { Claim(*this); }
    void Start() override;
    void LateStep() override;
    StepPhase PhaseOfStep() const override { return StepPhase::Field; }

private:
    friend class Tile; // breaks

    void InitRoutes();
    void InitTiles();
    void InitSacrificialPits();
    void ParseTile(Cell cell, char sign);
    void InitTilesets();
    void InitNeighbors();
    void InitWeights();
    void InitObstacles(const Grid<char>* only = nullptr); // none: everywhere
    void InitDoors(const Grid<char>* only = nullptr);
    void InitRails(const Grid<char>* only = nullptr);
    void AimSpikes(Tile& tile, char sign);
    void MarkEntrance(Tile& tile, int point);
    void MarkGroundBesideEntrances();
    void RefundBuriedTraps();
    void InitBisonRoute(Tile& exit);
    void LayTile(Tile& tile, TileType type);
    void LayNewGround(Tile& tile, TileType type);
    void Close(TileBase& tile, Object& with);
    void OpenWhatHasEnded();
    void OnTerrainUpdate(Tile& tile);
    Vec2 WalkStep(Vec2 from, Vec2 to, bool isFlying, Doors doors) const;
    void BreakDoorsAndClutter(Vec2 centre, float size);
    void InitInstallablePortals();
    void ResolveSpikedWall(Tile& tile);
    void FoldMovingPlatforms();

    FieldData _fieldData;
    std::string _stageName;
    const TilesetData* _tileset = nullptr;
    Object *_tileGroup = nullptr, *_decorations = nullptr;

    RouteInfos _routes;
    OrderedMap<int, int> _routePointIndices;
    std::vector<IPathfindingTile*> _startPoints, _barricadeTiles, _destroyableWalls,
        _buildingTiles[2];
    struct Door
    {
        Cell At;
        Ref<Object> What;
    };
    std::vector<Door> _doors;
    std::vector<TileBase*> _closedTiles, _clearing;
    std::vector<InstallablePortalData> _installablePortals;

    Grid<char> _dynamicObstacles, _closedDoors;
    bool _isAnythingCovered = false;
    std::vector<Cell> _logicDirtyTiles;
    std::vector<Tile*> _dirtyTiles;
    std::unique_ptr<PathfindingManager> _paths;
    Ref<WallColliders> _wallColliders;
    OrderedMap<std::string, std::unique_ptr<Random>> _randomGenerators;
};
