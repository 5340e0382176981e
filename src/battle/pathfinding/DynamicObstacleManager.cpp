/*
 * Works out how crowded units push each other, and where standing obstacles bar the way. Units are
 * registered anew for each round: AddUnitPosition hands out slots, CalcSeparation turns them into
 * pushes and forgets the units, and the getters read the pushes by slot. Obstacles stay until
 * removed; those close together form groups, whose boxes CheckCollide tests and beside which
 * IsSpaceAvailable measures the room left.
 */
#include "battle/pathfinding/DynamicObstacleManager.h"

#include <cfloat>

using namespace PathfindingLibrary;

namespace
{
constexpr float SeparationRange = 0.2f; // world units
constexpr float ClosestRange = 0.05f;   // from here on the push stays the same
constexpr float ClosestWeight = 4;
constexpr float OverlapShare = 0.6f; // how much of their radii two bodies claim for themselves

constexpr float JoinRange = 0.2f; // obstacles nearer than this stand together
constexpr float GroupMargin = 0.35f;
constexpr float NeededSpace = 0.1f; // to pass by a group

constexpr int CellsAcross = 128; // of one range each; what stands outside counts to the last one
} // namespace

// A full list gives -1, which the getters answer with a zero vector. Other slots have no push of
// their own until CalcSeparation has run.
int DynamicObstacleManager::AddUnitPosition(float radius, Vec2 position)
{
    if (_units.size() >= MaxUnits)
        return -1;
    _units.push_back({position, radius});
    return static_cast<int>(_units.size()) - 1;
}

Vec2 DynamicObstacleManager::GetSeparation(int slot) const
{
    return slot >= 0 && slot < std::ssize(_pushes)
               ? _pushes[static_cast<std::size_t>(slot)].Separation
               : Vec2{};
}

Vec2 DynamicObstacleManager::GetPenetration(int slot) const
{
    return slot >= 0 && slot < std::ssize(_pushes)
               ? _pushes[static_cast<std::size_t>(slot)].Penetration
               : Vec2{};
}

void DynamicObstacleManager::CalcSeparation()
{
    // Cells are as wide as the range, so whoever matters to a unit stands on its cell or one next
    // to it.
    const auto cellOf = [](Vec2 position) {
        const auto along = [](float place) {
            return std::clamp(static_cast<int>(place / SeparationRange), 0, CellsAcross - 1);
        };
        return along(position.Y) * CellsAcross + along(position.X);
    };

    // Sort the units by their cells, counting first how many stand on each.
    _firstInCell.assign(CellsAcross * CellsAcross + 1, 0);
    // Counted one entry further on, so that after the sums entry c + 1 holds the end of cell c.
    // Units on cells 0, 0 and 2 make entries 1 to 3 hold 2, 2 and 3.
    for (const Unit& unit : _units)
        ++_firstInCell[static_cast<std::size_t>(cellOf(unit.Position)) + 1];
    for (std::size_t i = 1; i < _firstInCell.size(); ++i)
        _firstInCell[i] += _firstInCell[i - 1];
    _sorted.resize(_units.size());
    // Each unit takes the last free place of its cell and moves the entry down, until it holds the
    // beginning: 0, 2 and 2 in the same example. Going backwards keeps the units of a cell in the
    // order of their slots.
    for (std::size_t i = _units.size(); i-- > 0;)
        _sorted[static_cast<std::size_t>(
            --_firstInCell[static_cast<std::size_t>(cellOf(_units[i].Position)) + 1])] =
            static_cast<int>(i);
    // Now entry c + 1 holds where cell c begins.

    _pushes.assign(_units.size(), {});
    for (std::size_t i = 0; i < _units.size(); ++i)
    {
        const Unit& unit = _units[i];
        Push& push = _pushes[i];
        const int cell = cellOf(unit.Position), column = cell % CellsAcross,
                  row = cell / CellsAcross;
        for (int y = std::max(row - 1, 0); y <= std::min(row + 1, CellsAcross - 1); ++y)
        {
            // Neighbouring cells of a row follow each other in the sorted list, so one run covers
            // them. It ends where the next cell begins, at entry last + 2; after the very last
            // cell there is none, and the list's end serves.
            const int first = y * CellsAcross + std::max(column - 1, 0);
            const int last = y * CellsAcross + std::min(column + 1, CellsAcross - 1);
            const int end = last + 2 < std::ssize(_firstInCell)
                                ? _firstInCell[static_cast<std::size_t>(last) + 2]
                                : static_cast<int>(_sorted.size());
            for (int at = _firstInCell[static_cast<std::size_t>(first) + 1]; at < end; ++at)
            {
                const Unit& other =
                    _units[static_cast<std::size_t>(_sorted[static_cast<std::size_t>(at)])];
                const Vec2 way = other.Position - unit.Position;
                const float squared = way.SquaredLength();
                // Leaves out the unit itself and whoever stands on the very same spot: a distance
                // of 0 gives no direction.
                if (squared <= 0 || squared >= SeparationRange * SeparationRange)
                    continue;
                const float distance = std::sqrt(squared);
                // The weight is 2 at a distance of 0.1 and 4 at 0.05, where the fixed weight takes
                // over without a jump.
                push.Separation +=
                    way / distance *
                    (distance < ClosestRange ? ClosestWeight : SeparationRange / distance);
                // Two radii of 0.1 claim 0.12 together, so at a distance of 0.1 they overlap by
                // 0.02.
                const float overlap = (unit.Radius + other.Radius) * OverlapShare - distance;
                if (overlap > 0)
                    push.Penetration -= way / distance * overlap;
            }
        }
        push.Separation = push.Separation.Limited(1);
        push.Penetration = push.Penetration.Limited(unit.Radius);
    }
    _units.clear();
}

