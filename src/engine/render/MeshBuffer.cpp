/*
 * Holds a mesh in memory and brings it to the graphics card when Prepare is called. Write and
 * SetTriangles touch the copy in memory and note what changed, so they need no OpenGL; Prepare
 * sends what was noted and leaves the vertex array bound.
 */
#include "engine/render/MeshBuffer.h"

#include "engine/render/VertexArray.h"
#include "engine/render/Window.h"

#include <utility>

MeshBuffer::~MeshBuffer()
{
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
    // Equal ends mean that nothing is waiting. Otherwise the range grows to cover both changes: 10
    // to 14 and then 2 to 4 gives 2 to 14, with what lies between sent again.
    const bool isFirstChange = _firstChanged == _endOfChanged;
    _firstChanged = isFirstChange ? first : std::min(_firstChanged, first);
    _endOfChanged = isFirstChange ? end : std::max(_endOfChanged, end);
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
    glBindVertexArray(_array);
    glBindBuffer(GL_ARRAY_BUFFER, _vertexBuffer);
    // Room is made for the whole capacity, so the mesh can grow up to it without a new buffer. The
    // new buffer starts without contents, so every vertex must be sent again.
    if (_vertices.size() > _sentVertices)
    {
        _sentVertices = _vertices.capacity();
        glBufferData(GL_ARRAY_BUFFER, static_cast<long>(_sentVertices * sizeof(Vertex)), nullptr,
                     GL_DYNAMIC_DRAW);
        _firstChanged = 0;
        _endOfChanged = _vertices.size();
    }
    if (_firstChanged != _endOfChanged)
        glBufferSubData(GL_ARRAY_BUFFER, static_cast<long>(_firstChanged * sizeof(Vertex)),
                        static_cast<long>((_endOfChanged - _firstChanged) * sizeof(Vertex)),
                        &_vertices[_firstChanged]);
    _firstChanged = _endOfChanged = 0;
    // The index buffer is bound through the vertex array, so this must come after
    // glBindVertexArray.
    if (std::exchange(_areTrianglesNew, false))
        glBufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<long>(_indices.size() * 4),
                     _indices.data(), GL_DYNAMIC_DRAW);
    return _array;
}
