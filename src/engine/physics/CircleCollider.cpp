#include "engine/physics/CircleCollider.h"

#include "engine/scene/Template.h"

COMPONENT(CircleCollider);

void CircleCollider::Describe(Fields& field)
{
    Collider::Describe(field);
    field("radius", &CircleCollider::_radius);
}

void CircleCollider::SetRadius(float radius)
{
    _radius = radius;
    OnRoomChanged();
}