// --------------------------------------------------------------------------------- obstacles

int DynamicObstacleManager::AddObstacle(Vec2 position)
{
    // One near member is enough, so a group can grow into a chain. An obstacle near two groups
    // joins the first and doesn't merge them.
    const auto isNear = [position](const Group& group) {
        return std::any_of(
            group._members.begin(), group._members.end(), [position](const auto& member) {
                return (member.second - position).SquaredLength() < JoinRange * JoinRange;
            });
    };
    auto group = std::find_if(_groups.begin(), _groups.end(), isNear);
    if (group == _groups.end())
        group = _groups.emplace(_groups.end());
    group->_members.emplace_back(++_lastObstacle, position);
    group->Measure();
    return _lastObstacle;
}

void DynamicObstacleManager::RemoveObstacle(int obstacle)
{
    for (auto group = _groups.begin(); group != _groups.end(); ++group)
        if (std::erase_if(group->_members,
                          [obstacle](const auto& one) { return one.first == obstacle; }))
        {
            // Erasing the group ends its iterator, hence the return below. A group that loses a
            // member from its middle isn't split.
            if (group->_members.empty())
                _groups.erase(group);
            else
                group->Measure();
            return;
        }
}

const DynamicObstacleManager::Group* DynamicObstacleManager::CheckCollide(Vec2 position) const
{
    for (const Group& group : _groups)
        if (const Rect& box = group.Box(); position.X > box.Min.X && position.X < box.Max.X &&
                                           position.Y > box.Min.Y && position.Y < box.Max.Y)
            return &group;
    return nullptr;
}

void DynamicObstacleManager::Group::Measure()
{
    // Starts inside out, so that the first position joined becomes the whole box. Has to run after
    // each change of the members, since CheckCollide reads the result.
    _inner = {{FLT_MAX, FLT_MAX}, {-FLT_MAX, -FLT_MAX}};
    for (const auto& [obstacle, position] : _members)
        _inner = _inner.Joined({position, position});
    _box = _inner.Grown(GroupMargin);
}

bool DynamicObstacleManager::Group::IsSpaceAvailable(const IPathfindingField& field, Side side,
                                                     float along, int shift) const
{
    const bool isVertical = side == Side::Up || side == Side::Down;
    const bool isForward = side == Side::Up || side == Side::Right;
    // Measured from the outermost obstacle, not from the grown box.
    const Vec2 edge = isForward ? _inner.Max : _inner.Min;
    const Vec2 from = isVertical ? Vec2{along, edge.Y} : Vec2{edge.X, along};
    const Cell ahead = isVertical ? Cell{0, isForward ? 1 : -1} : Cell{isForward ? 1 : -1, 0};
    const Cell aside = isVertical ? Cell{shift, 0} : Cell{0, shift};

    const auto isFree = [&field](Cell cell) {
        return cell.Column >= 0 && cell.Row >= 0 && cell.Column < field.Width() &&
               cell.Row < field.Height() && field.GetPathfindingTile(cell)->IsUnitPassable(false);
    };
    Cell cell = PathfindingLibrary::CellOf(from);
    if (from.X < 0 || from.Y < 0 || cell.Column >= field.Width() || cell.Row >= field.Height())
        return false;
    const Vec2 centre = CentreOf(cell);
    const float depth = isVertical ? from.Y - centre.Y : from.X - centre.X;
    // From a quarter tile above the centre, a quarter tile is left going up, and three quarters
    // going down.
    float space = TileHalfSize - (isForward ? depth : -depth); // the rest of this tile
    // The tile ahead and the one beside it, by the shift, both have to be free. Cells beyond the
    // field aren't, which ends the loop at the border.
    while (isFree(cell + ahead + aside) && isFree(cell + ahead))
    {
        cell = cell + ahead;
        space += TileSize;
    }
    return space > NeededSpace;
}
