// What is to be drawn, in order: renderers put their pictures here, the Painter draws them.
#pragma once

#include "engine/math/Affine.h"
#include "engine/render/Look.h"

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class MeshBuffer;

// A corner of a triangle.
struct Vertex
{
    Vec2 Place; // in the world, or in the mesh's own space
    Vec2 Uv;    // in the texture, 0 ... 1 from the lower left corner
    Color Tint;
    Rect Frame = {{0, 0}, {1, 1}}; // the part of the texture that the whole picture takes
    std::int32_t Row = 0;          // set by the canvas
};

// Neighbours that look alike are drawn at one go: same shader, same textures, same clipping.
class Canvas
{
public:
    using Corners = std::array<Vec2, 4>; // lower left, lower right, upper right, upper left
    static constexpr Rect WholeTexture = {{0, 0}, {1, 1}};

    Canvas();
    void Clear();

    // What all that follows looks like. Look and texture must last until the canvas is drawn.
    void Use(const Look& look, const Texture& picture);
    void SetClip(const Rect* area); // in the world; none: everything shows

    // A picture, or a part of it, as an upright rectangle that `matrix` moves.
    void AddQuad(const Affine& matrix, const Rect& place, const Rect& uv, Color tint = {})
    {
        AddQuad(matrix, place, uv, uv, tint);
    }
    void AddQuad(const Affine& matrix, Rect place, Rect uv, const Rect& frame, Color tint);
    // The same with four corners anywhere in the world; then with colours that run into each other.
    void AddQuad(const Corners& corners, const Rect& uv, const Rect& frame, Color tint);
    void AddQuad(const Corners& corners, const Corners& uvs, const std::array<Color, 4>& tints,
                 const Rect& frame = WholeTexture);
    void AddTriangles(std::span<const Vertex> vertices, std::span<const std::uint32_t> triangles,
                      const Affine& matrix = {}, Color tint = {});

    // Triangles that the graphics card holds already, or some of them: three indices each. The
    // buffer must last until the canvas is drawn.
    void AddMesh(const MeshBuffer& mesh, std::uint32_t firstIndex, std::uint32_t indexCount,
                 const Affine& matrix = {}, Color tint = {});

    // From the world to the pixels of the picture that will be drawn, for whoever must be sharp.
    const Affine& ToPixels() const { return _toPixels; }
    void SetToPixels(const Affine& toPixels) { _toPixels = toPixels; }

    // ------------------------------------------------------------------------- for the Painter

    static constexpr std::size_t MostTextures = 2; // beside the picture
    struct Batch
    {
        const Shader* Used = nullptr;
        std::array<const Texture*, 1 + MostTextures> Textures{};
        int Clip = -1; // which of Clips
        std::uint32_t FirstIndex = 0, IndexCount = 0;
        const MeshBuffer* Mesh = nullptr; // whose indices they are; the rest is for it alone
        Affine Matrix = {};
        Color Tint = {};
        std::int32_t Row = 0;
    };
    const std::vector<Batch>& Batches() const { return _batches; }
    const std::vector<Vertex>& Vertices() const { return _vertices; }
    const std::vector<std::uint32_t>& Indices() const { return _indices; }
    const std::vector<Color>& Values() const { return _values; } // rows of the shaders' inputs
    const std::vector<Rect>& Clips() const { return _clips; }

private:
    std::uint32_t Begin(std::size_t vertices, std::size_t indices); // returns the first vertex
    void AddQuadIndices(std::uint32_t first);

    std::vector<Batch> _batches;
    std::vector<Vertex> _vertices;
    std::vector<std::uint32_t> _indices;
    std::vector<Color> _values;
    std::vector<Rect> _clips;

    Affine _toPixels;
    Batch _next; // what was asked for last
    bool _isSplit = true;
    const Material* _lastMaterial = nullptr; // whose plain values stand in _lastRow
    std::int32_t _lastRow = 0;
};
