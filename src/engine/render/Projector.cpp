/*
 * At each Drawing of its world, fills with opaque black, then lets the cameras draw in their
 * order, all from one sorted list.
 */
#include "engine/render/Projector.h"

#include "engine/render/Camera.h"
#include "engine/render/Painter.h"
#include "engine/render/Renderer.h"
#include "engine/scene/World.h"

Projector::Projector(World& world) : _world(world)
{
    world.Drawing.Add(this, [this] { Draw(); });
}

void Projector::Draw()
{
    Painter::Fill(nullptr, {0, 0, 0, 1});
    const auto& renderers = Renderer::InOrder(_world);
    for (const Camera* camera : Camera::InOrder(_world))
        camera->Draw(renderers);
}
