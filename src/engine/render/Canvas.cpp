/*
 * Gathers quads, triangles and meshes into batches. Use and SetClip just note in _next how the
 * shapes that follow look; the next shape opens a batch from it if the shader, a texture or the
 * clip has changed. Quads and triangles share one list of vertices and one of indices, while each
 * mesh gets a batch of its own.
 */
#include "engine/render/Canvas.h"

#include <cassert>
#include <utility>

Canvas::Canvas() { Clear(); }

void Canvas::Clear()
{
    _batches.clear();
    _vertices.clear();
    _indices.clear();
    _values.clear();
    _clips.clear();
    _next = {&Shader::Plain(), {&Texture::White()}};
    // No batch is left to add to, so the next shape has to open one.
    _isSplit = true;
    _lastMaterial = nullptr;
}

void Canvas::Use(const Look& look, const Texture& picture)
{
    const Material& material = look.GetMaterial();
    if (material.Values().empty())
        _next.Row = 0;
    else if (!look.HasOwnValues() && &material == _lastMaterial)
        _next.Row = _lastRow;
    else
    {
        _next.Row = static_cast<std::int32_t>(_values.size());
        look.AppendValues(_values);
        if (!look.HasOwnValues())
        {
            // Plain uses of this material take the same row again, even if a look with its own
            // values came between: with three values each, plain, own, plain gives the rows 0, 3
            // and 0.
            _lastMaterial = &material;
            _lastRow = _next.Row;
        }
    }

    // The row has to be filled by now, since the choice of the shader is given its values.
    const Shader& shader = material.GetShader().For(_values.data() + _next.Row);
    std::array<const Texture*, 1 + MostTextures> textures{&picture};
    assert(shader.Textures().size() <= MostTextures);
    for (std::size_t i = 0; i < shader.Textures().size(); ++i)
    {
        const Texture* texture = look.TextureAt(i);
        textures[i + 1] = texture ? texture : &Texture::White();
    }
    // A new row alone doesn't split the batch, because every vertex carries its row.
    if (&shader != _next.Used || textures != _next.Textures)
    {
        _next.Used = &shader;
        _next.Textures = textures;
        _isSplit = true;
    }
}

void Canvas::SetClip(const Rect* area)
{
    // Compares with the present clip alone, so going back to an earlier area stores that area once
    // more.
    if (area ? _next.Clip >= 0 && _clips[static_cast<std::size_t>(_next.Clip)] == *area
             : _next.Clip < 0)
        return;
    _next.Clip = area ? static_cast<int>(_clips.size()) : -1;
    if (area)
        _clips.push_back(*area);
    _isSplit = true;
}

// Opens a batch if one is due and makes room for the vertices. The caller must add exactly as many
// indices as it announces, since IndexCount grows here already. The vertices may move in memory,
// so pointers to them are to be taken afterwards.
std::uint32_t Canvas::Begin(std::size_t vertices, std::size_t indices)
{
    if (std::exchange(_isSplit, false))
    {
        _batches.push_back(_next);
        _batches.back().FirstIndex = static_cast<std::uint32_t>(_indices.size());
    }
    _batches.back().IndexCount += static_cast<std::uint32_t>(indices);
    const auto first = static_cast<std::uint32_t>(_vertices.size());
    _vertices.resize(_vertices.size() + vertices);
    return first;
}

void Canvas::AddQuadIndices(std::uint32_t first)
{
    _indices.insert(_indices.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

void Canvas::AddQuad(const Affine& matrix, Rect place, Rect uv, const Rect& frame, Color tint)
{
    // Shaders that paint around the picture get room for it, where its own edge is.
    if (const int rim = _next.Used->Rim(); rim && uv == frame && !place.IsEmpty())
    {
        // With a rim of 4, a texture of 100 x 50 and a place of 2 x 1 units for the uv 0 ... 1,
        // the margin is 0.04 x 0.08 in uv, which makes 0.08 units on each side. The frame stays as
        // it was, so it still tells where the picture ends.
        const Vec2 texel = {1.f / static_cast<float>(_next.Textures[0]->Width()),
                            1.f / static_cast<float>(_next.Textures[0]->Height())};
        const Vec2 margin = texel * static_cast<float>(rim);
        const Vec2 size = uv.Size(), perUv = {place.Size().X / size.X, place.Size().Y / size.Y};
        uv = {uv.Min - margin, uv.Max + margin};
        place = {place.Min - margin * perUv, place.Max + margin * perUv};
    }
    // The origin is in x and right but not in y and top, so each corner gets it once.
    const Vec2 x = matrix.X * place.Min.X + matrix.Origin, y = matrix.Y * place.Min.Y;
    const Vec2 right = matrix.X * place.Max.X + matrix.Origin, top = matrix.Y * place.Max.Y;
    AddQuad({x + y, right + y, right + top, x + top}, uv, frame, tint);
}

void Canvas::AddQuad(const Corners& corners, const Rect& uv, const Rect& frame, Color tint)
{
    const std::uint32_t first = Begin(4, 6);
    Vertex* vertex = &_vertices[first];
    vertex[0] = {corners[0], uv.Min, tint, frame, _next.Row};
    vertex[1] = {corners[1], {uv.Max.X, uv.Min.Y}, tint, frame, _next.Row};
    vertex[2] = {corners[2], uv.Max, tint, frame, _next.Row};
    vertex[3] = {corners[3], {uv.Min.X, uv.Max.Y}, tint, frame, _next.Row};
    AddQuadIndices(first);
}

void Canvas::AddQuad(const Corners& corners, const Corners& uvs, const std::array<Color, 4>& tints,
                     const Rect& frame)
{
    const std::uint32_t first = Begin(4, 6);
    for (std::size_t i = 0; i < 4; ++i)
        _vertices[first + i] = {corners[i], uvs[i], tints[i], frame, _next.Row};
    AddQuadIndices(first);
}

void Canvas::AddTriangles(std::span<const Vertex> vertices,
                          std::span<const std::uint32_t> triangles, const Affine& matrix,
                          Color tint)
{
    if (triangles.empty())
        return;
    const std::uint32_t first = Begin(vertices.size(), triangles.size());
    for (std::size_t i = 0; i < vertices.size(); ++i)
    {
        Vertex& vertex = _vertices[first + i] = vertices[i];
        vertex.Place = matrix.Apply(vertex.Place);
        vertex.Tint = vertex.Tint * tint;
        vertex.Row = _next.Row;
    }
    // The corners count from the first of the given vertices: 2 becomes 12 if the canvas held 10
    // vertices before.
    for (const std::uint32_t corner : triangles)
        _indices.push_back(first + corner);
}

void Canvas::AddMesh(const MeshBuffer& mesh, std::uint32_t firstIndex, std::uint32_t indexCount,
                     const Affine& matrix, Color tint)
{
    Batch& batch = _batches.emplace_back(_next);
    batch.Mesh = &mesh;
    batch.FirstIndex = firstIndex;
    batch.IndexCount = indexCount;
    batch.Matrix = matrix;
    batch.Tint = tint;
    // Shapes that follow have their indices in the canvas and not in this mesh, so they can't join
    // its batch.
    _isSplit = true;
}
