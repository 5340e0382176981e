/*
 * Keeps many pictures in one vertex buffer and draws them from back to front in few calls. Add,
 * Set and Remove change the slots and note what has to be put in order; Write puts a slot's
 * corners into the mesh at once. The next Draw calls Arrange if needed, which sorts the entries,
 * rebuilds the triangles and groups them into runs by page. A change of matrix or tint alone needs
 * no arranging, as the vertices keep their place.
 */
#include "engine/sprites/StaticBatch.h"

#include "engine/scene/Template.h"

#include <algorithm>
#include <array>

COMPONENT(StaticBatch);

StaticBatch::Entry StaticBatch::Add(const Piece& piece)
{
    Entry entry = static_cast<Entry>(_pieces.size());
    if (_free.empty())
        _pieces.emplace_back();
    else
    {
        entry = _free.back();
        _free.pop_back();
    }
    // Numbers start at 1, since 0 marks a removed slot. A reused slot gets a new number and so
    // counts as the latest.
    _pieces[entry] = {piece, ++_lastNumber};
    _added.push_back(entry);
    ++_count;
    _isArranged = false;
    Write(entry);
    return entry;
}

void StaticBatch::Set(Entry entry, const Piece& piece)
{
    const Piece former = std::exchange(_pieces[entry].Shown, piece);
    // The order made earlier no longer holds, so merging would go wrong and Arrange must sort it
    // all.
    if (former.Depth != piece.Depth)
        _isArranged = _isSorted = false;
    if (former.Sprite != piece.Sprite)
        _isArranged = false; // it may stand on another page
    Write(entry);
}

void StaticBatch::Remove(Entry entry)
{
    // A second Remove does nothing, but only until the slot is given to a new piece; drop the
    // entry after removing it.
    if (std::exchange(_pieces[entry].Number, 0) == 0)
        return;
    // The slot is not free yet: the order may still name it, and reusing it now would list it
    // twice.
    _leaving.push_back(entry);
    --_count;
    _isArranged = false;
}

void StaticBatch::RemoveAll()
{
    // Every entry handed out before is void after this, and new ones start at 0 again.
    for (std::vector<Entry>* all : {&_order, &_added, &_leaving, &_free})
        all->clear();
    _pieces.clear();
    _count = 0;
    _bounds = {};
    _isArranged = false;
}

void StaticBatch::Write(Entry entry)
{
    const Piece& piece = _pieces[entry].Shown;
    // A piece without a picture gets blank corners and, in Arrange, no triangles.
    std::array<Vertex, 4> corners{};
    if (piece.Sprite.IsNonEmpty())
    {
        const SpriteFrame& frame = piece.Sprite.Frame();
        const Rect &place = frame.Place, &uv = frame.Uv;
        corners = {Vertex{place.Min, uv.Min, piece.Tint, uv},
                   Vertex{{place.Max.X, place.Min.Y}, {uv.Max.X, uv.Min.Y}, piece.Tint, uv},
                   Vertex{place.Max, uv.Max, piece.Tint, uv},
                   Vertex{{place.Min.X, place.Max.Y}, {uv.Min.X, uv.Max.Y}, piece.Tint, uv}};
        for (Vertex& corner : corners)
            corner.Place = piece.Matrix.Apply(corner.Place);
        const Rect bounds = piece.Matrix.BoundsOf(place);
        _bounds = _bounds.IsEmpty() ? bounds : _bounds.Joined(bounds);
    }
    _mesh.Write(std::size_t{entry} * 4, corners);
}

// Vertices stay where they are: only their order is told anew.
void StaticBatch::Arrange()
{
    // Equal depths fall back on the number, so no two entries tie and the result of the unstable
    // sort is fixed.
    const auto liesBehind = [this](Entry one, Entry other) {
        const Slot &first = _pieces[one], &second = _pieces[other];
        return first.Shown.Depth != second.Shown.Depth ? first.Shown.Depth > second.Shown.Depth
                                                       : first.Number < second.Number;
    };
    const auto hasLeft = [this](Entry entry) { return _pieces[entry].Number == 0; };
    if (!_leaving.empty())
    {
        std::erase_if(_order, hasLeft);
        // A piece may be added and removed between two frames, so it has to leave this list as
        // well.
        std::erase_if(_added, hasLeft);
        _free.insert(_free.end(), _leaving.begin(), _leaving.end());
        _leaving.clear();
    }
    std::sort(_added.begin(), _added.end(), liesBehind);
    const auto middle = static_cast<std::ptrdiff_t>(_order.size());
    _order.insert(_order.end(), _added.begin(), _added.end());
    _added.clear();
    // Both halves are in order here, so a merge is enough for a few additions to a large batch.
    if (_isSorted)
        std::inplace_merge(_order.begin(), _order.begin() + middle, _order.end(), liesBehind);
    else
        std::sort(_order.begin(), _order.end(), liesBehind);

    _runs.clear();
    std::vector<std::uint32_t> triangles;
    triangles.reserve(_order.size() * 6);
    for (const Entry entry : _order)
    {
        const SerializedSprite& sprite = _pieces[entry].Shown.Sprite;
        if (!sprite.IsNonEmpty())
            continue;
        const Texture* page = sprite.Frame().Page.get();
        // Depth comes before page: pages A, A, B, A make three runs, not two.
        if (_runs.empty() || _runs.back().Page != page)
            _runs.push_back({page, static_cast<std::uint32_t>(triangles.size()), 0});
        _runs.back().IndexCount += 6;
        // Entry 3 owns vertices 12 to 15 and gives the triangles 12, 13, 14 and 12, 14, 15.
        const std::uint32_t first = entry * 4;
        triangles.insert(triangles.end(),
                         {first, first + 1, first + 2, first, first + 2, first + 3});
    }
    _mesh.SetTriangles(std::move(triangles));
    _isArranged = _isSorted = true;
}

void StaticBatch::Draw(Canvas& canvas)
{
    if (!_isArranged)
        Arrange();
    for (const Run& run : _runs)
    {
        Use(canvas, *run.Page);
        canvas.AddMesh(_mesh, run.FirstIndex, run.IndexCount, GetTransform().Matrix(), GetColor());
    }
}
