/*
 * Builds the battlefield from its drawing and keeps tiles, ways, colliders and listeners in step
 * while it changes. Init makes each part from those before it, so its order matters. Later changes
 * clear a tile with ClearTile and lay it with LayNewGround, or close and open it, and end in
 * OnTerrainUpdate. That refreshes the tables for walking at once and gathers the tile for
 * LateStep, which updates colliders and ways for all gathered tiles together. Walk moves units by
 * these tables.
 */
#include "battle/grid/Field.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/decorations/LevelObjects.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/DoorPlace.h"
#include "battle/grid/Obstacle.h"
#include "battle/grid/TileKind.h"
#include "battle/lighting/Decoration_Torch.h"
#include "data/DataManager.h"
#include "data/stages/TilesetData.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/core/ParseNumber.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

#include <algorithm>

COMPONENT(Field);
COMPONENT(Tile);

namespace
{
using PathfindingLibrary::TileHalfSize;

constexpr float FluidHeight = -0.7f; // to which one falls where something fills the pits

// Entrances, portals and checkpoints are numbered with one hexadecimal digit.
int PointID(std::string_view text) { return ParseNumber<int>(text, 16).value_or(-1); }

// Points 7 to 9 are portals, and 10 to 15, the signs A to F, are entrances. Lower ones are
// neither.
constexpr int FirstPortal = 7, FirstEntrance = 10;
int PointOn(char sign)
{
    // The cast is needed because isxdigit is undefined for negative values. Other signs give -1,
    // which is below both limits.
    return std::isxdigit(static_cast<unsigned char>(sign)) ? PointID({&sign, 1}) : -1;
}

// In a layer that lies over the drawing of the field.
char SignOn(const std::vector<std::string>& rows, const Tile& tile)
{
    // The layer lists its rows in the opposite order to the field: of 10 rows, tile row 0 reads
    // rows[9] and tile row 9 reads rows[0].
    return rows[rows.size() - 1 - static_cast<std::size_t>(tile.Row())]
               [static_cast<std::size_t>(tile.Col())];
}
} // namespace

// A sign that is not listed becomes floor instead of an error. '3' is ground of a portal but not a
// numbered point of one.
TileType Field::TypeOf(char sign)
{
    switch (sign)
    {
    case 'W':
    case '{':
    case 'M':
    case '}':
    case 'S':
        return TileType::SpikedWall;
    case '#':
        return TileType::DestroyableFloor;
    case '@':
        return TileType::DestroyableWall;
    case '1':
        return TileType::Wall;
    case '2':
        return TileType::Lava;
    case '5':
        return TileType::Obstacle;
    case '6':
        return TileType::Rail;
    case '3':
    case '7':
    case '8':
    case '9':
        return TileType::Portal;
    default: // plain ground, entrances, doors, buildings
        return TileType::Floor;
    }
}

bool Field::IsEntrance(char sign) { return PointOn(sign) >= FirstEntrance; }

// ------------------------------------------------------------------------------- construction

void Field::Init(FieldData fieldData, std::string stageName)
{
    _fieldData = std::move(fieldData);
    _stageName = std::move(stageName);
    _tileset = DataManager::GetTilesetData(_fieldData.Tileset);
    _tileGroup = &GetObject().AddChild("Tiles");
    _decorations = &GetObject().AddChild("Decorations");

    // Routes come before tiles, as ParseTile enters each entrance and portal in the routes that
    // name it.
    InitRoutes();
    InitTiles();
    InitTilesets();
    InitNeighbors();
    InitInstallablePortals();
    InitWeights();
    InitObstacles();

    _dynamicObstacles = _closedDoors = Grid<char>(Width(), Height());
    for (bool isFlying : {false, true})
    {
        // Walk reads these tables instead of asking the tiles. From now on OnTerrainUpdate has to
        // keep them true, one for walking and one for flying.
        _passable[isFlying] = Grid<char>(Width(), Height());
        for (const Tile* tile : Tiles())
            _passable[isFlying][tile->GetCell()] = tile->IsUnitPassable(isFlying);
    }
    for (Tile* tile : Tiles())
    {
        tile->UpdateOpenNeighbors();
        if (tile->IsDestroyableWall())
            _destroyableWalls.push_back(tile);
    }

    _wallColliders = &GetObject().AddChild("Walls").Add<WallColliders>();
    _wallColliders->Init(*this);
    _paths = std::make_unique<PathfindingManager>(*this);
    _paths->InitFlowFields();
    _paths->UpdateFlowField(true);
    // Needs _paths, because a bison rail adds a flow field of its own.
    InitRails();
    InitDoors();
    Decoration_Torch::PlaceAll(*this);
}

