// Where shapes are: a uniform grid of cells, each with the shapes that reach into it. Knows neither
// objects nor time; answers in a fixed order, whatever happened before.
#pragma once

#include "engine/physics/Layers.h"
#include "engine/physics/Shape.h"

#include <utility>
#include <vector>

class ShapeGrid
{
public:
    using Handle = std::uint32_t; // of a shape, until it is removed

    ShapeGrid() : _cells(CellsAcross * CellsAcross) {}

    Handle Add(const Shape& shape, int layer, std::uint64_t order);
    void Change(Handle handle, const Shape& shape, int layer);
    void Remove(Handle handle);

    const Shape& ShapeOf(Handle handle) const { return _shapes[handle].Room; }
    int LayerOf(Handle handle) const { return _shapes[handle].Layer; }

    struct Found
    {
        std::uint64_t Order;
        Handle Which;
        float Distance;     // from the middle of the area, or along the way
        Vec2 Point, Normal; // on its surface, and outwards
    };
    // Each of these replaces what the list held. An area answers in the order given to Add, a way
    // by distance.
    void FindIn(const Shape& area, LayerMask layers, std::vector<Found>& found) const;
    void FindAlong(const Shape& moved, Vec2 way, LayerMask layers, std::vector<Found>& found) const;
    std::optional<Found> FindFirstAlong(const Shape& moved, Vec2 way, LayerMask layers) const;

    // Calls `visit` once for each shape that may lie in the area or on its way, in any order.
    // Nothing may be added or asked meanwhile. Ends early behind this share of the way.
    template <class F>
    void Visit(const Rect& area, Vec2 way, LayerMask layers, F&& visit,
               const float& until = WholeWay) const;

private:
    static constexpr float CellSize = 0.48f; // units
    static constexpr int CellsAcross = 64;   // then the grid repeats itself, so it has no border
    static constexpr float Rounding = 1e-4f; // units, at most
    static constexpr float WholeWay = 1;

    struct Cells // first and last, both included
    {
        int Left, Bottom, Right, Top;
        bool operator==(const Cells&) const = default;
    };
    struct Kept
    {
        Shape Room;
        int Layer;
        Cells In;
        std::uint64_t Order;
        mutable std::uint32_t LastVisit = 0;
    };
    struct Entry
    {
        Handle Which;
        LayerMask Layer;
    };
    struct Cell
    {
        std::vector<Entry> All;
        LayerMask Layers = 0; // of all
    };

    static int CellAt(float coordinate)
    {
        const float cells = std::max(-1e6f, std::min(1e6f, coordinate * (1 / CellSize)));
        const int whole = static_cast<int>(cells);
        return whole - (cells < static_cast<float>(whole));
    }
    static Cells CellsOf(const Rect& area)
    {
        return {CellAt(area.Min.X), CellAt(area.Min.Y), CellAt(area.Max.X), CellAt(area.Max.Y)};
    }
    // As many cells as there are, at most.
    static int CountOf(int first, int last) { return std::min(last - first + 1, CellsAcross); }
    static std::size_t IndexOf(int column, int row)
    {
        return static_cast<std::size_t>((row & (CellsAcross - 1)) * CellsAcross +
                                        (column & (CellsAcross - 1)));
    }
    void Enter(Handle handle);
    void Leave(Handle handle);

    std::vector<Kept> _shapes;
    std::vector<Handle> _free;
    std::vector<Cell> _cells;
    mutable std::uint32_t _visits = 0;
};

template <class F>
void ShapeGrid::Visit(const Rect& area, Vec2 way, LayerMask layers, F&& visit,
                      const float& until) const
{
    ++_visits;
    const Rect all = area.Joined(area.Moved(way));
    const Cells cells = CellsOf(all);
    const int rows = CountOf(cells.Bottom, cells.Top);
    for (int i = 0; i < rows; ++i)
    {
        // The part of the way that leads through this row.
        const int row = way.Y < 0 ? cells.Top - i : cells.Bottom + i;
        int left = cells.Left, right = cells.Right;
        if (rows > 1 && rows < CellsAcross && way.Y != 0)
        {
            const float bottom = static_cast<float>(row) * CellSize, top = bottom + CellSize;
            float enters = (bottom - area.Max.Y) / way.Y, leaves = (top - area.Min.Y) / way.Y;
            if (way.Y < 0)
                std::swap(enters, leaves);
            if (enters > until)
                return;
            const float from = std::max(enters, 0.f) * way.X, to = std::min(leaves, until) * way.X;
            left = std::max(left, CellAt(area.Min.X + std::min(from, to) - Rounding));
            right = std::min(right, CellAt(area.Max.X + std::max(from, to) + Rounding));
        }

        for (int count = CountOf(left, right), column = left; count > 0; --count, ++column)
        {
            const Cell& cell = _cells[IndexOf(column, row)];
            if (!(cell.Layers & layers))
                continue;
            for (const Entry& entry : cell.All)
                if (entry.Layer & layers &&
                    std::exchange(_shapes[entry.Which].LastVisit, _visits) != _visits)
                    visit(entry.Which);
        }
    }
}
