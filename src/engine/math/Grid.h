// A table of cells. Row 0 is the bottom row, column 0 the left one.
#pragma once

#include "engine/math/Vector.h"

#include <cassert>
#include <vector>

template <class T> class Grid
{
public:
    Grid() = default;
    Grid(int width, int height, const T& value = {})
        : _width(width), _height(height), _cells(static_cast<std::size_t>(width) * height, value)
    {}

    int Width() const { return _width; }
    int Height() const { return _height; }
    bool Contains(Cell cell) const
    {
        return static_cast<unsigned>(cell.Column) < static_cast<unsigned>(_width) &&
               static_cast<unsigned>(cell.Row) < static_cast<unsigned>(_height);
    }

    decltype(auto) operator[](Cell cell) { return _cells[IndexOf(cell)]; }
    decltype(auto) operator[](Cell cell) const { return _cells[IndexOf(cell)]; }

    // The cells one after the other, row by row from the bottom.
    std::vector<T>& Cells() { return _cells; }
    const std::vector<T>& Cells() const { return _cells; }
    std::size_t IndexOf(Cell cell) const
    {
        assert(Contains(cell));
        return static_cast<std::size_t>(cell.Row) * _width + cell.Column;
    }
    Cell CellAt(std::size_t index) const
    {
        return {static_cast<int>(index) % _width, static_cast<int>(index) / _width};
    }

private:
    int _width = 0, _height = 0;
    std::vector<T> _cells;
};
