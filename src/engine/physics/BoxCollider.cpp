#include "engine/physics/BoxCollider.h"

#include "engine/scene/Template.h"

COMPONENT(BoxCollider);

void BoxCollider::Describe(Fields& field)
{
    Collider::Describe(field);
    field("size", &BoxCollider::_size);
}

void BoxCollider::SetSize(Vec2 size)
{
    _size = size;
    OnRoomChanged();
}
