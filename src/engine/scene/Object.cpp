#include "engine/scene/Object.h"

#include "engine/scene/World.h"

// Hooks may add components and children anywhere, so all lists are walked by number here.

Object::Object(std::string name, Object* parent, World* world)
    : _name(std::move(name)), _parent(parent), _world(world),
      _isBorn(parent ? parent->_isBorn : world != nullptr)
{}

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

Component& Object::AddComponent(const ComponentClass& kind)
{
    auto& added = *_components.emplace_back(kind.Make());
    added._object = this;
    added._class = &kind;
    return added;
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
