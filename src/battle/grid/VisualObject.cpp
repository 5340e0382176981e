#include "battle/grid/VisualObject.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(VisualObject);

void VisualObject::Describe(Fields& field)
{
    field("sprite", &VisualObject::_sprite);
    field("zOffset", &VisualObject::_zOffset);
}

void VisualObject::SetPosition(Vec2 place)
{
    GetTransform().SetPosition(place);
    GetTransform().SetDepthByHeight(_zOffset);
}
