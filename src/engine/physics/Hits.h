// What a query found.
#pragma once

#include "engine/physics/Collider.h"

#include <vector>

// A collider that was touched, and where.
struct Hit
{
    Ref<Collider> Other;
    float Distance = 0; // from the middle of the area, or along the way
    Vec2 Point, Normal; // on its surface, and outwards

    explicit operator bool() const { return static_cast<bool>(Other); }
    template <class T> T* Owner() const { return Other ? Other->Owner<T>() : nullptr; }

    // A point just below the surface, which tells the cell of a wall that covers several.
    Vec2 PointInside() const { return Point - Normal * 0.01f; }
};

// All that a query found, in its order. It belongs to the caller alone, who may end, move and ask
// whatever he likes while he walks it: colliders that have ended meanwhile are left out.
//
//     for (const Hit& hit : Physics::InCircle(Position(), Range, MaskOf(Layer::GroundUnit)))
//         if (auto* unit = hit.Owner<Unit>())
//             unit->Damage(...);
class Hits
{
public:
    Hits() // takes over a list that was used before, so that asking allocates nothing
    {
        if (_spare.empty())
            return;
        _all = std::move(_spare.back());
        _spare.pop_back();
    }
    Hits(Hits&& other) noexcept : _all(std::exchange(other._all, {})) {}
    Hits& operator=(Hits&& other) noexcept
    {
        std::swap(_all, other._all);
        return *this;
    }
    ~Hits()
    {
        _all.clear();
        if (_all.capacity() > 0)
            _spare.push_back(std::move(_all));
    }

    class Iterator
    {
    public:
        Iterator(const Hit* hit, const Hit* end) : _hit(hit), _end(end) { SkipEnded(); }
        const Hit& operator*() const { return *_hit; }
        Iterator& operator++() { return ++_hit, SkipEnded(), *this; }
        bool operator==(const Iterator& other) const { return _hit == other._hit; }

    private:
        void SkipEnded()
        {
            while (_hit != _end && !*_hit)
                ++_hit;
        }
        const Hit *_hit, *_end;
    };
    Iterator begin() const { return {_all.data(), _all.data() + _all.size()}; }
    Iterator end() const { return {_all.data() + _all.size(), _all.data() + _all.size()}; }

    bool IsEmpty() const { return begin() == end(); }
    Hit First() const { return IsEmpty() ? Hit{} : *begin(); }

private:
    friend class Physics;
    std::vector<Hit> _all;
    static inline auto& _spare = *new std::vector<std::vector<Hit>>;
};
