#include "battle/pathfinding/PathfindingManager.h"

#include "battle/pathfinding/library/FlowFieldSmoother.h"

#include <algorithm>
#include <climits>
#include <queue>

using namespace PathfindingLibrary;

PathfindingManager::PathfindingManager(IRouteField& field)
    : _field(field), _flowFields(field), _barricadePrioritizer(field, _flowFields)
{}

// --------------------------------------------------------------------------------- the field

RouteInfo& PathfindingManager::AddRoute(int index)
{
    auto& route = _field.GetRouteInfos()[index];
    route = std::make_unique<RouteInfo>();
    route->Index = index;
    return *route;
}

void PathfindingManager::AddFlowField(const RouteInfo& route, bool useAir)
{
    _flowFields.AddFlowField({.Index = route.Index,
                              .StartPointID = route.StartPointID,
                              .CheckPointID = route.CheckPointID,
                              .FinishPointID = route.FinishPointID,
                              .StartingPoints = &route.StartingPoints,
                              .FinishPoints = &route.FinishPoints},
                             useAir);
}

void PathfindingManager::InitFlowFields()
{
    for (const auto& [index, route] : _field.GetRouteInfos())
        AddFlowField(*route, true);

    AddFlowField(AddRoute(SPECIAL_BARRICADE), false);
    if (!_field.DestroyableWalls().empty())
    {
        RouteInfo& route = AddRoute(SPECIAL_DIGGER);
        route.FinishPoints = _field.DestroyableWalls();
        AddFlowField(route, false);
    }
    if (!_field.BuildingTiles(0).empty() && !_field.BuildingTiles(1).empty())
        for (int side : {0, 1})
        {
            RouteInfo& route = AddRoute(SPECIAL_BUILDING + side);
            route.FinishPointID = route.Index;
            route.FinishPoints = _field.BuildingTiles(side);
            if (side == 0)
                route.StartingPoints = _field.StartPoints();
            AddFlowField(route, false);
        }
}

void PathfindingManager::AddBisonFlowField(RouteInfo& route)
{
    AddFlowField(route, false);
    DisableFlowField(route.Index);
}

void PathfindingManager::DisableFlowField(int routeIndex)
{
    if (FlowField* flowField = GetFlowField(routeIndex))
        flowField->Enabled = false;
}

void PathfindingManager::UpdateFlowField(bool forceUpdate)
{
    // What has fallen is no longer worth going to.
    const auto aimAt = [this](int index, const std::vector<IPathfindingTile*>& tiles) {
        if (auto* route = _field.GetRouteInfos().Find(index))
            (*route)->FinishPoints = tiles;
    };
    aimAt(SPECIAL_DIGGER, _field.DestroyableWalls());
    for (int side : {0, 1})
        aimAt(SPECIAL_BUILDING + side, _field.BuildingTiles(side));
    _flowFields.UpdateFlowField(forceUpdate);
    UpdateBarricadeFlowField();
    _fearMoveDirections.clear();
    _blockable.clear();
}

// Which barricades stand in the way shows only when the other routes are known.
void PathfindingManager::UpdateBarricadeFlowField()
{
    auto* route = _field.GetRouteInfos().Find(SPECIAL_BARRICADE);
    if (!route)
        return;
    auto& inTheWay = (*route)->FinishPoints;
    _barricadePrioritizer.RefreshPriorities(inTheWay);
    for (const IPathfindingTile* tile : inTheWay)
        if (IBarricade* barricade = _field.BarricadeOn(*tile))
            barricade->SetTargetingImmune(false);
    _flowFields.UpdateFlowField(SPECIAL_BARRICADE);
}

void PathfindingManager::OnStartEndless()
{
    for (const auto& [index, flowField] : _flowFields.FlowFields())
        flowField->OnStartEndless();
}

// --------------------------------------------------------------------------------- questions

int PathfindingManager::WayLeft(int routeIndex, bool isFlying, Cell from) const
{
    const auto cost = [&](int route, bool isInAir) {
        const FlowField* flowField = GetFlowField(route);
        return flowField ? flowField->GetIntegrationValue(isInAir, from) : FlowField::Unreached;
    };
    const int left = cost(routeIndex, isFlying);
    return left < FlowField::Unreached ? left : left + cost(SPECIAL_BARRICADE, false);
}

bool PathfindingManager::IsRouteBlocked(int routeIndex) const
{
    const auto* route = _field.GetRouteInfos().Find(routeIndex);
    const FlowField* flowField = GetFlowField(routeIndex);
    if (!route || !flowField)
        return false;
    const auto& starts =
        routeIndex == SPECIAL_BARRICADE ? _field.StartPoints() : (*route)->StartingPoints;
    return !starts.empty() &&
           std::all_of(starts.begin(), starts.end(), [flowField](const auto* tile) {
               return flowField->GetRecentFlowVector(false, Cell{tile->Col(), tile->Row()}) ==
                      Blocked;
           });
}

bool PathfindingManager::IsAllRoutesBlocked() const
{
    for (const auto& [index, route] : _field.GetRouteInfos())
        if (index < SPECIAL_BARRICADE && !IsRouteBlocked(index))
            return false;
    return IsRouteBlocked(SPECIAL_BARRICADE);
}

