// A thing in the world: a name, a place, components, children.
#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <cstdint>
#include <string>

class World;

class Object : public Living
{
public:
    const std::string& Name() const { return _name; }
    void SetName(std::string name) { _name = std::move(name); }
    const std::string& Tag() const { return _tag; } // "Barricade", "Door"
    std::int64_t Number() const { return _number; } // unique; who was made later has the higher one
    World& GetWorld() const { return *_world; }
    Transform& GetTransform() { return _transform; }
    const Transform& GetTransform() const { return _transform; }

    // 0 ... 31: what it collides with, and which cameras see it.
    int Layer() const;
    void SetLayer(int layer); // with all below that stand on the same

    bool IsActive() const; // itself and all its parents
    bool IsSelfActive() const { return _isActive; }
    void SetActive(bool isActive);

    // Switches it off and ends its life, with components and children: every Ref to them is none
    // from now on. It stays readable until the frame ends.
    void Destroy();

    // ------------------------------------------------------------------------------- family

    enum class Keep {
        LocalPlace, // it jumps with its new parent
        WorldPlace  // it stays where it is seen
    };
    Object* Parent() const { return _parent; }
    // It becomes the last child. What was made in the battle goes on in the battle's steps.
    void SetParent(Object& parent, Keep place = Keep::WorldPlace);
    Object& AddChild(std::string name);
    // The ended are counted until the frame ends.
    std::size_t ChildCount() const { return _children.size(); }
    Object& Child(std::size_t index) const { return *_children[index]; }
    Object* FindChild(std::string_view path) const; // "Barrel/Muzzle"
    bool IsBelow(const Object& other) const;        // or the same
    std::string Path() const;                       // "Battle/Traps/Trap_Dart"

    // --------------------------------------------------------------------------- components

    // Makes a component, wakes it, hands `init` to its Init, and switches it on.
    template <class T, class... Args> T& Add(Args&&... init)
    {
        Component& added = AddComponent(ComponentClass::Of<T>());
        TellFamilyChanged();
        added.Wake();
        if constexpr (sizeof...(init) > 0)
            static_cast<T&>(added).Init(std::forward<Args>(init)...);
        added.Refresh();
        return static_cast<T&>(added);
    }

    // The first of this type, which may be an interface. These search: keep what you ask for often.
    template <class T> T* GetComponent(std::string_view label = {}) const
    {
        for (const auto& component : _components)
            if (auto* found = dynamic_cast<T*>(component.get());
                found && component->IsLiving() && (label.empty() || component->Label() == label))
                return found;
        return nullptr;
    }
    template <class T> T* GetInParents() const // or on itself
    {
        for (const Object* object = this; object; object = object->_parent)
            if (auto* found = object->GetComponent<T>())
                return found;
        return nullptr;
    }
    enum class Whose { ActiveOnes, All };
    template <class T> T* GetInChildren(Whose children = Whose::ActiveOnes) const // or on itself
    {
        T* first = nullptr;
        VisitInChildren<T>([&](T& found) { return (first = &found, false); }, children);
        return first;
    }
    template <class T> std::vector<T*> GetAllInChildren(Whose children = Whose::ActiveOnes) const
    {
        std::vector<T*> all;
        VisitInChildren<T>([&](T& found) { return (all.push_back(&found), true); }, children);
        return all;
    }

private:
    friend class Component;
    friend class Template;
    friend class World;
    Object(std::string name, Object* parent, World* world);

    // In depth order, until `visit` answers false.
    template <class T, class F> bool VisitInChildren(F&& visit, Whose children) const
    {
        if (!IsLiving() || (children == Whose::ActiveOnes && !_isActive))
            return true;
        for (std::size_t i = 0; i < _components.size(); ++i)
            if (auto* found = dynamic_cast<T*>(_components[i].get());
                found && _components[i]->IsLiving() && !visit(*found))
                return false;
        for (std::size_t i = 0; i < _children.size(); ++i)
            if (!_children[i]->VisitInChildren<T>(visit, children))
                return false;
        return true;
    }

    Component& AddComponent(const ComponentClass& kind, std::string_view label = {});
    void TellFamilyChanged();
    void Wake();
    void Refresh();
    void EndParts();
    void FinishBirth();

    std::string _name, _tag;
    std::int64_t _number;
    Object* _parent;
    World* _world; // none: part of a prototype
    Transform _transform;
    std::vector<std::unique_ptr<Component>> _components;
    std::vector<std::unique_ptr<Object>> _children;
    static constexpr int LayerOfParent = -1; // only in prototypes
    int _layer;
    bool _isActive = true;
    bool _isOfBattle; // made there, so it is updated in the battle's steps
    bool _isBorn;     // only then its components are switched on
};
