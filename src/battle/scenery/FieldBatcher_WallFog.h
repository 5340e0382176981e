// Lets the rock sink into the dark, the deeper the farther it lies from open ground.
#pragma once

#include "engine/math/Grid.h"
#include "engine/render/Renderer.h"
#include "engine/render/gpu/MeshBuffer.h"

class FieldGrid;

class FieldBatcher_WallFog : public Renderer
{
public:
    // The margin is rock around the field, all of which sinks into the dark.
    void Init(const FieldGrid& field, Cell margin, Color dark);
    void Update(Cell cell);                                // after it was opened or closed
    void Follow(const FieldGrid& grid) { _field = &grid; } // as the batcher of the ground does

    // At the lower left corner of a cell: 0 beside open ground.
    float DarknessAt(Cell corner) const;

    Rect LocalBounds() const override { return _area; }
    void Draw(Canvas& canvas) override;

private:
    void Write(Cell corner);

    const FieldGrid* _field = nullptr;
    Cell _margin;
    Color _dark;
    int _columns = 0, _rows = 0; // of corners
    Rect _area;
    MeshBuffer _mesh;
    std::uint32_t _indexCount = 0;
};
