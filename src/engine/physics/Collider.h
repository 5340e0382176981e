// The part of an object that can be touched.
#pragma once

#include "engine/physics/ContactListener.h"
#include "engine/physics/ShapeGrid.h"
#include "engine/scene/Object.h"

class Body;
class Physics;

// An object may have several, also on its children. They belong to the next body above; without
// one, they stand where their object does and stop others. Sizes are world units at scale 1.
class Collider : public Component, private Transform::Listener
{
public:
    static void Describe(Fields& field);

    Vec2 Offset() const { return _offset; }
    void SetOffset(Vec2 offset);
    // A trigger touches, but neither stops others nor is stopped.
    void SetTrigger(bool isTrigger) { _isTrigger = isTrigger; }
    // The share of its speed with which something comes back. Of the two that meet, the higher
    // counts.
    float Bounce() const { return _bounce; }
    // Marks enemy units, but no puppets.
    void SetEnemySide(bool isEnemySide) { _isEnemySide = isEnemySide; }

    // As it stands now, in the world.
    Shape Room() const { return PlacedBy(GetTransform().Matrix()); }
    Rect Bounds() const { return Room().Bounds(); }
    Vec2 ClosestPoint(Vec2 point) const { return Room().ClosestPoint(point); }

    Body* GetBody() const { return _body; }

    // The T that this collider stands for: on its object or above, up to its body. Sought once, so
    // that every hit of every query may ask.
    template <class T> T* Owner() const
    {
        static char kind; // its address stands for T
        for (const Known& known : _owners)
            if (known.Kind == &kind)
                return known.Ended.Lasts() ? static_cast<T*>(known.Owner) : nullptr;
        T* owner = FindOwner<T>();
        Life life;
        if constexpr (std::is_base_of_v<Living, T>)
            life = owner ? owner->GetLife() : Life{};
        else
            life = owner ? dynamic_cast<const Living&>(*owner).GetLife() : Life{};
        _owners.push_back({&kind, owner, life});
        return owner;
    }

protected:
    virtual Shape LocalRoom() const = 0;
    void OnRoomChanged();

    void OnEnable() override { Attach(); }
    void OnDisable() override { Detach(); }
    void OnDestroy() override;
    void OnFamilyChanged() override;

private:
    friend class Body;
    friend class Physics;

    struct Known
    {
        const char* Kind;
        void* Owner;
        Life Ended;
    };

    template <class T> T* FindOwner() const;
    bool EndsSearch(const Object& object) const; // its body's object
    Shape PlacedBy(const Affine& matrix) const;
    void OnMoved() override;
    void Attach(); // to its body and into the grid, if both it and its body are on
    void Detach();
    ContactListener* SeekListener();
    ContactListener* Listener() const // none, too, while that is switched off
    {
        return _listeningPart && _listeningPart->IsOn() ? _listener : nullptr;
    }

    Vec2 _offset;
    float _bounce = 0;
    bool _isTrigger = false, _isEnemySide = false;

    Physics* _physics = nullptr; // while it is in the grid
    Body* _body = nullptr;
    ShapeGrid::Handle _handle = 0;
    std::uint32_t _number = 0; // counted through all colliders
    bool _isMoved = false;     // the grid doesn't know yet
    bool _isIgnoring = false;

    mutable std::vector<Known> _owners;
    ContactListener* _listener = nullptr;
    Ref<Component> _listeningPart;
};

template <class T> T* Collider::FindOwner() const
{
    for (const Object* object = &GetObject(); object; object = object->Parent())
    {
        if (T* owner = object->GetComponent<T>())
            return owner;
        if (EndsSearch(*object))
            break;
    }
    return nullptr;
}
