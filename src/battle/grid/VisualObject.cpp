/*
 * Moves the object, then sets its depth anew with the offset kept from SetZOffset.
 */
#include "battle/grid/VisualObject.h"

#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(VisualObject, Component, _sprite, _zOffset);

void VisualObject::SetPosition(Vec2 place)
{
    GetTransform().SetPosition(place);
    GetTransform().SetDepthByHeight(_zOffset);
}
