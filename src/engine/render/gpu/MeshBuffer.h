// Triangles that the graphics card keeps from frame to frame; only what changes is sent again.
#pragma once

#include "engine/render/Canvas.h"

class MeshBuffer
{
public:
    MeshBuffer() = default;
    MeshBuffer(const MeshBuffer&) = delete;
    ~MeshBuffer();

    // Vertices that are written by their numbers; the list grows as needed.
    void Write(std::size_t first, std::span<const Vertex> vertices);
    void SetTriangles(std::vector<std::uint32_t> triangles);

    // For the Painter: sends what has changed, and answers the vertex array.
    unsigned Prepare() const;

private:
    std::vector<Vertex> _vertices;
    std::vector<std::uint32_t> _indices;
    struct Range
    {
        std::size_t Begin, End;
    };
    mutable std::vector<Range> _changed;   // vertices, each range apart from the one before
    mutable std::size_t _sentVertices = 0; // how many the card has room for
    mutable bool _areTrianglesNew = true;
    mutable unsigned _array = 0, _vertexBuffer = 0, _indexBuffer = 0;
};
