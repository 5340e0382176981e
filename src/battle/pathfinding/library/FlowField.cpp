#include "battle/pathfinding/library/FlowField.h"

#include "battle/pathfinding/library/FlowFieldManager.h"
#include "battle/pathfinding/library/FlowFieldSmoother.h"
#include "engine/core/Log.h"

#include <climits>
#include <utility>

using namespace PathfindingLibrary;

namespace
{
constexpr float PropagationTime = 3.1f; // seconds after which a version has reached every tile
} // namespace

FlowField::FlowField(const PathfindingRouteInfo& route, FlowFieldManager& manager, bool useAir)
    : _route(route), _manager(manager), _kinds(useAir ? 2 : 1)
{
    for (Kind& kind : _kinds)
        kind.Targets = Grid<SmoothedFlow>(manager.Width(), manager.Height());
}

FlowField::~FlowField() = default;

const VectorField* FlowField::Find(bool isFlying, int version) const
{
    if (isFlying && _kinds.size() < 2)
        return nullptr; // nobody flies along this route
    const auto& versions = _kinds[isFlying].Versions;
    for (auto known = versions.rbegin(); known != versions.rend(); ++known)
        if (known->Number == version)
            return known->Ways.get();
    return nullptr;
}

// ------------------------------------------------------------------------------- where to go

FlowVector FlowField::GetFlowVector(bool isFlying, Vec2 place) const
{
    const Cell cell = CellOf(place);
    if ((isFlying && _kinds.size() < 2) || !_manager.IsTilePositionValid(cell))
        return Blocked;
    const int version = std::max(_kinds[isFlying].Targets[cell].Version, _oldest);
    const VectorField* ways = Find(isFlying, version);
    if (!ways)
        ways = Find(isFlying, _recent);
    return ways ? ways->Field[cell] : Blocked;
}

FlowVector FlowField::GetRecentFlowVector(bool isFlying, Vec2 place) const
{
    return GetRecentFlowVector(isFlying, CellOf(place));
}

FlowVector FlowField::GetRecentFlowVector(bool isFlying, Cell cell) const
{
    const VectorField* ways = Find(isFlying, _recent);
    return ways && ways->Field.Contains(cell) ? ways->Field[cell] : Blocked;
}

std::vector<Cell> FlowField::GetRecentWay(Cell from) const
{
    const auto isEnd = [this](Cell cell) {
        return std::ranges::any_of(FinishPoints(), [cell](const IPathfindingTile* finish) {
            return Cell{finish->Col(), finish->Row()} == cell;
        });
    };
    const std::size_t most = _kinds.front().Targets.Cells().size();
    std::vector<Cell> way{from};
    while (!isEnd(way.back()) && way.size() <= most)
    {
        const FlowVector step = GetRecentFlowVector(false, way.back());
        if (step == Blocked)
            break;
        way.push_back(way.back() + Steps[step]);
    }
    return way;
}

Vec2 FlowField::GetTargetPoint(bool isFlying, Vec2 place, float delayTime)
{
    if (isFlying && _kinds.size() < 2)
        return {};
    auto& targets = _kinds[isFlying].Targets;
    Cell cell = CellOf(place);
    cell = {std::clamp(cell.Column, 0, targets.Width() - 1),
            std::clamp(cell.Row, 0, targets.Height() - 1)};

    SmoothedFlow& flow = targets[cell];
    if (!flow.IsValid)
    {
        const int version = std::max(flow.Version, _oldest);
        if (const VectorField* ways = Find(isFlying, version))
        {
            const bool hadTarget = flow.TargetPoint != Vec2{};
            if (hadTarget)
                flow.LastTargetPoint = flow.TargetPoint;
            flow.Time = hadTarget ? ways->Time : 0;
            flow.Version = version;
            flow.TargetPoint =
                FlowFieldSmoother::CalcTarget(_manager, ways->Field, cell, _route.FinishPointID);
            flow.IsValid = true;
        }
        else if (std::exchange(_missingVersion, version) != version)
            LogInfo("[FlowField] route {} has no version {} (oldest {}, recent {})", _route.Index,
                    version, _oldest, _recent);
    }
    const bool hasNoticed = flow.Time == 0 || _manager.PlayingTime() >= flow.Time + delayTime;
    return hasNoticed ? flow.TargetPoint : flow.LastTargetPoint;
}

