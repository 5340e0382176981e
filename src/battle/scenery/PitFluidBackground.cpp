#include "battle/scenery/PitFluidBackground.h"

#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/sprites/StretchedSprite.h"

COMPONENT(PitFluidBackground);

void PitFluidBackground::Describe(Fields& field)
{
    field("surface", &PitFluidBackground::_surface);
    field("looks", &PitFluidBackground::_looks);
}

void PitFluidBackground::SetType(PitType type)
{
    const Look* look = _looks.Find(type);
    _type = type;
    _surface->SetEnabled(look);
    if (look)
        _surface->GetLook() = *look;
}

void PitFluidBackground::Init(int width, int height)
{
    const Vec2 size =
        Vec2{static_cast<float>(width), static_cast<float>(height)} * GameConstants::TileSize;
    _surface->SetSize(size);
    GetTransform().SetPosition(size / 2);
}
