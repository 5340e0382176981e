// Thousands of pictures that seldom change: floors, walls, decals. The graphics card keeps them;
// what is added, changed or removed shows in the next frame and costs little.
#pragma once

#include "engine/render/Renderer.h"
#include "engine/render/gpu/MeshBuffer.h"
#include "engine/sprites/SerializedSprite.h"

class StaticBatch : public Renderer
{
public:
    using Entry = std::uint32_t;
    struct Piece
    {
        SerializedSprite Sprite;
        Affine Matrix; // in the batch's own space
        Color Tint = {};
        float Depth = 0; // smaller is nearer; of those alike, what was added later
    };

    Entry Add(const Piece& piece);
    void Set(Entry entry, const Piece& piece);
    void Remove(Entry entry);
    void RemoveAll();
    const Piece& Get(Entry entry) const { return _pieces[entry].Shown; }
    std::size_t Count() const { return _count; }

    const MeshBuffer& GetMeshBuffer() const { return _mesh; }
    Rect LocalBounds() const override { return _bounds; } // never shrinks until all are removed
    void Draw(Canvas& canvas) override;

private:
    struct Slot
    {
        Piece Shown;
        std::uint64_t Number = 0; // counts what is added; 0: removed
    };
    // Neighbours in the order whose pictures stand on one page.
    struct Run
    {
        const Texture* Page;
        std::uint32_t FirstIndex, IndexCount;
    };

    void Write(Entry entry);
    void Arrange();

    std::vector<Slot> _pieces;
    std::vector<Entry> _order;           // from back to front
    std::vector<Entry> _added, _leaving; // since they were arranged
    std::vector<Entry> _free;
    std::size_t _count = 0;
    std::uint64_t _lastNumber = 0;
    bool _isArranged = true, _isSorted = true;
    Rect _bounds;
    MeshBuffer _mesh;
    std::vector<Run> _runs;
};