Vec2 FlowField::GetRecentTargetPoint(bool isFlying, Vec2 place) const
{
    const VectorField* ways = Find(isFlying, _recent);
    const Cell cell = CellOf(place);
    if (!ways || !ways->Field.Contains(cell))
        return {};
    return FlowFieldSmoother::CalcTarget(_manager, ways->Field, cell, _route.FinishPointID);
}

Vec2 FlowField::GetDefaultTargetPoint(Vec2 place) const
{
    const Cell cell = CellOf(place);
    if (!_first || !_first->Field.Contains(cell))
        return {};
    return FlowFieldSmoother::CalcTarget(_manager, _first->Field, cell, _route.FinishPointID);
}

int FlowField::GetIntegrationValue(bool isFlying, Cell cell) const
{
    if ((isFlying && _kinds.size() < 2) || !_manager.IsTilePositionValid(cell))
        return Unreached;
    const auto& values = _kinds[isFlying].Values;
    return values.empty()
               ? Unreached
               : values[static_cast<std::size_t>(_manager.Terrain(isFlying).Index(cell))];
}

Grid<char> FlowField::MakeBlockCheckField(Cell blocked) const
{
    Grid<char> isConnected(_manager.Width(), _manager.Height());
    std::vector<const IPathfindingTile*> queue(FinishPoints().begin(), FinishPoints().end());
    for (std::size_t next = 0; next < queue.size(); ++next)
    {
        const IPathfindingTile& tile = *queue[next];
        if (std::exchange(isConnected[{tile.Col(), tile.Row()}], true))
            continue;
        for (const IPathfindingTile* open : tile.GetOpenNeighborListForPathfinding(false))
            if (const Cell cell{open->Col(), open->Row()}; cell != blocked && !isConnected[cell])
                queue.push_back(open);
    }
    return isConnected;
}

// ---------------------------------------------------------------------------------- versions

void FlowField::Recompute()
{
    for (std::size_t i = 0; i < _kinds.size(); ++i)
    {
        FlowTerrain& terrain = _manager.Terrain(i == 1);
        Integrate(_kinds[i], terrain);
        MakeWays(_kinds[i], terrain);
    }
    _recent = _manager.FlowFieldUniqueIndex();
    _oldest = std::min(_oldest, _recent); // there may have been none
    if (!_first)
        _first = std::make_unique<VectorField>(*Find(false, _recent));
}

// Spreads the cost to the end over all open ground. A tile is queued again whenever it became
// cheaper, so that the costs are exact.
void FlowField::Integrate(Kind& kind, FlowTerrain& terrain)
{
    const std::vector<int>& costs = terrain.Costs(_route.CheckPointID);
    auto& values = kind.Values;
    values.assign(static_cast<std::size_t>(terrain.Size()), Unreached);
    auto& queue = _manager.Queue();
    for (const IPathfindingTile* finish : FinishPoints())
    {
        const int index = terrain.Index({finish->Col(), finish->Row()});
        values[static_cast<std::size_t>(index)] = 0;
        queue.Push(index);
    }
    const int steps[4] = {terrain.Step(4), terrain.Step(0), terrain.Step(6), terrain.Step(2)};
    while (!queue.IsEmpty())
    {
        const int index = queue.Pop();
        const int value = values[static_cast<std::size_t>(index)];
        for (unsigned open = terrain.At(index).OpenNeighbors, i = 0; open; open >>= 1, ++i)
            if (open & 1)
            {
                const int neighbor = index + steps[i];
                const int cost = value + costs[static_cast<std::size_t>(neighbor)];
                if (cost < values[static_cast<std::size_t>(neighbor)])
                {
                    values[static_cast<std::size_t>(neighbor)] = cost;
                    queue.Push(neighbor);
                }
            }
    }
}

