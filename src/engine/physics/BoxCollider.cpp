/*
 * Stores the box's new size before reporting the change, because LocalRoom reads it.
 */
#include "engine/physics/BoxCollider.h"

#include "engine/scene/Template.h"

COMPONENT(BoxCollider, Collider, _size);

void BoxCollider::SetSize(Vec2 size)
{
    _size = size;
    OnRoomChanged();
}