bool PathfindingManager::IsBlockable(Cell cell)
{
    const std::size_t key = static_cast<std::size_t>(cell.Column | cell.Row << 8);
    if (auto known = _blockable.find(key); known != _blockable.end())
        return known->second;
    for (const auto& [index, flowField] : _flowFields.FlowFields())
    {
        if (!flowField->Enabled || (index >= SPECIAL_DIGGER && index < SPECIAL_BUILDING))
            continue;
        const Grid<char> isConnected = flowField->MakeBlockCheckField(cell);
        for (const IPathfindingTile* start : flowField->StartingPoints())
            if (!isConnected[{start->Col(), start->Row()}])
                return _blockable[key] = false;
    }
    return _blockable[key] = true;
}

// ------------------------------------------------------------------------- who walks alone

std::vector<Cell> PathfindingManager::Pathfind(Cell from, Cell to, bool smooth, Doors doors) const
{
    auto path = Search(from, to, doors == Doors::Closed ? _field.DoorCells() : std::vector<Cell>{});
    return smooth ? SmoothPath(path) : path;
}

std::vector<Cell> PathfindingManager::PathfindWithBlock(Cell from, Cell to, Cell block,
                                                        bool smooth) const
{
    auto path = Search(from, to, {block});
    return smooth ? SmoothPath(path) : path;
}

// Greedy towards the goal: a path that looks right at once, not always the shortest. Among equals
// the one found first goes on.
std::vector<Cell> PathfindingManager::Search(Cell from, Cell to,
                                             const std::vector<Cell>& blocked) const
{
    struct Node
    {
        Cell At;
        int Parent, Steps;
    };
    struct Open
    {
        int Estimate, Node;
        bool operator<(const Open& other) const // the best is the greatest
        {
            return Estimate != other.Estimate ? Estimate > other.Estimate : Node > other.Node;
        }
    };
    const FlowTerrain& terrain = _flowFields.Terrain(false);
    Grid<char> isClosed(_field.Width(), _field.Height());
    Grid<int> leastSteps(_field.Width(), _field.Height(), INT_MAX);
    if (!isClosed.Contains(from) || !isClosed.Contains(to))
        return {};
    for (Cell cell : blocked)
        if (isClosed.Contains(cell) && cell != from)
            isClosed[cell] = true;

    std::vector<Node> nodes{{from, -1, 0}};
    std::priority_queue<Open> open;
    open.push({0, 0});
    while (!open.empty())
    {
        const int current = open.top().Node;
        const auto [cell, parent, steps] = nodes[static_cast<std::size_t>(current)];
        open.pop();
        if (std::exchange(isClosed[cell], true))
            continue; // reached a second time
        if (cell == to)
        {
            std::vector<Cell> path;
            for (int node = current; node >= 0; node = nodes[static_cast<std::size_t>(node)].Parent)
                path.push_back(nodes[static_cast<std::size_t>(node)].At);
            std::reverse(path.begin(), path.end());
            return path;
        }
        for (FlowVector direction : FlowTerrain::Directions)
        {
            const Cell next = cell + Steps[direction];
            if (!isClosed.Contains(next) || isClosed[next] || terrain.IsBlocked(next) ||
                leastSteps[next] < steps + 1)
                continue;
            leastSteps[next] = steps + 1;
            const Cell away = to - next;
            nodes.push_back({next, current, steps + 1});
            open.push({steps + 1 + away.Column * away.Column + away.Row * away.Row,
                       static_cast<int>(nodes.size()) - 1});
        }
    }
    return {};
}

bool PathfindingManager::IsLineClear(Cell from, Cell to) const
{
    const auto isBlocked = [&terrain = _flowFields.Terrain(false)](Cell cell) {
        return terrain.IsBlocked(cell);
    };
    return !isBlocked(to) && FlowFieldSmoother::RaycastBresenhamLine(
                                 _field.Width(), _field.Height(), from, to, isBlocked);
}

std::vector<Cell> PathfindingManager::SmoothPath(const std::vector<Cell>& path) const
{
    if (path.size() < 3)
        return path;
    std::vector<Cell> smooth{path[0]};
    for (std::size_t i = 0; i + 1 < path.size();)
    {
        std::size_t seen = 0;
        while (i + seen + 1 < path.size() && IsLineClear(path[i], path[i + seen + 1]))
            ++seen;
        i += std::max<std::size_t>(seen, 1);
        smooth.push_back(path[i]);
    }
    return smooth;
}

Vec2 PathfindingManager::GetFearMoveDirection(int route, Cell from)
{
    const auto* info = _field.GetRouteInfos().Find(route);
    if (!info || (*info)->StartingPoints.empty())
        return {};
    const auto key = [route](Cell cell) {
        return std::pair(route, static_cast<std::size_t>(cell.Column | cell.Row << 8));
    };
    if (auto known = _fearMoveDirections.find(key(from)); known != _fearMoveDirections.end())
        return known->second;

    const IPathfindingTile& entrance = *(*info)->StartingPoints.front();
    const auto path = Search(from, {entrance.Col(), entrance.Row()}, {});
    for (std::size_t i = 0; i + 1 < path.size(); ++i)
    {
        const Cell step = path[i + 1] - path[i];
        _fearMoveDirections[key(path[i])] = {static_cast<float>(step.Column),
                                             static_cast<float>(step.Row)};
    }
    return path.size() < 2 ? Vec2{} : _fearMoveDirections[key(from)];
}

bool PathfindingManager::IsTileAccessibleFromEntrance(Cell cell) const
{
    for (const auto& [index, route] : _field.GetRouteInfos())
        if (index < SPECIAL_BARRICADE)
            for (const IPathfindingTile* start : route->StartingPoints)
                if (!Search({start->Col(), start->Row()}, cell, {}).empty())
                    return true;
    return false;
}
