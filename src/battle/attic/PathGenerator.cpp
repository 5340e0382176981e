/*
 * Searches a way over the field's tiles in eight directions and returns its cells from start to
 * end, or nothing. FindPath keeps each step it considers as a node with its parent's index, goes
 * on from the node of least estimate, and follows the parents back once the end is reached.
 */
#include "battle/attic/PathGenerator.h"

#include <algorithm>
#include <queue>
#include <utility>

namespace
{
constexpr int StraightCost = 10, DiagonalCost = 14;
constexpr Cell Steps[8] = {{-1, 1}, {0, 1}, {1, 1}, {1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}};
} // namespace

std::vector<Cell> PathGenerator::FindPath(Cell start, Cell end) const
{
    struct Node
    {
        Cell At;
        int Parent, Estimate; // the step that led here, and the rest of the way
    };
    std::vector<Node> nodes{{start, -1, 0}};
    // The queue yields its greatest first, so the lowest estimate comes out on top, and of equals
    // the older node.
    const auto isWorse = [&nodes](int one, int other) {
        const int a = nodes[static_cast<std::size_t>(one)].Estimate,
                  b = nodes[static_cast<std::size_t>(other)].Estimate;
        return a != b ? a > b : one > other;
    };
    std::priority_queue<int, std::vector<int>, decltype(isWorse)> open(isWorse);
    Grid<char> isClosed(_field.Width(), _field.Height());
    const auto isPassable = [&](Cell cell) {
        return isClosed.Contains(cell) && _field.GetPathfindingTile(cell)->IsUnitPassable(false);
    };
    if (!isPassable(start))
        return {};

    for (open.push(0); !open.empty();)
    {
        const int current = open.top();
        const Cell cell = nodes[static_cast<std::size_t>(current)].At;
        open.pop();
        // A cell may be queued from several neighbours; only its first turn counts.
        if (std::exchange(isClosed[cell], true))
            continue;
        for (Cell step : Steps)
        {
            const Cell next = cell + step;
            if (!isPassable(next) || isClosed[next])
                continue;
            const Cell rest = end - next;
            // The way so far isn't counted: a diagonal step that leaves 2 columns and 1 row gives
            // 14 + 30 = 44.
            nodes.push_back({next, current,
                             (step.Column && step.Row ? DiagonalCost : StraightCost) +
                                 StraightCost * (std::abs(rest.Column) + std::abs(rest.Row))});
            if (next != end)
            {
                open.push(static_cast<int>(nodes.size()) - 1);
                continue;
            }
            std::vector<Cell> path;
            for (int node = static_cast<int>(nodes.size()) - 1; node >= 0;
                 node = nodes[static_cast<std::size_t>(node)].Parent)
                path.push_back(nodes[static_cast<std::size_t>(node)].At);
            std::reverse(path.begin(), path.end());
            return path;
        }
    }
    return {};
}
