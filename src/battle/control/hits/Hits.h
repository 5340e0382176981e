// Those of one class among what a query found, each once, however many colliders it has. Whoever
// walks them may kill, push and build; who has ended meanwhile is left out.
//
//     for (Unit& unit : Hits<Unit>(Physics::InCircle(place, range, layers)))
//         unit.ApplyStun(2, source);
#pragma once

#include "engine/core/Contains.h"
#include "engine/physics/Physics.h"

#include <algorithm>

template <class T> class Hits
{
public:
    explicit Hits(const Contacts& found) : Hits(found, [](const T&) { return true; }) {}
    template <class F> Hits(const Contacts& found, F isWanted)
    {
        for (const Contact& contact : found)
            if (T* owner = contact.Owner<T>(); owner && isWanted(*owner) && !Contains(_all, owner))
                _all.emplace_back(owner);
    }

    class Iterator
    {
    public:
        Iterator(const Ref<T>* at, const Ref<T>* end) : _at(at), _end(end) { SkipEnded(); }
        T& operator*() const { return *_at->Get(); }
        Iterator& operator++() { return ++_at, SkipEnded(), *this; }
        bool operator==(const Iterator& other) const { return _at == other._at; }

    private:
        void SkipEnded()
        {
            while (_at != _end && !*_at)
                ++_at;
        }
        const Ref<T>*_at, *_end;
    };
    Iterator begin() const { return {_all.data(), _all.data() + _all.size()}; }
    Iterator end() const { return {_all.data() + _all.size(), _all.data() + _all.size()}; }
    bool IsEmpty() const { return begin() == end(); }
    int Count() const
    {
        return static_cast<int>(
            std::count_if(_all.begin(), _all.end(), [](const Ref<T>& one) { return bool(one); }));
    }

private:
    std::vector<Ref<T>> _all;
};
