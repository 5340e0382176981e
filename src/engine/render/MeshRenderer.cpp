/*
 * Each Draw reads the shared mesh as it is then.
 */
#include "engine/render/MeshRenderer.h"

#include "engine/scene/Template.h"

COMPONENT(MeshRenderer);

Rect Mesh::Bounds() const
{
    if (Vertices.empty())
        return {};
    // Starting from a real vertex keeps the origin out: (1, 2) and (3, 0) give (1, 0) to (3, 2).
    Rect bounds{Vertices[0].Place, Vertices[0].Place};
    for (const Vertex& vertex : Vertices)
        bounds = bounds.Joined({vertex.Place, vertex.Place});
    return bounds;
}

void Mesh::Clear()
{
    Vertices.clear();
    Triangles.clear();
}

void MeshRenderer::Draw(Canvas& canvas)
{
    if (!_mesh)
        return;
    Use(canvas, Texture::White());
    canvas.AddTriangles(_mesh->Vertices, _mesh->Triangles, GetTransform().Matrix(), GetColor());
}
