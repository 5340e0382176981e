// Covers all walls with as few boxes as it takes, so that hundreds of things can run against them.
#pragma once

#include "engine/math/Grid.h"
#include "engine/scene/Object.h"

class FieldGrid;

class WallColliders : public Component
{
public:
    void Init(const FieldGrid& field); // covers all walls

    // After tiles have become walls, or are none any more. Only the boxes that touch them are made
    // anew.
    void Update(const std::vector<Cell>& changed);

    // The largest rectangle of set cells; of those alike, the lowest. Both ends belong to it.
    struct CellRect
    {
        Cell Min, Max{-1, -1};
        bool IsEmpty() const { return Max.Column < Min.Column; }
    };
    static CellRect FindLargest(const Grid<char>& cells)
    {
        return FindLargest(cells, {{}, {cells.Width() - 1, cells.Height() - 1}});
    }
    static CellRect FindLargest(const Grid<char>& cells, CellRect among);

private:
    void Cover(Grid<char>& walls);
    void Cover(Grid<char>& walls, CellRect part);

    const FieldGrid* _field = nullptr;
};
