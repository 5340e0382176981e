// The ground as one kind of unit finds it: read once for each change, and shared by all routes.
#pragma once

#include "battle/pathfinding/library/PathfindingField.h"

// Tables here have a rim of one cell, so that a neighbour is always there to be asked.
class FlowTerrain
{
public:
    struct Node
    {
        bool IsBlocked = false;
        std::uint8_t HorizontalBlockCount = 0;  // blocked neighbours left and right,
        std::uint8_t VerticalBlockCount = 0;    // below and above,
        std::uint8_t AllNeighborBlockCount = 0; // and among all eight
        std::uint8_t OpenNeighbors = 0;         // a bit for each of Around that may be entered
    };

    // The orthogonal neighbours: left, right, down, up.
    static constexpr PathfindingLibrary::FlowVector Directions[4] = {4, 0, 6, 2};

    FlowTerrain(const IPathfindingField& field, bool isFlying);
    void Update();

    int Index(Cell cell) const { return (cell.Row + 1) * _stride + cell.Column + 1; }
    int Step(int direction) const // from one index to the neighbour's
    {
        Cell step = PathfindingLibrary::Steps[direction];
        return step.Row * _stride + step.Column;
    }
    int Size() const { return static_cast<int>(_nodes.size()); }
    const Node& At(int index) const { return _nodes[static_cast<std::size_t>(index)]; }
    bool IsBlocked(Cell cell) const { return At(Index(cell)).IsBlocked; }

    // Of leaving each tile on the way to a checkpoint.
    const std::vector<int>& Costs(int checkPoint);

private:
    struct CostTable
    {
        int CheckPoint;
        bool IsCurrent = false;
        std::vector<int> Costs = {};
    };

    const IPathfindingField& _field;
    bool _isFlying;
    int _stride;
    std::vector<Node> _nodes;
    std::vector<CostTable> _costs;
};
