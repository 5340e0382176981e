/*
 * Lists each shape's handle in the cells that its bounds reach, so that a query tests only what is
 * near. Add, Change and Remove keep those lists up to date through Enter and Leave, which both go
 * by the cell range stored with the shape. The queries let Visit gather candidates, test them
 * exactly, and settle ties by the order given to Add, so that the way the cells were filled
 * doesn't show.
 */
#include "engine/physics/ShapeGrid.h"

#include <tuple>

ShapeGrid::Handle ShapeGrid::Add(const Shape& shape, int layer, std::uint64_t order)
{
    // Handles are indices into _shapes, which never shrinks, so they hold while other shapes come
    // and go.
    auto handle = static_cast<Handle>(_shapes.size());
    if (_free.empty())
        _shapes.emplace_back();
    else
    {
        handle = _free.back();
        _free.pop_back();
    }
    _shapes[handle] = {shape, layer, CellsOf(shape.Bounds()), order};
    Enter(handle);
    return handle;
}

void ShapeGrid::Change(Handle handle, const Shape& shape, int layer)
{
    Kept& kept = _shapes[handle];
    kept.Room = shape;
    const Cells cells = CellsOf(shape.Bounds());
    // Cells know only handle and layer, so within the same cells the new Room is enough: an edge
    // that goes from 0.10 to 0.40 stays in cell 0, which ends at 0.48.
    if (cells == kept.In && layer == kept.Layer)
        return;
    // Leave reads the old range from kept.In, so it must run before that is overwritten.
    Leave(handle);
    kept.In = cells;
    kept.Layer = layer;
    Enter(handle);
}

void ShapeGrid::Remove(Handle handle)
{
    Leave(handle);
    _free.push_back(handle);
}

void ShapeGrid::Enter(Handle handle)
{
    const auto& [left, bottom, right, top] = _shapes[handle].In;
    // CountOf stops at 64, else a very wide shape would enter the same cell twice. Column -1 wraps
    // to 63.
    for (int row = 0; row < CountOf(bottom, top); ++row)
        for (int column = 0; column < CountOf(left, right); ++column)
        {
            Cell& cell = _cells[IndexOf(left + column, bottom + row)];
            cell.All.push_back({handle, MaskOf(_shapes[handle].Layer)});
            cell.Layers |= cell.All.back().Layer;
        }
}

void ShapeGrid::Leave(Handle handle)
{
    const auto& [left, bottom, right, top] = _shapes[handle].In;
    for (int row = 0; row < CountOf(bottom, top); ++row)
        for (int column = 0; column < CountOf(left, right); ++column)
        {
            auto& [all, layers] = _cells[IndexOf(left + column, bottom + row)];
            auto entry = std::find_if(all.begin(), all.end(),
                                      [&](const Entry& entry) { return entry.Which == handle; });
            *entry = all.back();
            all.pop_back();
            // Another entry may share the layer that left, so the mask is built anew from those
            // that remain.
            layers = 0;
            for (const Entry& left : all)
                layers |= left.Layer;
        }
}

void ShapeGrid::FindIn(const Shape& area, LayerMask layers, std::vector<Found>& found) const
{
    found.clear();
    Visit(area.Bounds(), {}, layers, [&](Handle which) {
        const Shape& room = _shapes[which].Room;
        if (!room.Touches(area))
            return;
        const Vec2 point = room.ClosestPoint(area.Centre);
        found.push_back({_shapes[which].Order, which, Distance(point, area.Centre), point,
                         room.NormalAt(area.Centre)});
    });
    std::sort(found.begin(), found.end(),
              [](const Found& one, const Found& other) { return one.Order < other.Order; });
}

void ShapeGrid::FindAlong(const Shape& moved, Vec2 way, LayerMask layers,
                          std::vector<Found>& found) const
{
    found.clear();
    const float length = way.Length();
    Visit(moved.Bounds(), way, layers, [&](Handle which) {
        const Shape& room = _shapes[which].Room;
        if (const auto entry = room.GrownBy(moved).FirstTouch(moved.Centre, way))
            found.push_back({_shapes[which].Order, which, entry->Share * length,
                             room.ClosestPoint(moved.Centre + way * entry->Share), entry->Normal});
    });
    std::sort(found.begin(), found.end(), [](const Found& one, const Found& other) {
        return std::tie(one.Distance, one.Order) < std::tie(other.Distance, other.Order);
    });
}

std::optional<ShapeGrid::Found> ShapeGrid::FindFirstAlong(const Shape& moved, Vec2 way,
                                                          LayerMask layers) const
{
    std::optional<Found> first;
    // Visit holds a reference to this, so each nearer hit shortens the search. A hit at share 0.3
    // of a way 10 long gives the distance 3, and rows entered later can be skipped.
    float until = 1;
    const float length = way.Length();
    Visit(
        moved.Bounds(), way, layers,
        [&](Handle which) {
            const Kept& kept = _shapes[which];
            const auto entry = kept.Room.GrownBy(moved).FirstTouch(moved.Centre, way);
            if (!entry ||
                (first && std::pair(entry->Share, kept.Order) > std::pair(until, first->Order)))
                return;
            until = entry->Share;
            first = {kept.Order, which, until * length, {}, entry->Normal};
        },
        until);
    // Only the winner's point is needed, so it waits until the search is over.
    if (first)
        first->Point = _shapes[first->Which].Room.ClosestPoint(moved.Centre + way * until);
    return first;
}