// Only now all else stands that the level brings.
void Field::Start()
{
    if (!_fieldData.Decorations)
        return;
    std::vector<Tile*> entrances;
    for (IPathfindingTile* tile : _startPoints)
        entrances.push_back(static_cast<Tile*>(tile));
    Decoration_Torch::PlaceEntranceTorches(*this, entrances);
}

void Field::InitRoutes()
{
    // Entrances are numbered first, then portals, each in the order in which routes name them.
    std::vector<int> starts, finishes;
    // The points "A", "3", "7" make a route from entrance 10 past checkpoint 3 to portal 7. Two
    // points have no checkpoint.
    for (int index = 0; const auto& points : _fieldData.Routes)
    {
        auto route = std::make_unique<RouteInfo>();
        route->Index = index++;
        route->StartPointID = PointID(points.front());
        if (points.size() > 1) // else it leads to buildings
            route->FinishPointID = PointID(points.back());
        if (points.size() > 2)
            route->CheckPointID = PointID(points[1]);
        for (auto [list, id] :
             {std::pair(&starts, route->StartPointID), {&finishes, route->FinishPointID}})
            if (id >= 0 && !Contains(*list, id))
                list->push_back(id);
        _routes[route->Index] = std::move(route);
    }
    // The number starts again at 1 for portals, so the first entrance and the first portal both
    // get 1.
    for (const auto* list : {&starts, &finishes})
        for (int number = 1; int id : *list)
            _routePointIndices[id] = number++;
}

void Field::InitTiles()
{
    _tiles = Grid<Tile*>(_fieldData.Width(), _fieldData.Height());
    for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
    {
        const Cell cell = _tiles.CellAt(i);
        _tiles[cell] = &_tileGroup->AddChild("Tile").Add<Tile>();
        ParseTile(cell, _fieldData.At(cell.Row, cell.Column));
    }
    // Only after all tiles are laid, since the facing depends on the tiles around.
    for (Tile* tile : Tiles())
        if (_fieldData.At(tile->Row(), tile->Col()) == 'S')
            ResolveSpikedWall(*tile);
    InitSacrificialPits();
}

void Field::InitSacrificialPits()
{
    for (int index = 0; const SacrificialPitData& pit : _fieldData.SacrificialPitDatas)
    {
        // Top and Right still belong to the pit. It replaces whatever the drawing has in these
        // cells.
        for (int row = pit.Bottom; row <= pit.Top; ++row)
            for (int column = pit.Left; column <= pit.Right; ++column)
            {
                Tile& tile = *GetTile(Cell{column, row});
                LayTile(tile, TileType::Lava);
                tile.SacrificialPitIndex = index;
            }
        ++index;
    }
}

void Field::ParseTile(Cell cell, char sign)
{
    Tile& tile = *_tiles[cell];
    LayTile(tile, TypeOf(sign));
    tile.SetCell(cell);
    tile.SetTileset(*_tileset, 0);
    AimSpikes(tile, sign);
    if (sign == '+' || sign == '-')
        AddBuildingTile(sign == '-', tile);

    const int point = PointOn(sign);
    if (point >= FirstEntrance)
        return MarkEntrance(tile, point);
    if (point < FirstPortal)
        return;
    tile.SetFinishPoint(true);
    tile.SetFinishPointID(point);
    // Several tiles may carry the same number, and a route that ends there gets all of them as
    // finish points.
    for (auto& [index, route] : _routes)
        if (route->FinishPointID == point)
            route->FinishPoints.push_back(&tile);
}

void Field::AimSpikes(Tile& tile, char sign)
{
    // The place of a sign in this string is the value of its Facing, so the order must match that
    // enum: 'W' is 0 and '}' is 3.
    constexpr std::string_view Spikes = "W{M}";
    if (const auto facing = Spikes.find(sign); facing != Spikes.npos)
        tile.Direction = static_cast<Facing>(facing);
}

// Enters the tile in the lists without looking whether it is there already. Redraw therefore
// empties them before it calls this again.
void Field::MarkEntrance(Tile& tile, int point)
{
    tile.IsStartingPoint = true;
    tile.StartPointID = point;
    _startPoints.push_back(&tile);
    for (auto& [index, route] : _routes)
        if (route->StartPointID == point)
            route->StartingPoints.push_back(&tile);
}

