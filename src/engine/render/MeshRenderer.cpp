#include "engine/render/MeshRenderer.h"

#include "engine/render/gpu/Pictures.h"
#include "engine/scene/Template.h"

COMPONENT(MeshRenderer, Renderer, _texture);

Rect Mesh::Bounds() const
{
    if (Vertices.empty())
        return {};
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
    Use(canvas, _texture ? *_texture : Texture::White());
    canvas.AddTriangles(_mesh->Vertices, _mesh->Triangles, GetTransform().Matrix(), GetColor());
}
