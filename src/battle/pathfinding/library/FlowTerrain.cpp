/*
 * Reads the field into flat tables with a rim, once per change, for one kind of unit. Update fills
 * the nodes in two passes and marks the cost tables as stale; Costs fills a table again when a
 * route next asks for its checkpoint.
 */
#include "battle/pathfinding/library/FlowTerrain.h"

using namespace PathfindingLibrary;

// A field 10 wide has a stride of 12, so cell (0, 0) lies at index 13. The nodes hold nothing of
// the field until the first Update.
FlowTerrain::FlowTerrain(const IPathfindingField& field, bool isFlying)
    : _field(field), _isFlying(isFlying), _stride(field.Width() + 2),
      _nodes(static_cast<std::size_t>(_stride) * (field.Height() + 2))
{}

void FlowTerrain::Update()
{
    const auto& covered = _field.DynamicObstacleTable();
    const int width = _field.Width(), height = _field.Height();
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
        {
            const Cell cell{column, row};
            const IPathfindingTile& tile = *_field.GetPathfindingTile(cell);
            Node& node = _nodes[static_cast<std::size_t>(Index(cell))];
            // Also sets the counts and the neighbour bits back to 0, which the steps below rely
            // on.
            node = {.IsBlocked = covered[cell] || !tile.IsUnitPassable(_isFlying)};
            for (const IPathfindingTile* open : tile.GetOpenNeighborListForPathfinding(_isFlying))
            {
                // Bit i stands for Directions[i]: with only left and up open, the bits are 1 | 8 =
                // 9.
                const Cell neighbor{open->Col(), open->Row()};
                if (!covered[neighbor])
                    for (int i = 0; i < 4; ++i)
                        if (cell + Steps[Directions[i]] == neighbor)
                            node.OpenNeighbors |= 1 << i;
            }
        }

    // What lies outside doesn't count as blocked, so the rim needs no test.
    for (int row = 0; row < height; ++row)
        for (int column = 0; column < width; ++column)
        {
            // Needs a pass of its own, since it asks neighbours that the first pass reaches later.
            // Blocked tiles keep counts of 0.
            const int index = Index({column, row});
            Node& node = _nodes[static_cast<std::size_t>(index)];
            if (node.IsBlocked)
                continue;
            node.HorizontalBlockCount = At(index - 1).IsBlocked + At(index + 1).IsBlocked;
            node.VerticalBlockCount = At(index - _stride).IsBlocked + At(index + _stride).IsBlocked;
            node.AllNeighborBlockCount =
                node.HorizontalBlockCount + node.VerticalBlockCount +
                At(index - _stride - 1).IsBlocked + At(index - _stride + 1).IsBlocked +
                At(index + _stride - 1).IsBlocked + At(index + _stride + 1).IsBlocked;
        }

    for (CostTable& table : _costs)
        table.IsCurrent = false;
}

// The reference holds only until a new checkpoint is asked for, as the insertion may move the
// tables.
const std::vector<int>& FlowTerrain::Costs(int checkPoint)
{
    auto table = std::find_if(_costs.begin(), _costs.end(), [checkPoint](const CostTable& known) {
        return known.CheckPoint == checkPoint;
    });
    if (table == _costs.end())
        table = _costs.insert(table, {checkPoint});
    if (!table->IsCurrent)
    {
        table->IsCurrent = true;
        // The rim keeps a cost of 1; the loops overwrite just the tiles of the field.
        table->Costs.assign(_nodes.size(), 1);
        for (int row = 0; row < _field.Height(); ++row)
            for (int column = 0; column < _field.Width(); ++column)
                table->Costs[static_cast<std::size_t>(Index({column, row}))] =
                    _field.GetPathfindingTile({column, row})->GetTileCost(_isFlying, checkPoint);
    }
    return table->Costs;
}