// The spikes look at open floor, away from the wall behind them.
void Field::ResolveSpikedWall(Tile& tile)
{
    const auto is = [&](Cell step, TileType type) {
        return IsTile(tile.GetCell() + step,
                      [type](const Tile& side) { return side.GetType() == type; });
    };
    tile.Direction = Facing::Up;
    // The first direction with floor ahead and wall behind wins. If there is none, the spikes keep
    // looking up.
    for (Facing facing : {Facing::Down, Facing::Right, Facing::Up, Facing::Left})
        if (is(StepOf(facing), TileType::Floor) && is(StepOf(Opposite(facing)), TileType::Wall))
        {
            tile.Direction = facing;
            return;
        }
}

void Field::InitTilesets()
{
    const auto& rows = _fieldData.AdditionalTilesetOverlayField;
    if (_fieldData.AdditionalTilesets.empty() || rows.empty())
        return;
    // '0' keeps the main tileset. '2' takes the second additional one, at position 1, and hands 2
    // on as its index.
    for (Tile* tile : Tiles())
        if (const int index = SignOn(rows, *tile) - '0'; index > 0)
            tile->SetTileset(*DataManager::GetTilesetData(_fieldData.AdditionalTilesets[index - 1]),
                             index);
}

void Field::InitNeighbors()
{
    for (Tile* tile : Tiles())
        for (int side = 0; side < 8; ++side)
            tile->SetConnectedTile(static_cast<Neighbour>(side),
                                   GetTile(tile->GetCell() + StepOf(static_cast<Neighbour>(side))));
    MarkGroundBesideEntrances();
    // A portal beside another keeps its own number, so that everybody finds his.
    for (Tile* tile : Tiles())
        if (tile->IsFinishPoint())
            for (TileBase* near : tile->ConnectedTiles())
                if (near && near->IsPassable() && near->GetType() == TileType::Portal &&
                    (!near->IsFinishPoint() || near->FinishPointID() == tile->FinishPointID()))
                {
                    // Hands the number on to portal ground around the point that has none of its
                    // own, such as '3'.
                    near->SetNearFinishPoint(true);
                    near->SetFinishPointID(tile->FinishPointID());
                }
}

void Field::MarkGroundBesideEntrances()
{
    for (IPathfindingTile* start : _startPoints)
        for (Neighbour side : Orthogonal)
            if (TileBase* near = static_cast<Tile*>(start)->ConnectedTile(side);
                near && (near->IsPassable() || near->GetType() == TileType::Wall))
                near->IsNearStartPoint = true;
}

// Portals that routes name but no tile carries are put there by the player.
void Field::InitInstallablePortals()
{
    // A list given by the level wins, even an empty one; then nothing is worked out from the
    // routes.
    if (_fieldData.InstallablePortals)
    {
        _installablePortals = *_fieldData.InstallablePortals;
        return;
    }
    // Several routes may end at the same missing portal. The set sees to it that it is offered
    // once.
    std::set<int> known;
    for (const auto& [index, route] : _routes)
        if (route->FinishPointID >= 0 && route->FinishPoints.empty() &&
            known.insert(route->FinishPointID).second)
        {
            LogWarning("Created InstallablePortalData for FinishPointID: {}", route->FinishPointID);
            _installablePortals.push_back({3, std::to_string(route->FinishPointID)});
        }
}

void Field::InitWeights()
{
    for (const auto& [checkPoint, rows] : _fieldData.Weights)
        for (Tile* tile : Tiles())
            tile->SetBonusWeight(checkPoint, FieldData::WeightOf(SignOn(rows, *tile)));
}

// All of them before the ways are sought, as they stand in the way.
void Field::InitObstacles(const Grid<char>* only)
{
    Random& random = GetRandomGenerator("Obstacles");
    for (Tile* tile : Tiles())
    {
        const DecorationData* wanted = _fieldData.GetObstacleData(tile->Row(), tile->Col());
        // Entrances and portal points stay free even if the level wants an obstacle there. With a
        // mask, only marked cells are furnished.
        if (tile->IsStartingPoint || tile->IsFinishPoint() || (only && !(*only)[tile->GetCell()]) ||
            (!wanted && tile->GetType() != TileType::Obstacle))
            continue;
        const ObstacleData* data = wanted
                                       ? DataManager::GetObstacleData(wanted->ObstacleType, random)
                                       : DataManager::GetRandomObstacleData(*_tileset, random);
        const Template* look = data ? PrefabManager::GetObstaclePrefab(data->Type) : nullptr;
        if (!look)
        {
            LogError("[Field] there is no obstacle {}",
                     wanted ? wanted->ObstacleType : "for this ground");
            continue;
        }
        // A wanted obstacle may lie on other ground, so the tile takes the type before the object
        // is spawned.
        tile->Become(TileType::Obstacle);
        look->SpawnAt<Obstacle>(tile->Position(), *_decorations, *tile, *data);
    }
}

