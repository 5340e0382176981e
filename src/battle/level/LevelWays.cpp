#include "battle/level/LevelWays.h"

#include "battle/grid/TileKind.h"
#include "battle/pathfinding/library/FlowFieldManager.h"
#include "engine/core/ParseNumber.h"

#include <deque>
#include <limits>

using PathfindingLibrary::Blocked;
using PathfindingLibrary::Steps;

namespace
{
constexpr int RailCost = 3; // as in a battle
constexpr int Sides[] = {0, 2, 4, 6};

int PointOf(std::string_view id) { return ParseNumber<int>(id, 16).value_or(-1); }

class SketchTile : public IPathfindingTile
{
public:
    Cell At;
    char Sign = '1';
    int Portal = -1; // that it is or touches
    Cell PortalAt;
    std::vector<int> Weights; // by checkpoint
    std::vector<IPathfindingTile*> Open;

    bool IsOpen() const
    {
        return std::string_view("125@SW{M}").find(Sign) == std::string_view::npos;
    }
    int Row() const override { return At.Row; }
    int Col() const override { return At.Column; }
    bool IsFinishPoint() const override { return Portal >= 0 && At == PortalAt; }
    bool IsNearFinishPoint() const override { return Portal >= 0 && !IsFinishPoint(); }
    int FinishPointID() const override { return Portal; }
    std::span<IPathfindingTile* const> GetOpenNeighborListForPathfinding(bool) const override
    {
        return Open;
    }
    bool IsUnitPassable(bool) const override { return IsOpen(); }
    int GetTileCost(bool, int checkPoint) const override
    {
        const auto index = static_cast<std::size_t>(checkPoint);
        return (Sign == '6' ? RailCost : 1) +
               (checkPoint >= 0 && index < Weights.size() ? Weights[index] : 0);
    }
    bool IsStaticWall() const override { return Sign == '1'; }
    bool StopsFlow(const FlowField&) const override { return false; }
    Vec2 TargetPointOverride() const override
    {
        return {static_cast<float>(PortalAt.Column), static_cast<float>(PortalAt.Row)};
    }
};

// The tiles that a thing keeps from being walked on; its place is the upper left one.
int SideOf(const std::string& thing)
{
    if (thing == "Torch" || thing == "FloorDecal" || thing == "UnitGroup" || thing == "WallButton")
        return 0;
    if (thing == "NecromancerStasis")
        return 3;
    return thing == "Tomb" || thing == "Vault" || thing == "Crypt" ? 2 : 1;
}

// The ground as it is drawn, with what stands on it.
class Sketch : public IPathfindingField
{
public:
    explicit Sketch(const FieldData& level)
        : _tiles(level.Width(), level.Height()), _covered(level.Width(), level.Height())
    {
        for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
        {
            SketchTile& tile = _tiles.Cells()[i];
            tile.At = _tiles.CellAt(i);
            tile.Sign = level.At(tile.At.Row, tile.At.Column);
        }
        if (level.Decorations)
            for (const DecorationData& thing : *level.Decorations)
                for (int i = 0, side = SideOf(thing.Type); i < side * side; ++i)
                    Close({thing.Col + i % side, thing.Row - i / side});
        for (const MovingPlatformData& platform : level.MovingPlatformDatas)
            Cover(platform);
        Weigh(level);
        for (SketchTile& tile : _tiles.Cells())
            if (tile.Sign >= '7' && tile.Sign <= '9')
                OpenPortal(tile);
        for (SketchTile& tile : _tiles.Cells())
            for (const int side : Sides)
                if (const Cell next = tile.At + Steps[side];
                    _tiles.Contains(next) && _tiles[next].IsOpen())
                    tile.Open.push_back(&_tiles[next]);
    }

    std::vector<IPathfindingTile*> WithPoint(int point) const
    {
        std::vector<IPathfindingTile*> found;
        for (const SketchTile& tile : _tiles.Cells())
            if (PointOf({&tile.Sign, 1}) == point)
                found.push_back(GetPathfindingTile(tile.At));
        return found;
    }

    IPathfindingTile* GetPathfindingTile(Cell cell) const override
    {
        return const_cast<SketchTile*>(&_tiles[cell]);
    }
    int Width() const override { return _tiles.Width(); }
    int Height() const override { return _tiles.Height(); }
    const Grid<char>& DynamicObstacleTable() const override { return _covered; }
    const std::vector<Cell>& LogicDirtyTiles() const override { return _nothing; }

private:
    void Close(Cell cell)
    {
        if (_tiles.Contains(cell) && _tiles[cell].Sign == '0')
            _tiles[cell].Sign = '5';
    }

    void Cover(const MovingPlatformData& platform)
    {
        for (int row = 0; row < platform.Height(); ++row)
            for (int column = 0; column < platform.Width(); ++column)
                if (const Cell cell = {platform.Col + column, platform.Row + row};
                    _covered.Contains(cell) &&
                    platform.Terrain[static_cast<std::size_t>(platform.Height() - 1 - row)]
                                    [static_cast<std::size_t>(column)] == '1')
                    _covered[cell] = true;
    }

