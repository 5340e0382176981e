#include "engine/scene/Object.h"

#include "engine/scene/World.h"

#include <algorithm>
#include <cassert>

// Hooks may add components and children anywhere, so all lists are walked by number here.

Object::Object(std::string name, Object* parent, World* world)
    : _name(std::move(name)), _number(world ? ++world->_lastNumber : 0), _parent(parent),
      _world(world), _transform(*this), _layer(parent ? parent->_layer : 0),
      _isOfBattle(parent && parent->_isOfBattle),
      _isBorn(parent ? parent->_isBorn : world != nullptr)
{
    if (!world)
        _layer = LayerOfParent;
}

int Object::Layer() const
{
    return _layer != LayerOfParent ? _layer : _parent ? _parent->Layer() : 0;
}

void Object::SetLayer(int layer)
{
    const int before = std::exchange(_layer, layer);
    _transform.Matrix();
    _transform.Touch();
    for (std::size_t i = 0; i < _children.size(); ++i)
        if (_children[i]->_layer == before)
            _children[i]->SetLayer(layer);
}

bool Object::IsActive() const
{
    return _isActive && IsLiving() && (!_parent || _parent->IsActive());
}

void Object::SetActive(bool isActive)
{
    _isActive = isActive;
    Refresh();
}

void Object::Destroy()
{
    if (!IsLiving())
        return;
    EndLife();
    Refresh();
    EndParts();
    _world->_ended.push_back(this);
}

void Object::SetParent(Object& parent, Keep place)
{
    assert(IsLiving() && parent.IsLiving() && !parent.IsBelow(*this));
    if (&parent == _parent)
        return;
    const Affine seen = _transform.Matrix();
    const float depth = _transform.Depth();

    auto& siblings = _parent->_children;
    auto self = std::find_if(siblings.begin(), siblings.end(),
                             [this](const auto& child) { return child.get() == this; });
    parent._children.push_back(std::move(*self));
    siblings.erase(self);
    const bool leavesUnborn = !_parent->_isBorn && parent._isBorn;
    _parent = &parent;

    _transform.Touch();
    if (place == Keep::WorldPlace)
    {
        const Affine local = parent._transform.Matrix().Inverse() * seen;
        _transform.SetLocalPosition(local.Origin);
        const float width = local.X.Length(), height = local.Area() / std::max(width, 1e-9f);
        _transform.SetLocalRotation(local.Rotation());
        _transform.SetLocalScale({std::copysign(width, height), std::abs(height)});
        if (!_transform._isDepthByHeight)
            _transform.SetDepth(depth);
    }
    if (leavesUnborn) // which can't wake it any more
    {
        Wake();
        FinishBirth();
    }
    Refresh();
    TellFamilyChanged();
}

bool Object::IsBelow(const Object& other) const
{
    return this == &other || (_parent && _parent->IsBelow(other));
}

std::string Object::Path() const { return _parent ? _parent->Path() + "/" + _name : _name; }

Object& Object::AddChild(std::string name)
{
    _children.push_back(std::unique_ptr<Object>(new Object(std::move(name), this, _world)));
    return *_children.back();
}

Object* Object::FindChild(std::string_view path) const
{
    auto name = path.substr(0, path.find('/'));
    for (const auto& child : _children)
        if (child->_name == name && child->IsLiving())
            return name == path ? child.get() : child->FindChild(path.substr(name.size() + 1));
    return nullptr;
}

Component& Object::AddComponent(const ComponentClass& kind, std::string_view label)
{
    auto& added = *_components.emplace_back(kind.Make());
    added._object = this;
    added._class = &kind;
    added._label = label;
    return added;
}

void Object::TellFamilyChanged()
{
    for (std::size_t i = 0; i < _components.size(); ++i)
        _components[i]->OnFamilyChanged();
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->TellFamilyChanged();
}

void Object::Wake()
{
    for (std::size_t i = 0; i < _components.size(); ++i)
        _components[i]->Wake();
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->Wake();
}

void Object::Refresh()
{
    for (std::size_t i = 0; i < _components.size(); ++i)
    {
        _components[i]->Refresh();
        if (!IsActive())
            _components[i]->StopRoutines();
    }
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->Refresh();
}

void Object::EndParts()
{
    for (std::size_t i = 0; i < _components.size(); ++i)
        _components[i]->Destroy();
    for (std::size_t i = 0; i < _children.size(); ++i)
    {
        _children[i]->EndLife();
        _children[i]->EndParts();
    }
}

void Object::FinishBirth()
{
    _isBorn = true;
    for (std::size_t i = 0; i < _children.size(); ++i)
        _children[i]->FinishBirth();
}
