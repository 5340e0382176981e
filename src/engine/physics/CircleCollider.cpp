/*
 * Stores the circle's new radius before reporting the change, because LocalRoom reads it.
 */
#include "engine/physics/CircleCollider.h"

#include "engine/scene/Template.h"

COMPONENT(CircleCollider, Collider, _radius);

void CircleCollider::SetRadius(float radius)
{
    _radius = radius;
    OnRoomChanged();
}