    void Weigh(const FieldData& level)
    {
        for (const auto& [checkPoint, rows] : level.Weights)
            for (SketchTile& tile : _tiles.Cells())
                tile.Weights.push_back(FieldData::WeightOf(
                    rows[static_cast<std::size_t>(level.Height() - 1 - tile.At.Row)]
                        [static_cast<std::size_t>(tile.At.Column)]));
    }

    void OpenPortal(const SketchTile& centre)
    {
        for (int row = -1; row <= 1; ++row)
            for (int column = -1; column <= 1; ++column)
                if (const Cell cell = centre.At + Cell{column, row};
                    _tiles.Contains(cell) && (cell == centre.At || _tiles[cell].Sign == '3'))
                {
                    _tiles[cell].Portal = centre.Sign - '0';
                    _tiles[cell].PortalAt = centre.At;
                }
    }

    Grid<SketchTile> _tiles;
    Grid<char> _covered;
    std::vector<Cell> _nothing;
};

std::vector<Cell> Follow(const FlowField& flow, const Sketch& field, Cell from)
{
    std::vector<Cell> way = flow.GetRecentWay(from);
    return field.GetPathfindingTile(way.back())->IsFinishPoint() ? way : std::vector<Cell>{};
}

// Where one comes from, by tile, from all that can be reached on foot.
Grid<int> Flood(const Sketch& field, Cell from)
{
    constexpr int Unreached = -1, Start = 8;
    Grid<int> cameBy(field.Width(), field.Height(), Unreached);
    std::deque<Cell> open{from};
    for (cameBy[from] = Start; !open.empty(); open.pop_front())
        for (const int side : Sides)
        {
            const Cell next = open.front() + Steps[side];
            if (cameBy.Contains(next) && cameBy[next] == Unreached &&
                !field.DynamicObstacleTable()[next] &&
                field.GetPathfindingTile(next)->IsUnitPassable(false))
            {
                cameBy[next] = side;
                open.push_back(next);
            }
        }
    return cameBy;
}

// Both sides are walked as far as one comes. Of many cells only those at a border can be nearest.
LevelWay WithGap(const Sketch& field, Cell from, Cell to)
{
    const Grid<int> here = Flood(field, from), there = Flood(field, to);
    const auto shoreOf = [](const Grid<int>& reached) {
        std::vector<Cell> shore;
        for (std::size_t i = 0; i < reached.Cells().size(); ++i)
        {
            const Cell cell = reached.CellAt(i);
            bool isInside = reached[cell] >= 0;
            for (const int side : Sides)
                isInside &=
                    reached.Contains(cell + Steps[side]) && reached[cell + Steps[side]] >= 0;
            if (reached[cell] >= 0 && !isInside)
                shore.push_back(cell);
        }
        return shore;
    };
    std::vector<Cell> near = shoreOf(here), far = shoreOf(there);
    constexpr std::size_t Enough = 3000; // of a maze as large as a map can be, some will do
    near.resize(std::min(near.size(), Enough));
    far.resize(std::min(far.size(), Enough));

    LevelWay way;
    std::pair<Cell, Cell> gap = {from, to};
    for (int least = std::numeric_limits<int>::max(); const Cell one : near)
        for (const Cell other : far)
        {
            const Cell apart = other - one;
            const int distance = apart.Column * apart.Column + apart.Row * apart.Row;
            if (distance < least)
            {
                least = distance;
                gap = {one, other};
            }
        }
    for (Cell cell = gap.first; cell != from; cell = cell - Steps[here[cell]])
        way.Steps.push_back(cell);
    way.Steps.push_back(from);
    std::ranges::reverse(way.Steps);
    way.Gap = gap;
    return way;
}
} // namespace

std::vector<LevelWay> LevelWays::Of(const FieldData& level)
{
    const Sketch field(level);
    FlowFieldManager flows(field);
    struct Route
    {
        PathfindingRouteInfo Info;
        std::vector<IPathfindingTile*> Starts, Finishes;
    };
    std::vector<std::unique_ptr<Route>> routes; // the flows keep addresses
    for (int index = 0; const auto& points : level.Routes)
    {
        auto route = std::make_unique<Route>();
        route->Info = {.Index = index++,
                       .StartPointID = PointOf(points.front()),
                       .CheckPointID = points.size() > 2 ? PointOf(points[1]) : -1,
                       .FinishPointID = PointOf(points.back())};
        route->Starts = field.WithPoint(route->Info.StartPointID);
        route->Finishes = field.WithPoint(route->Info.FinishPointID);
        route->Info.StartingPoints = &route->Starts;
        route->Info.FinishPoints = &route->Finishes;
        if (points.size() < 2 || route->Starts.empty() || route->Finishes.empty())
            continue;
        flows.AddFlowField(route->Info, false);
        routes.push_back(std::move(route));
    }
    flows.UpdateFlowField(true);

    std::vector<LevelWay> ways;
    for (const auto& route : routes)
    {
        const IPathfindingTile& start = *route->Starts[route->Starts.size() / 2];
        const IPathfindingTile& finish = *route->Finishes.front();
        const Cell from = {start.Col(), start.Row()}, to = {finish.Col(), finish.Row()};
        LevelWay way;
        way.Steps = Follow(*flows.GetFlowField(route->Info.Index), field, from);
        if (way.Steps.empty())
            way = WithGap(field, from, to);
        way.Route = route->Info.Index;
        ways.push_back(std::move(way));
    }
    return ways;
}
