/*
 * Finds the barricades that part open ground from the end of a route. Touching barricades form
 * groups; then, for each flow field that counts, ground with a way to the end gets layer 1, and
 * the groups are ranked outward from it, each flooding what lies behind it with a higher layer. A
 * group with different layers beside it is marked, and a mark from one flow field outlasts the
 * others. All steps share one grid of states, so their order matters.
 */
#include "battle/pathfinding/BarricadePrioritizer.h"

#include "battle/pathfinding/PathfindingManager.h"

#include <climits>

using namespace PathfindingLibrary;

namespace
{
// The state of a cell. Open ground is layered: 1 still leads to the end of the route, and each line
// of barricades in between adds one.
constexpr int StateBlocked = -9;
// Both negative states lie below open ground, so the search for the highest layer passes over
// them.
constexpr int StateBarricade = -8; // ranked already
constexpr int StateEmpty = 0;
constexpr int StateDefaultPriority = 1;

constexpr FlowVector Orthogonal[4] = {0, 2, 4, 6};

Cell CellOf(const IPathfindingTile* tile) { return {tile->Col(), tile->Row()}; }
} // namespace

BarricadePrioritizer::BarricadePrioritizer(const IRouteField& field,
                                           const FlowFieldManager& flowFields)
    : _field(field), _flowFields(flowFields), _states(field.Width(), field.Height())
{}

void BarricadePrioritizer::RefreshPriorities(std::vector<IPathfindingTile*>& highPriorityTiles)
{
    const auto groups = GroupBarricadeTiles();
    std::vector<char> isMarked(groups.size());
    for (std::size_t i = 0; i < _states.Cells().size(); ++i)
    {
        const Cell cell = _states.CellAt(i);
        const bool isOpen = _field.GetPathfindingTile(cell)->IsUnitPassable(false) &&
                            !_field.DynamicObstacleTable()[cell];
        _states.Cells()[i] = isOpen ? StateEmpty : StateBlocked;
    }

    for (const auto& [index, flowField] : _flowFields.FlowFields())
    {
        if (index >= PathfindingManager::SPECIAL_DIGGER || !flowField->Enabled ||
            !flowField->HasVersion(false))
            continue;
        // Ground that this flow field can't lead to the end stays at 0, waiting for a group to
        // flood it.
        for (std::size_t i = 0; i < _states.Cells().size(); ++i)
            if (_states.Cells()[i] == StateEmpty &&
                flowField->GetRecentFlowVector(false, _states.CellAt(i)) != Blocked)
                _states.Cells()[i] = StateDefaultPriority;
        RankGroups(groups);
        for (std::size_t i = 0; i < groups.size(); ++i)
            isMarked[i] = isMarked[i] || IsTileGroupHasPriorityGap(groups[i]);
        // Turns the layers back to 0 for the next flow field, while negative states stay. This has
        // to follow the check for gaps, which reads the layers.
        for (int& state : _states.Cells())
            state = std::min(state, StateEmpty);
    }

    highPriorityTiles.clear();
    for (std::size_t i = 0; i < groups.size(); ++i)
        if (isMarked[i])
            highPriorityTiles.insert(highPriorityTiles.end(), groups[i].begin(), groups[i].end());
}

// Barricades that touch each other side by side.
std::vector<BarricadePrioritizer::TileGroup> BarricadePrioritizer::GroupBarricadeTiles() const
{
    const auto& tiles = _field.BarricadeTiles();
    // Tiles leave this list as a group takes them, so each lands in one group at most and the
    // recursion ends.
    std::vector<IPathfindingTile*> waiting(tiles);
    const auto take = [&waiting](IPathfindingTile* tile) {
        auto found = std::find(waiting.begin(), waiting.end(), tile);
        if (found == waiting.end())
            return false;
        waiting.erase(found);
        return true;
    };

    std::vector<TileGroup> groups;
    const auto add = [&](auto& self, IPathfindingTile* tile) -> void {
        groups.back().push_back(tile);
        for (FlowVector direction : Orthogonal)
            if (const Cell next = CellOf(tile) + Steps[direction]; _states.Contains(next))
                if (IPathfindingTile* neighbor = _field.GetPathfindingTile(next); take(neighbor))
                    self(self, neighbor);
    };
    for (IPathfindingTile* tile : tiles)
        if (IBarricade* barricade = _field.BarricadeOn(*tile))
        {
            barricade->SetTargetingImmune(true);
            if (take(tile))
            {
                groups.emplace_back();
                add(add, tile);
            }
        }
    return groups;
}

// The groups that border the ground already layered come first; each floods what lies behind it.
void BarricadePrioritizer::RankGroups(const std::vector<TileGroup>& groups)
{
    std::vector<const TileGroup*> remaining;
    for (const TileGroup& group : groups)
        remaining.push_back(&group);
    while (!remaining.empty())
    {
        // Chosen anew after each flood, since a flood can raise the rank of those left. With two
        // lines across a corridor, the first borders layer 1, gets 2 and floods the ground between
        // them with 2; the second then gets 3. On a tie the earlier group wins.
        auto highest = remaining.begin();
        int priority = GetTileGroupPriority(**highest);
        for (auto group = highest + 1; group != remaining.end(); ++group)
            if (const int other = GetTileGroupPriority(**group); other > priority)
            {
                highest = group;
                priority = other;
            }
        for (const IPathfindingTile* tile : **highest)
        {
            FloodFill(CellOf(tile), priority);
            // FloodFill leaves the priority on the tile itself. If it stayed, two barricades side
            // by side in open ground would see 2 on each other and 1 around them, and pass for a
            // gap.
            _states[CellOf(tile)] = StateBarricade;
        }
        remaining.erase(highest);
    }
}

// Visits the group's own tiles too, and a cell that touches two of them twice, which doesn't
// matter to a least or a most.
template <class F> void BarricadePrioritizer::VisitNeighbors(const TileGroup& group, F visit) const
{
    for (const IPathfindingTile* tile : group)
        for (FlowVector direction : Orthogonal)
            if (const Cell next = CellOf(tile) + Steps[direction]; _states.Contains(next))
                visit(_states[next]);
}

int BarricadePrioritizer::GetTileGroupPriority(const TileGroup& group) const
{
    int highest = 0;
    VisitNeighbors(group, [&highest](int state) { highest = std::max(highest, state); });
    return highest + 1;
}

bool BarricadePrioritizer::IsTileGroupHasPriorityGap(const TileGroup& group) const
{
    int least = INT_MAX, most = INT_MIN;
    VisitNeighbors(group, [&](int state) {
        if (state >= 0)
        {
            least = std::min(least, state);
            most = std::max(most, state);
        }
    });
    return least != most;
}

void BarricadePrioritizer::FloodFill(Cell from, int value)
{
    _states[from] = value;
    _filling.assign(1, from);
    while (!_filling.empty())
    {
        const Cell cell = _filling.back();
        _filling.pop_back();
        for (FlowVector direction : Orthogonal)
            if (const Cell next = cell + Steps[direction];
                _states.Contains(next) && _states[next] == StateEmpty)
            {
                // Set before it is pushed, so no cell is pushed twice. With orthogonal steps only,
                // layers don't slip between two barricades that touch at a corner.
                _states[next] = value;
                _filling.push_back(next);
            }
    }
}