void Field::InitDoors(const Grid<char>* only)
{
    if (IsWithheld("Door", _fieldData, UserProfile::SelectedStage()))
        return;
    // A wide door is matched against the mask by its first tile, and its size picks the template.
    for (const DoorPlace& door : FindDoors(_fieldData))
        if (only && !(*only)[door.At])
            continue;
        else if (const Template* look = Template::Find(fmt::format("Object_Door_{}", door.Size)))
            if (auto* made = look->SpawnAt<VisualObject>(
                    PathfindingLibrary::CentreOf(door.At) + door.Offset, *_decorations))
            {
                made->GetTransform().SetRotation(90.f * static_cast<float>(door.QuarterTurns));
                if (auto* closed = made->GetObject().GetComponent<ITileDecoration>())
                    for (Cell cell : door.Cells())
                        if (Tile* tile = GetTile(cell))
                            CloseTile(*tile, *closed);
            }
}

void Field::InitRails(const Grid<char>* only)
{
    for (const RailData& rail : _fieldData.Rails)
    {
        Tile* enter = GetTile(Cell{rail.StartCol, rail.StartRow});
        Tile* exit = GetTile(Cell{rail.EndCol, rail.EndRow});
        // A rail needs both its ends on the field. When only new cells are furnished, the tile
        // where it begins decides.
        if (!enter || !exit || (only && !(*only)[enter->GetCell()]))
            continue;
        enter->RailTileType = RailTileType::Enter;
        exit->RailTileType = RailTileType::Exit;
        enter->RailType = exit->RailType = rail.Type;
        if (rail.Type == RailType::Bison)
            InitBisonRoute(*exit);
    }
}

// Bison run across the field. Their routes are numbered in the order of their rails.
void Field::InitBisonRoute(Tile& exit)
{
    // Takes the first free index from here on: the first bison rail gets this number and the
    // second the next.
    int index = PathfindingManager::SPECIAL_BISON;
    while (_routes.Contains(index))
        ++index;
    auto& route = _routes[index] = std::make_unique<RouteInfo>();
    route->Index = index;
    route->FinishPoints = {&exit};
    _paths->AddBisonFlowField(*route);
}

// -------------------------------------------------------------------------------------- chance

int Field::GetStageSeed(int offset) const
{
    // The stage's name goes before the title of the drawing. The sum is made with unsigned
    // numbers, which wrap where signed ones would overflow.
    const auto hash = StableStringHash(_stageName.empty() ? _fieldData.Title : _stageName);
    return static_cast<int>(static_cast<std::uint32_t>(hash) + static_cast<std::uint32_t>(offset));
}

// Each purpose has a generator of its own, made at first use from the seed of the stage. What one
// purpose draws does not shift the numbers of another, but repeated calls for one continue its
// sequence.
Random& Field::GetRandomGenerator(const std::string& purpose)
{
    auto& random = _randomGenerators[purpose];
    if (!random)
        random = std::make_unique<Random>(GetStageSeed());
    return *random;
}

// ------------------------------------------------------------------------------ how it changes

void Field::LayTile(Tile& tile, TileType type)
{
    tile.Become(type);
    // All pits have the type Lava. Only an abyss keeps the height that Become leaves.
    if (type == TileType::Lava && _fieldData.PitType != PitType::Abyss)
        tile.SetBaseHeight(FluidHeight);
}

void Field::LayNewGround(Tile& tile, TileType type)
{
    // Must be asked before the type changes, as the ways have to be told when a static wall goes.
    const bool wasWall = tile.IsStaticWall();
    LayTile(tile, type);
    if (wasWall && !tile.IsStaticWall())
        _paths->OnStaticWallDestroyed(tile.GetCell());
    OnTerrainUpdate(tile);
}

// Clears first, so that whatever leaves the tile still finds the old ground below it.
void Field::ChangeTile(Tile& tile, TileType type, Leaving how)
{
    ClearTile(tile, how);
    LayNewGround(tile, type);
}

void Field::RemoveWall(Tile& tile, TileType type)
{
    // Does nothing on other tiles, so a second call cannot clear what was built there since.
    if (tile.IsStaticWall())
        ChangeTile(tile, type);
}

void Field::ClearTile(TileBase& tile, Leaving how)
{
    // Whoever leaves may burst, and that may hit this very tile.
    if (Contains(_clearing, &tile))
        return;
    // A nested call for this tile returns at once, while one for another tile goes through.
    _clearing.push_back(&tile);
    // Told before anything is destroyed, so listeners can still look at what stands on the tile.
    TileClearing.Raise(tile, how);
    tile.DestroyAllObjects(how == Leaving::Fallen);
    std::erase(_clearing, &tile);
    OpenWhatHasEnded();
}

