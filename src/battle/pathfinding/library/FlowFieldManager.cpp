/*
 * Turns changes of the terrain into numbered versions of the ways and lets tiles take them up one
 * after another. UpdateFlowField raises the version, reads the terrain anew and has the routes
 * recomputed; AddTerrainChangeDistanceField then spreads out from the changed tiles and notes when
 * the news arrives where; UpdateTerrainChangeDistanceField hands over what is due by the playing
 * time. The second step uses the terrain and version number of the first, so the order matters.
 */
#include "battle/pathfinding/library/FlowFieldManager.h"

#include <climits>

using namespace PathfindingLibrary;

namespace
{
// A tile 7 steps away waits 7 / 2 = 3 times 0.3, so 0.9 seconds; one step away there is no wait,
// and from 20 steps on it stays at 3 seconds.
constexpr float PropagationTimePerTile = 0.3f; // seconds for every two steps
constexpr int PropagationDistance = 10;        // and no more than so many times
} // namespace

FlowFieldManager::FlowFieldManager(const IPathfindingField& field)
    : _field(field), _tiles(field.Width(), field.Height()), _terrains{FlowTerrain(field, false),
                                                                      FlowTerrain(field, true)},
      _queue(_terrains[0].Size()), _hears(field.Width(), field.Height()),
      _changes(field.Width(), field.Height())
{
    for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
    {
        const IPathfindingTile* tile = field.GetPathfindingTile(_tiles.CellAt(i));
        _tiles.Cells()[i] = tile;
        _hears.Cells()[i] = !tile->IsStaticWall();
    }
}

FlowField& FlowFieldManager::AddFlowField(const PathfindingRouteInfo& route, bool useAir)
{
    assert(!_flowFields.Contains(route.Index));
    return *(_flowFields[route.Index] = std::make_unique<FlowField>(route, *this, useAir));
}

FlowField* FlowFieldManager::GetFlowField(int routeIndex) const
{
    auto* found = _flowFields.Find(routeIndex);
    return found ? found->get() : nullptr;
}

// A spare still holds the Time and the ways of its last use, so whoever takes it must write both
// anew.
std::unique_ptr<VectorField> FlowFieldManager::SpawnVectorField()
{
    if (_spare.empty())
        return std::make_unique<VectorField>(VectorField{0, Grid<FlowVector>(Width(), Height())});
    auto spare = std::move(_spare.back());
    _spare.pop_back();
    return spare;
}

// Before the battle's clock runs, everything stays version 0.
void FlowFieldManager::UpdateFlowField(bool forceUpdate)
{
    if (_playingTime > 0)
        ++_version;
    for (FlowTerrain& terrain : _terrains)
        terrain.Update();
    for (auto& [index, flowField] : _flowFields)
        if (index != BarricadeRoute && (forceUpdate || flowField->Enabled))
            flowField->Recompute();
    // Runs even if this route is not Enabled, and does nothing if it was never added.
    UpdateFlowField(BarricadeRoute);
}

void FlowFieldManager::UpdateFlowField(int routeIndex)
{
    if (FlowField* flowField = GetFlowField(routeIndex))
        flowField->Recompute();
}

void FlowFieldManager::AddTerrainChangeDistanceField()
{
    if (_playingTime <= 0)
    {
        // Without a running clock there are no arrival times, so the tiles take version 0 straight
        // away, static walls included.
        for (auto& [index, flowField] : _flowFields)
            for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
                flowField->Invalidate(_tiles.CellAt(i), 0);
        return;
    }

    // How many open steps each tile lies from a change.
    const auto measure = [this](const FlowTerrain& terrain) {
        // A breadth-first search from all changed tiles together, so a tile between two changes
        // gets the distance to the nearer one. What it can't reach keeps INT_MAX.
        std::vector<int> distances(static_cast<std::size_t>(terrain.Size()), INT_MAX);
        for (Cell cell : _field.LogicDirtyTiles())
        {
            distances[static_cast<std::size_t>(terrain.Index(cell))] = 0;
            _queue.Push(terrain.Index(cell));
        }
        while (!_queue.IsEmpty())
        {
            const int index = _queue.Pop();
            // Only tiles with a known distance are queued, so INT_MAX is never raised by one.
            const int distance = distances[static_cast<std::size_t>(index)] + 1;
            for (int i = 0; i < 4; ++i)
                if (terrain.At(index).OpenNeighbors >> i & 1)
                {
                    const int neighbor = index + terrain.Step(FlowTerrain::Directions[i]);
                    if (distance < distances[static_cast<std::size_t>(neighbor)])
                    {
                        distances[static_cast<std::size_t>(neighbor)] = distance;
                        _queue.Push(neighbor);
                    }
                }
        }
        return distances;
    };
    const std::vector<int> onFoot = measure(_terrains[0]), inTheAir = measure(_terrains[1]);

    for (std::size_t i = 0; i < _changes.Cells().size(); ++i)
    {
        // Over pits only those hear of it who fly.
        const auto index = static_cast<std::size_t>(_terrains[0].Index(_tiles.CellAt(i)));
        const int distance = onFoot[index] < INT_MAX ? onFoot[index] : inTheAir[index];
        // What neither search reaches stays with its version, and so does a static wall until
        // OnStaticWallDestroyed.
        if (distance == INT_MAX || !_hears.Cells()[i])
            continue;
        // Fresher news that comes earlier takes the place of what was still on its way.
        const float arrival =
            _playingTime + PropagationTimePerTile * std::min(PropagationDistance, distance / 2);
        // Keeps the list in order of time and of version. If version 4 is due at 13.0 and version
        // 5 at 11.6, version 4 is dropped, or it would later put the tile back to older ways.
        auto& changes = _changes.Cells()[i];
        while (!changes.empty() && changes.back().Time > arrival)
            changes.pop_back();
        changes.push_back({arrival, _version});
    }
}

void FlowFieldManager::UpdateTerrainChangeDistanceField()
{
    for (std::size_t i = 0; i < _changes.Cells().size(); ++i)
    {
        auto& changes = _changes.Cells()[i];
        auto due = changes.begin();
        while (due != changes.end() && due->Time <= _playingTime)
            ++due;
        if (due == changes.begin())
            continue;
        // When several are due in one step, the last is the newest and those before it are
        // skipped.
        const int version = std::prev(due)->Version;
        changes.erase(changes.begin(), due);
        for (auto& [index, flowField] : _flowFields)
            flowField->Invalidate(_tiles.CellAt(i), version);
    }
    for (auto& [index, flowField] : _flowFields)
        flowField->DropOldVersions(_playingTime);
}
