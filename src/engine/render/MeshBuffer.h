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
    std::size_t TriangleCount() const { return _indices.size() / 3; }

    // For the Painter: sends what has changed, and answers the vertex array.
    unsigned Prepare() const;
    int IndexCount() const { return static_cast<int>(_indices.size()); }

private:
    std::vector<Vertex> _vertices;
    std::vector<std::uint32_t> _indices;
    mutable std::size_t _firstChanged = 0, _endOfChanged = 0; // of the vertices
    mutable std::size_t _sentVertices = 0;                    // how many the card has room for
    mutable bool _areTrianglesNew = true;
    mutable unsigned _array = 0, _vertexBuffer = 0, _indexBuffer = 0;
};
