// What was touched: found by a query, or told to a listener.
#pragma once

#include "engine/physics/Collider.h"

#include <vector>

struct Contact
{
    Ref<Collider> Other;
    float Distance = 0; // from the middle of the area, or along the way up to here
    Vec2 Point, Normal; // on its surface, and outwards

    explicit operator bool() const { return static_cast<bool>(Other); }
    template <class T> T* Owner() const { return Other ? Other->Owner<T>() : nullptr; }

    // A point just below the surface, which tells the cell of a wall that covers several.
    Vec2 PointInside() const { return Point - Normal * 0.01f; }
};

// All that a query found, in its order. It belongs to the caller alone, who may end, move and ask
// whatever he likes while he walks it: colliders that have ended meanwhile are left out.
//
//     for (const Contact& contact : Physics::InCircle(Position(), Range, EnemyLayers))
//         if (auto* unit = contact.Owner<Unit>())
//             unit->Stun(2);
class Contacts
{
public:
    Contacts() // takes over a list that was used before, so that asking allocates nothing
    {
        if (_spare.empty())
            return;
        _all = std::move(_spare.back());
        _spare.pop_back();
    }
    Contacts(Contacts&& other) noexcept : _all(std::exchange(other._all, {})) {}
    Contacts& operator=(Contacts&& other) noexcept
    {
        std::swap(_all, other._all);
        return *this;
    }
    ~Contacts()
    {
        _all.clear();
        if (_all.capacity() > 0)
            _spare.push_back(std::move(_all));
    }

    class Iterator
    {
    public:
        Iterator(const Contact* at, const Contact* end) : _at(at), _end(end) { SkipEnded(); }
        const Contact& operator*() const { return *_at; }
        Iterator& operator++() { return ++_at, SkipEnded(), *this; }
        bool operator==(const Iterator& other) const { return _at == other._at; }

    private:
        void SkipEnded()
        {
            while (_at != _end && !*_at)
                ++_at;
        }
        const Contact *_at, *_end;
    };
    Iterator begin() const { return {_all.data(), _all.data() + _all.size()}; }
    Iterator end() const { return {_all.data() + _all.size(), _all.data() + _all.size()}; }

    bool IsEmpty() const { return begin() == end(); }
    Contact First() const { return IsEmpty() ? Contact{} : *begin(); }

private:
    friend class Physics;
    std::vector<Contact> _all;
    static inline auto& _spare = *new std::vector<std::vector<Contact>>;
};