void Field::CloseTile(TileBase& tile, ITileTrap& barricade)
{
    if (tile.TrapInstallableBarricade() != &barricade)
        tile.SetInstalledTrap(&barricade);
    // The tile may belong to something other than the field. Only if it is the field's own tile in
    // that cell is it listed as a barricade.
    if (Tile* ground = GetTile(tile.GetCell());
        ground == &tile && !Contains(_barricadeTiles, ground))
        _barricadeTiles.push_back(ground);
    Close(tile, barricade.GetTrapObject());
}

void Field::CloseTile(TileBase& tile, ITileDecoration& decoration)
{
    // A door does not close the tile itself. It is noted in _closedDoors, which WalkStep heeds
    // unless it is called with Doors::Open.
    if (decoration.IsDoor())
    {
        _doors.push_back({tile.GetCell(), &decoration.GetDecorationObject()});
        _closedDoors[tile.GetCell()] = true;
        return;
    }
    if (Tile* ground = GetTile(tile.GetCell()); ground == &tile)
        ground->SetInstalledDecoration(&decoration);
    Close(tile, decoration.GetDecorationObject());
}

void Field::Close(TileBase& tile, Object& with)
{
    // Remembers what closes the tile, so that OpenWhatHasEnded can notice when it is gone. Closing
    // the tile again replaces the object without listing the tile twice.
    tile._closedBy = &with;
    if (!Contains(_closedTiles, &tile))
        _closedTiles.push_back(&tile);
    if (Tile* ground = GetTile(tile.GetCell()); ground == &tile)
        OnTerrainUpdate(*ground);
}

void Field::OpenTile(TileBase& tile)
{
    // Nothing was erased if the tile was not closed, so opening it twice raises no second change.
    if (std::erase(_closedTiles, &tile) == 0)
        return;
    tile._closedBy = nullptr;
    if (Tile* ground = GetTile(tile.GetCell()); ground == &tile)
    {
        std::erase(_barricadeTiles, static_cast<IPathfindingTile*>(ground));
        OnTerrainUpdate(*ground);
    }
}

// Finds what was destroyed by the references that have become empty, so an object need not report
// its own end.
void Field::OpenWhatHasEnded()
{
    // Goes backwards and tests the index again, because OpenTile takes tiles out of this list and
    // those who hear of the change may take out more.
    for (std::size_t i = _closedTiles.size(); i-- > 0;)
        if (i < _closedTiles.size() && !_closedTiles[i]->_closedBy)
            OpenTile(*_closedTiles[i]);
    if (std::erase_if(_doors, [](const Door& door) { return !door.What; }) > 0)
    {
        // Made anew from the doors that are left, since the erased entries can no longer tell
        // which cells were theirs.
        _closedDoors = Grid<char>(Width(), Height());
        for (const Door& door : _doors)
            _closedDoors[door.At] = true;
    }
}

void Field::OnTerrainUpdate(Tile& tile)
{
    // Not put off until LateStep: whoever walks before then already meets the new ground.
    for (bool isFlying : {false, true})
        _passable[isFlying][tile.GetCell()] = tile.IsUnitPassable(isFlying);
    for (Neighbour side : Orthogonal)
        if (TileBase* neighbor = tile.ConnectedTile(side))
            neighbor->UpdateOpenNeighbors();

    // Taken out first and put back if it still is such a wall, so that the tile is listed at most
    // once.
    std::erase(_destroyableWalls, static_cast<IPathfindingTile*>(&tile));
    if (tile.IsDestroyableWall())
        _destroyableWalls.push_back(&tile);
    // With no destroyable wall left, this flow field has no goal and is switched off.
    if (FlowField* toWalls = _paths->GetFlowField(PathfindingManager::SPECIAL_DIGGER))
        toWalls->Enabled = !_destroyableWalls.empty();

    // These cells make LateStep do its work and may repeat. _dirtyTiles holds each tile once, and
    // listeners of TilesDirty get that list.
    _logicDirtyTiles.push_back(tile.GetCell());
    if (!Contains(_dirtyTiles, &tile))
        _dirtyTiles.push_back(&tile);
    TerrainChanged.Raise(tile);
}

void Field::FlattenTile(Tile& tile, TileType type)
{
    if (tile.IsDestroyableWall())
    {
        tile.Break();                                          // which clears it
        static_cast<TileBase&>(tile).DestroyAllObjects(false); // also what had stayed
        // ChangeTile is not needed here, as the tile has been cleared by the two calls above.
        LayNewGround(tile, type);
        return;
    }
    if (tile.IsStaticWall())
        EffectManager::SpawnWallFall(tile.Position());
    ChangeTile(tile, type);
}

