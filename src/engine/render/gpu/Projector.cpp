#include "engine/render/gpu/Projector.h"

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/render/gpu/Painter.h"
#include "engine/render/gpu/Texture.h"
#include "engine/scene/Time.h"
#include "engine/scene/World.h"

Projector::Projector(World& world) : _world(world)
{
    world.Drawing.Add(this, [this] { Draw(); });
    world.SceneEnding.Add(this, [this] { _sceneBegan = Time::Real.Now; });
}

void Projector::Draw()
{
    Painter::Fill(nullptr, {0, 0, 0, 1});
    const auto& renderers = Renderer::InOrder(_world);
    for (const Camera* camera : Camera::InOrder(_world))
        camera->Draw(renderers);

    // Built-in graphics share the computer's memory: what a new scene does without goes soon, and
    // creatures that stay away go later.
    constexpr double Settling = 1, Patience = 30; // seconds
    const double now = Time::Real.Now, begun = _sceneBegan + Settling < now ? _sceneBegan : 0;
    Texture::ForgetUnseen(std::max(begun, now - Patience));
    Texture::HandOverExpected();
}
