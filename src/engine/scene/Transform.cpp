#include "engine/scene/Transform.h"

#include "engine/scene/Object.h"

const Transform* Transform::Parent() const
{
    return _object.Parent() ? &_object.Parent()->GetTransform() : nullptr;
}

void Transform::Touch()
{
    if (_isStale)
        return;
    _isStale = true;
    for (std::size_t i = 0; i < _listeners.size(); ++i)
        _listeners[i]->OnMoved();
    for (std::size_t i = 0; i < _object.ChildCount(); ++i)
        _object.Child(i).GetTransform().Touch();
}

const Affine& Transform::Matrix() const
{
    if (!_isStale)
        return _matrix;
    _matrix = _rotation == 0 ? Affine{{_scale.X, 0}, {0, _scale.Y}, _position}
                             : Affine::From(_position, _rotation, _scale);
    _worldDepth = _depth;
    if (const Transform* parent = Parent())
    {
        _matrix = parent->Matrix() * _matrix;
        _worldDepth += parent->_worldDepth;
    }
    if (_isDepthByHeight)
        _worldDepth = _depth + _matrix.Origin.Y * DepthOfHeight;
    _isStale = false;
    return _matrix;
}

float Transform::Depth() const
{
    Matrix();
    return _worldDepth;
}

void Transform::SetLocalPosition(Vec2 position)
{
    if (std::exchange(_position, position) != position)
        Touch();
}
void Transform::SetLocalDepth(float depth)
{
    const bool wasByHeight = std::exchange(_isDepthByHeight, false);
    if (std::exchange(_depth, depth) != depth || wasByHeight)
        Touch();
}
void Transform::SetLocalRotation(float degrees)
{
    if (std::exchange(_rotation, degrees) != degrees)
        Touch();
}
void Transform::SetLocalScale(Vec2 scale)
{
    if (std::exchange(_scale, scale) != scale)
        Touch();
}

void Transform::PlaceLike(const Transform& other)
{
    _position = other._position;
    _depth = other._depth;
    _isDepthByHeight = other._isDepthByHeight;
    _rotation = other._rotation;
    _scale = other._scale;
    Touch();
}

void Transform::SetPosition(Vec2 position)
{
    const Transform* parent = Parent();
    SetLocalPosition(parent ? parent->ToLocal(position) : position);
}

void Transform::SetDepth(float depth)
{
    const Transform* parent = Parent();
    SetLocalDepth(parent ? depth - parent->Depth() : depth);
}

void Transform::SetDepthByHeight(float offset)
{
    const bool wasByHeight = std::exchange(_isDepthByHeight, true);
    if (std::exchange(_depth, offset) != offset || !wasByHeight)
        Touch();
}

void Transform::SetRotation(float degrees)
{
    const Transform* parent = Parent();
    const float turn = parent ? degrees - parent->Rotation() : degrees;
    // A mirrored parent sees it go the other way round.
    SetLocalRotation(parent && parent->Matrix().Area() < 0 ? -turn : turn);
}

void Transform::Add(Listener& listener)
{
    Matrix(); // from now on, a move is news
    _listeners.push_back(&listener);
}

void Transform::Remove(Listener& listener) { std::erase(_listeners, &listener); }