void Field::RemoveOtherOnTile(Tile& tile)
{
    // What hangs on the walls around hung on this one as well.
    if (tile.GetType() == TileType::Wall)
        for (TileBase* neighbor : tile.ConnectedTiles())
            if (neighbor)
                static_cast<Tile*>(neighbor)->DestroyNoneBlockDecoration();
    FlattenTile(tile);
    BreakDoorsAndClutter(tile.Position(), GameConstants::TileSize);
}

// They may reach in from cells around.
void Field::BreakDoorsAndClutter(Vec2 centre, float size)
{
    constexpr float Gap = 0.0016f; // so that what only touches the edge stays
    const Vec2 half = {size / 2 - Gap, size / 2 - Gap};
    // The search may also find things that are neither doors nor clutter; the condition below
    // spares them.
    for (const Contact& found :
         Physics::InBox(centre - half, centre + half, MaskOf(Layer::Object, Layer::Clutter)))
        if (auto* thing = found.Owner<ITileDecoration>();
            thing && (thing->IsDoor() || thing->GetDecorationObject().Layer() == Layer::Clutter))
            thing->OnTileDestroyed();
}

// Turns three by three tiles into a portal. The eight around the centre get its number and count
// as near it, but only the centre becomes a finish point and enters the routes.
void Field::InstallPortal(Tile& centre, int finishPointID)
{
    for (TileBase* neighbor : centre.ConnectedTiles())
        if (auto* tile = static_cast<Tile*>(neighbor))
        {
            FlattenTile(*tile, TileType::Portal);
            tile->SetFinishPointID(finishPointID);
            tile->SetNearFinishPoint(true);
        }
    FlattenTile(centre, TileType::Portal);
    centre.SetFinishPointID(finishPointID);
    centre.SetFinishPoint(true);
    for (auto& [index, route] : _routes)
        if (route->FinishPointID == finishPointID)
            route->FinishPoints.push_back(&centre);
    // The square of three tiles a side covers just the ground that was flattened.
    BreakDoorsAndClutter(centre.Position(), 3 * GameConstants::TileSize);

    Sound::Play("portal_install", centre.Position());
    EffectManager::SpawnPortalOpening(centre.Position());
    Battle::Tell(&BattleScreen::OnPortalInstalled, centre);
}

void Field::BridgePit(Tile& pit, bool isBridged)
{
    // Lays the plain pit in both cases, so taking a bridge away needs no more than this. The type
    // stays Lava under a bridge as well.
    LayTile(pit, TileType::Lava);
    if (isBridged)
    {
        pit.SetGround(true, false);
        pit.SetBaseHeight(0);
    }
    OnTerrainUpdate(pit);
}

// Takes the field over to another drawing of the same size. The result marks cells with another
// sign and those wanted anew; the latter are cleared and laid only if their ground differs from
// the drawing.
Grid<char> Field::Redraw(FieldData drawn, const std::function<bool(Cell)>& isWantedAnew)
{
    const auto signAt = [](const FieldData& level, const Tile& tile) {
        return level.At(tile.Row(), tile.Col());
    };
    Grid<char> isNew(Width(), Height());
    std::vector<Tile*> changed;
    for (Tile* tile : Tiles())
    {
        const char sign = signAt(drawn, *tile);
        const bool isAsDrawn = tile->GetType() == TypeOf(sign) && !tile->IsDestroyed();
        const bool isWanted = isWantedAnew(tile->GetCell());
        // Say a wall drawn as '1' has become floor in the battle. If the new drawing has '1' there
        // too, the wall comes back only where the cell is wanted anew.
        const bool isOther = sign != signAt(_fieldData, *tile) || (isWanted && !isAsDrawn);
        isNew[tile->GetCell()] = isOther || isWanted;
        if (isOther)
            changed.push_back(tile);
    }
    // While the ground is still the old one.
    for (Tile* tile : changed)
    {
        ClearTile(*tile, Leaving::Refunded);
        BreakDoorsAndClutter(tile->Position(), GameConstants::TileSize);
    }

    // Ways know the lists of their entrances, so these stay and are filled anew.
    _fieldData = std::move(drawn);
    _startPoints.clear();
    for (auto& [index, route] : _routes)
        if (route->StartPointID >= 0)
            route->StartingPoints.clear();
    for (Tile* tile : Tiles())
    {
        // Done for all tiles, not only changed ones, as the lists were emptied and an entrance
        // that stays has to be entered again.
        tile->IsStartingPoint = tile->IsNearStartPoint = false;
        tile->StartPointID = -1;
        if (const int point = PointOn(signAt(_fieldData, *tile)); point >= FirstEntrance)
            MarkEntrance(*tile, point);
    }
    for (Tile* tile : changed)
    {
        tile->RailTileType = RailTileType::None;
        AimSpikes(*tile, signAt(_fieldData, *tile));
        LayNewGround(*tile, TypeOf(signAt(_fieldData, *tile)));
    }
    MarkGroundBesideEntrances();
    // Follows the marking of entrances, which must stay free. The mask keeps older ground from
    // being furnished twice.
    InitObstacles(&isNew);
    InitRails(&isNew);
    InitDoors(&isNew);
    // Comes last, because only now is it settled which walls have an open side.
    RefundBuriedTraps();
    return isNew;
}

