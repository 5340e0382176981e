#include "battle/scenery/PitFluidBackground.h"

#include "engine/scene/Template.h"
#include "engine/sprites/StretchedSprite.h"

COMPONENT(PitFluidBackground, Component, _surface, _looks);

void PitFluidBackground::SetType(PitType type)
{
    const Look* look = _looks.Find(type);
    _type = type;
    _surface->SetEnabled(look);
    if (look)
        _surface->GetLook() = *look;
}

void PitFluidBackground::Cover(const Rect& area)
{
    _surface->SetSize(area.Size());
    GetTransform().SetPosition(area.Centre());
}
