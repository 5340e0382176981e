// A thing in the world: a name, components, children.
#pragma once

#include "engine/scene/Component.h"

#include <string>

class World;

class Object : public Living
{
public:
    const std::string& Name() const { return _name; }
    Object* Parent() const { return _parent; }
    World& GetWorld() const { return *_world; }

    bool IsActive() const; // itself and all its parents
    void SetActive(bool isActive);

    // Switches it off and ends its life, with components and children: every Ref to them is none
    // from now on. It stays readable until the frame ends.
    void Destroy();

    // Makes a component or a child, wakes it, hands `init` to its Init, and switches it on.
    template <class T, class... Args> T& Add(Args&&... init)
    {
        Component& added = AddComponent(ComponentClass::Of<T>());
        added.Wake();
        if constexpr (sizeof...(init) > 0)
            static_cast<T&>(added).Init(std::forward<Args>(init)...);
        added.Refresh();
        return static_cast<T&>(added);
    }
    Object& AddChild(std::string name);

    // The first of this type, which may be an interface. It searches: keep what you ask for often.
    template <class T> T* GetComponent() const
    {
        for (const auto& component : _components)
            if (auto* found = dynamic_cast<T*>(component.get()); found && component->IsLiving())
                return found;
        return nullptr;
    }
    Object* FindChild(std::string_view path) const; // "Barrel/Muzzle"

private:
    friend class Component;
    friend class Template;
    friend class World;
    Object(std::string name, Object* parent, World* world);

    Component& AddComponent(const ComponentClass& kind);
    void Wake();
    void Refresh();
    void EndParts();
    void FinishBirth();

    std::string _name;
    Object* _parent;
    World* _world; // none: part of a prototype
    std::vector<std::unique_ptr<Component>> _components;
    std::vector<std::unique_ptr<Object>> _children;
    bool _isActive = true;
    bool _isBorn; // only then its components are switched on
};