// A trap on a wall needs an open side, or a corner if it looks nowhere.
void Field::RefundBuriedTraps()
{
    for (Tile* tile : Tiles())
    {
        const ITileTrap* trap = tile->InstalledTrap();
        if (!trap || tile->GetType() != TileType::Wall)
            continue;
        // A trap without data counts as looking nowhere, so it goes only if the corners are closed
        // as well.
        const TrapData* kind = DataManager::GetTrapData(trap->GetType());
        const bool looksSomewhere = kind && kind->UseDirection;
        if (looksSomewhere ? GetWallSimpleState(tile->GetCell()) == AllSides
                           : GetWallFullState(tile->GetCell()) == AllNeighbors)
            ClearTile(*tile, Leaving::Refunded);
    }
}

void Field::LateStep()
{
    _paths->SetPlayingTime(Battle::Now());
    // This and the folding of platforms may add changed cells, so both come before the list is
    // looked at.
    OpenWhatHasEnded();
    FoldMovingPlatforms();
    if (!_logicDirtyTiles.empty())
    {
        // Collects tiles whose type and collider disagree: a new wall that has none yet, or a
        // former wall that still has one.
        std::vector<Cell> walls;
        for (const Tile* tile : _dirtyTiles)
            if ((tile->GetType() == TileType::Wall) != (tile->SharedWallCollider() != nullptr))
                walls.push_back(tile->GetCell());
        if (!walls.empty())
            _wallColliders->Update(walls);
        _paths->UpdateFlowField(false);
        _paths->AddTerrainChangeDistanceField();
        _logicDirtyTiles.clear();
        // Emptied before listeners are told, so that tiles they change in turn are kept for the
        // next call and not lost.
        const auto dirty = std::exchange(_dirtyTiles, {});
        TilesDirty.Raise(dirty);
    }
    _paths->UpdateTerrainChangeDistanceField();
}

// The ground below a platform is closed. Only cells that it has entered or left are changes.
void Field::FoldMovingPlatforms()
{
    // Runs once more after the last platform has gone, so that the cells it covered are given
    // free.
    if (_movingPlatforms.empty() && !_isAnythingCovered)
        return;
    Grid<char> covered(Width(), Height());
    _isAnythingCovered = !_movingPlatforms.empty();
    for (const IMovingPlatform* platform : _movingPlatforms)
        for (Cell cell : platform->OverlappedTiles())
            if (covered.Contains(cell))
                covered[cell] = true;
    for (std::size_t i = 0; i < covered.Cells().size(); ++i)
        if (covered.Cells()[i] != _dynamicObstacles.Cells()[i])
            _logicDirtyTiles.push_back(covered.CellAt(i));
    _dynamicObstacles.Cells() = covered.Cells();
}

// -------------------------------------------------------------------------------------- routes

const RouteInfo* Field::GetRouteInfo(int routeIndex) const
{
    const auto* route = _routes.Find(routeIndex);
    return route ? route->get() : nullptr;
}

Tile* Field::GetEntranceTileWithRouteIndex(int routeIndex) const
{
    // Null for an unknown route and also for one that has no entrance tile at present.
    const RouteInfo* route = GetRouteInfo(routeIndex);
    return route && !route->StartingPoints.empty()
               ? static_cast<Tile*>(route->StartingPoints.front())
               : nullptr;
}

int Field::RoutePointIndex(int pointID) const
{
    const int* number = _routePointIndices.Find(pointID);
    // Numbers begin at 1, so 0 says that no route starts or ends at this point.
    return number ? *number : 0;
}

// ---------------------------------------------------------------------- what others keep in here