void FlowField::MakeWays(Kind& kind, const FlowTerrain& terrain)
{
    const int number = _manager.FlowFieldUniqueIndex();
    if (kind.Versions.empty() || kind.Versions.back().Number != number)
        kind.Versions.push_back({number, _manager.SpawnVectorField()});
    VectorField& ways = *kind.Versions.back().Ways;
    ways.Time = std::max(_manager.PlayingTime(), 0.f);
    for (int row = 0; row < ways.Field.Height(); ++row)
        for (int column = 0; column < ways.Field.Width(); ++column)
            ways.Field[{column, row}] = CalcFlowVector(kind, terrain, {column, row});
}

FlowVector FlowField::CalcFlowVector(const Kind& kind, const FlowTerrain& terrain, Cell cell) const
{
    const int index = terrain.Index(cell);
    const int own = kind.Values[static_cast<std::size_t>(index)];
    if (own == Unreached || own == 0) // no way, or the end of it
        return Blocked;
    const IPathfindingTile& tile = _manager.Tile(cell);
    if (tile.IsFinishPoint() && tile.FinishPointID() == _route.FinishPointID)
        return Blocked;
    if (tile.StopsFlow(*this))
        return Blocked;

    // Along a corridor first, so that a crowd doesn't bend into side rooms. On open ground a tie
    // goes to the neighbour with more room.
    static constexpr FlowVector AcrossFirst[4] = {4, 0, 6, 2}, UpFirst[4] = {6, 2, 4, 0};
    const auto& node = terrain.At(index);
    const bool isOpen = node.HorizontalBlockCount == node.VerticalBlockCount;
    int best = Unreached, bestBlockCount = 0;
    FlowVector way = Blocked;
    for (FlowVector direction :
         node.VerticalBlockCount >= node.HorizontalBlockCount ? AcrossFirst : UpFirst)
    {
        const int neighbor = index + terrain.Step(direction);
        const int value = kind.Values[static_cast<std::size_t>(neighbor)];
        const int blockCount = terrain.At(neighbor).AllNeighborBlockCount;
        if (value < best ||
            (isOpen && value == best && value != Unreached && blockCount < bestBlockCount))
        {
            way = direction;
            best = value;
            bestBlockCount = blockCount;
        }
    }
    return way;
}

void FlowField::Invalidate(Cell cell, int version)
{
    for (Kind& kind : _kinds)
    {
        kind.Targets[cell].Version = version;
        kind.Targets[cell].IsValid = false;
    }
}

void FlowField::DropOldVersions(float now)
{
    _oldest = INT_MAX;
    for (Kind& kind : _kinds)
    {
        float everywhere = 0; // when the newest version was made that has reached every tile
        for (const Version& version : kind.Versions)
            if (version.Ways->Time + PropagationTime < now)
                everywhere = std::max(everywhere, version.Ways->Time);
        std::erase_if(kind.Versions, [&](Version& version) {
            if (version.Ways->Time >= everywhere)
                return false;
            _manager.DespawnVectorField(std::move(version.Ways));
            return true;
        });
        for (const Version& version : kind.Versions)
            _oldest = std::min(_oldest, version.Number);
    }
}

void FlowField::OnStartEndless()
{
    for (Kind& kind : _kinds)
    {
        while (kind.Versions.size() > 1)
        {
            _manager.DespawnVectorField(std::move(kind.Versions.front().Ways));
            kind.Versions.erase(kind.Versions.begin());
        }
        if (!kind.Versions.empty())
        {
            kind.Versions.back().Ways->Time = 0;
            _recent = _oldest = kind.Versions.back().Number;
        }
        kind.Targets = Grid<SmoothedFlow>(_manager.Width(), _manager.Height());
    }
}
