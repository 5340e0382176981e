/*
 * Keeps the vertices in memory as well, notes which ranges were written, and sends those when
 * Prepare is called. Write and SetTriangles don't touch OpenGL, so they need no window; Prepare
 * needs a current context.
 */
#include "engine/render/gpu/MeshBuffer.h"

#include "engine/render/Window.h"
#include "engine/render/gpu/VertexArray.h"

#include <utility>

MeshBuffer::~MeshBuffer()
{
    // Without a window no context is current, and OpenGL can't be called then.
    if (!_array || !Window::Instance())
        return;
    glDeleteVertexArrays(1, &_array);
    glDeleteBuffers(1, &_vertexBuffer);
    glDeleteBuffers(1, &_indexBuffer);
}

void MeshBuffer::Write(std::size_t first, std::span<const Vertex> vertices)
{
    const std::size_t end = first + vertices.size();
    if (end > _vertices.size())
        _vertices.resize(end);
    std::copy(vertices.begin(), vertices.end(), _vertices.begin() + static_cast<long>(first));

    // What is written one after the other goes as one. Beyond some number of pieces, one large
    // piece is cheaper.
    constexpr std::size_t MostPieces = 64;
    // Only the latest range is looked at: after 10 to 14, a write of 14 to 18 makes it 10 to 18,
    // but one of 30 to 34 starts a new range.
    if (!_changed.empty() && first <= _changed.back().End && end >= _changed.back().Begin)
        _changed.back() = {std::min(first, _changed.back().Begin),
                           std::max(end, _changed.back().End)};
    else
        _changed.push_back({first, end});
    if (_changed.size() > MostPieces)
    {
        // The joined range also covers unchanged vertices in between, which are simply sent again
        // from the copy in memory.
        Range all = _changed.front();
        for (const Range& range : _changed)
            all = {std::min(all.Begin, range.Begin), std::max(all.End, range.End)};
        _changed = {all};
    }
}

void MeshBuffer::SetTriangles(std::vector<std::uint32_t> triangles)
{
    _indices = std::move(triangles);
    _areTrianglesNew = true;
}

unsigned MeshBuffer::Prepare() const
{
    if (!_array)
        MakeVertexArray(_array, _vertexBuffer, _indexBuffer);
    // The index buffer's binding belongs to the vertex array, so this selects it for the triangles
    // below. The vertex buffer has to be bound by itself.
    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
    if (_vertices.size() > _sentVertices)
    {
        // Room is made for the vector's whole capacity, so with 100 vertices and a capacity of 128
        // the next 28 need no new buffer. Making one loses its contents, so all vertices count as
        // changed.
        _sentVertices = _vertices.capacity();
        glBufferData(GL_ARRAY_BUFFER, static_cast<long>(_sentVertices * sizeof(Vertex)), nullptr,
                     GL_DYNAMIC_DRAW);
        _changed = {{0, _vertices.size()}};
    }
    for (const Range& range : _changed)
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<long>(range.Begin * sizeof(Vertex)),
                        static_cast<long>((range.End - range.Begin) * sizeof(Vertex)),
                        &_vertices[range.Begin]);
    _changed.clear();
    if (std::exchange(_areTrianglesNew, false))
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<long>(_indices.size() * 4),
                     _indices.data(), GL_DYNAMIC_DRAW);
    return _array;
}
