#include "scenes/gallery/GalleryShowcase.h"

#include "engine/program/Program.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"

COMPONENT(GalleryShowcase);

void GalleryShowcase::Start()
{
    constexpr Vec2 Room = {5.6f, 3.2f}; // units
    constexpr float LargestScale = 4;

    const std::string& name = Program::Instance()->GetOptions().Template;
    const auto* shown = name.empty() ? nullptr : Spawn<Component>(name, GetObject());
    if (!shown)
        return;
    const Rect bounds = BoundsBelow(shown->GetObject(), GetObject());
    const Vec2 size = bounds.Size();
    const float scale = std::min(
        {LargestScale, Room.X / std::max(size.X, 0.01f), Room.Y / std::max(size.Y, 0.01f)});
    GetTransform().SetLocalScale(scale < 2 ? std::min(scale, 1.f) : std::floor(scale));
    GetTransform().SetPosition(bounds.Centre() * -GetTransform().LocalScale().X);
}
