// Shows triangles that the game makes as it runs.
#pragma once

#include "engine/render/Renderer.h"

#include <memory>

// Shared by those who show it: change it at any time.
struct Mesh
{
    std::vector<Vertex> Vertices;
    std::vector<std::uint32_t> Triangles; // three vertices each

    Rect Bounds() const;
    void Clear();
};

class MeshRenderer : public Renderer
{
public:
    void SetMesh(std::shared_ptr<Mesh> mesh) { _mesh = std::move(mesh); }

    Rect LocalBounds() const override { return _mesh ? _mesh->Bounds() : Rect{}; }
    void Draw(Canvas& canvas) override;

private:
    std::shared_ptr<Mesh> _mesh;
};