void Field::RemoveBuildingTile(int side, Tile& tile)
{
    tile.SetFinishPoint(false);
    std::erase(_buildingTiles[side], static_cast<IPathfindingTile*>(&tile));
    // The ground stays as it was and only the goal is gone, so the ways are renewed without a full
    // OnTerrainUpdate.
    _logicDirtyTiles.push_back(tile.GetCell());
}

void Field::RemoveMovingPlatform(IMovingPlatform& platform)
{
    // Gathered while the platform still belongs to the field, and updated once it is out of the
    // list.
    std::vector<Tile*> hidden;
    for (Tile* tile : Tiles())
        if (platform.IsBlockingFieldTile(tile->GetCell()))
            hidden.push_back(tile);
    std::erase(_movingPlatforms, &platform);
    for (Tile* tile : hidden)
        OnTerrainUpdate(*tile);
}

std::optional<InstallablePortalData> Field::PopInstallablePortalData()
{
    if (_installablePortals.empty())
        return std::nullopt;
    // A copy, as the erasing below would leave a reference pointing to another entry or to none.
    // Portals are handed out in their order, each once.
    const InstallablePortalData next = _installablePortals.front();
    _installablePortals.erase(_installablePortals.begin());
    return next;
}

std::vector<Cell> Field::DoorCells() const
{
    std::vector<Cell> cells;
    // A door that has ended stays listed until OpenWhatHasEnded runs, so those without an object
    // are passed over.
    for (const Door& door : _doors)
        if (door.What)
            cells.push_back(door.At);
    return cells;
}

IBarricade* Field::BarricadeOn(const IPathfindingTile& tile) const
{
    const auto& cell = static_cast<const Tile&>(tile);
    // The tile's TrapInstallableBarricade goes before its InstalledTrap. If what is found is no
    // barricade, the cast gives null.
    ITileTrap* trap =
        cell.TrapInstallableBarricade() ? cell.TrapInstallableBarricade() : cell.InstalledTrap();
    return dynamic_cast<IBarricade*>(trap);
}

// --------------------------------------------------------------------------------- who walks

Vec2 Field::Walk(Vec2 from, Vec2 to, bool isFlying, Doors doors) const
{
    // Walls that move stop everybody, but let go whom they have caught.
    const auto isInMovingWall = [this](Vec2 place) {
        const TileBase* tile = GetMovingTile(place);
        return tile && tile->IsWall();
    };
    if (!_movingPlatforms.empty() && isInMovingWall(to) && !isInMovingWall(from))
    {
        // Slides along the moving wall: keeps the sideways part of the step if that is free, else
        // the part up or down, else stays.
        const Vec2 across = {to.X, from.Y}, along = {from.X, to.Y};
        to = !isInMovingWall(across) ? across : !isInMovingWall(along) ? along : from;
    }
    const Vec2 way = to - from;
    const float length = std::max(std::abs(way.X), std::abs(way.Y));
    if (length <= TileHalfSize)
        return WalkStep(from, to, isFlying, doors);
    // A way of 1.2 tiles is 2.4 half tiles long and becomes three steps of 0.4 tiles each.
    const int steps = static_cast<int>(std::ceil(length / TileHalfSize));
    Vec2 place = from;
    // Each step starts from where the last one really ended, so after sliding along a wall he goes
    // on from there.
    for (int i = 0; i < steps; ++i)
        place = WalkStep(place, place + way / static_cast<float>(steps), isFlying, doors);
    return place;
}

// No longer than half a tile, so that nothing is jumped over.
Vec2 Field::WalkStep(Vec2 from, Vec2 to, bool isFlying, Doors doors) const
{
    const Cell own = PathfindingLibrary::CellOf(from), next = PathfindingLibrary::CellOf(to);
    const auto isOpen = [&](Cell cell) {
        // The own cell counts as open even if it has just been closed, so that nobody is stuck
        // where he stands.
        return cell == own || (_passable[isFlying].Contains(cell) && _passable[isFlying][cell] &&
                               (doors == Doors::Open || !_closedDoors[cell]));
    };
    // Two walls that touch at a corner leave no gap.
    const bool canGoAcross = isOpen({next.Column, own.Row}),
               canGoAlong = isOpen({own.Column, next.Row});
    // From cell (2, 2) to (3, 3), the goal must be open and also (3, 2) or (2, 3). Within the own
    // cell all three tests hold.
    if (isOpen(next) && (canGoAcross || canGoAlong))
        return to;
    // Drops the part of the step that runs into something. If both sides are open and only the
    // diagonal cell is closed, the sideways part is kept.
    return canGoAcross ? Vec2{to.X, from.Y} : canGoAlong ? Vec2{from.X, to.Y} : from;
}
