/*
 * Keeps a collider known to the physics grid, and to the body above it, while both are on. The
 * pointer to the physics is set only while the collider stands in the grid, so it guards attaching
 * and detaching against being done twice. Changes of place or shape are merely noted; the grid
 * takes them over when a step or a query settles.
 */
#include "engine/physics/Collider.h"

#include "engine/core/Fields.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"

void Collider::Describe(Fields& field)
{
    field("offset", &Collider::_offset);
    field("isTrigger", &Collider::_isTrigger);
    field("bounce", &Collider::_bounce);
    field("isEnemySide", &Collider::_isEnemySide);
}

void Collider::SetOffset(Vec2 offset)
{
    _offset = offset;
    OnRoomChanged();
}

Shape Collider::PlacedBy(const Affine& matrix) const
{
    Shape room = LocalRoom();
    const auto length = [](float along, float across) { // most things stand upright
        return across == 0 ? std::abs(along) : std::hypot(along, across);
    };
    const Vec2 scale{length(matrix.X.X, matrix.X.Y), length(matrix.Y.Y, matrix.Y.X)};
    room.Centre = matrix.Apply(room.Centre);
    room.Half = room.Half * scale;
    // Shapes can't be turned, so a box lies along whichever world axis its own X axis is closer
    // to. After a quarter turn, a half size of 2 by 1 becomes 1 by 2.
    if (std::abs(matrix.X.X) < std::abs(matrix.X.Y))
        std::swap(room.Half.X, room.Half.Y);
    room.Radius *= std::max(scale.X, scale.Y);
    return room;
}

void Collider::OnRoomChanged()
{
    if (_physics)
        _physics->Note(*this);
}

// Also told when the layer has changed.
void Collider::OnMoved() { OnRoomChanged(); }

void Collider::Attach()
{
    if (!IsOn() || _physics)
        return;
    Body* body = GetObject().GetInParents<Body>();
    if (body && !body->IsOn())
        return; // it will call again
    _body = body;
    if (_body)
        _body->_colliders.push_back(this);
    _owners.clear();
    Physics::Of(GetObject().GetWorld()).Add(*this);
    GetTransform().Add(*this);
}

void Collider::Detach()
{
    if (!_physics)
        return;
    GetTransform().Remove(*this);
    _physics->Remove(*this);
    if (_body)
        std::erase(_body->_colliders, this);
    _body = nullptr;
}

void Collider::OnDestroy()
{
    if (_isIgnoring)
        Physics::ForgetIgnored(*this);
}

void Collider::OnFamilyChanged()
{
    _owners.clear();
    if (!_physics)
        return;
    // Under another body, the collider must leave the old one's list first, which detaching finds
    // through the old pointer. Otherwise only its listener is sought anew.
    if (GetObject().GetInParents<Body>() != _body)
    {
        Detach();
        Attach();
    }
    else
        _physics->_withNewFamily.push_back(_handle);
}

bool Collider::EndsSearch(const Object& object) const
{
    return _body && &_body->GetObject() == &object;
}

ContactListener* Collider::SeekListener()
{
    _listener = FindOwner<ContactListener>();
    _listeningPart = dynamic_cast<Component*>(_listener);
    return _listener;
}
