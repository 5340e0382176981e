// Something that others want to hear of.
#pragma once

#include "engine/core/Ref.h"

#include <algorithm>
#include <functional>
#include <list>

// Listeners are called in the order of adding and end with their owner. They may add and remove
// listeners meanwhile: those added are called from the next time on, those removed no more.
template <class... Args> class Event
{
public:
    void Add(Ref<const Living> owner, std::function<void(Args...)> listener)
    {
        if (_depth == 0 && _listeners.size() > 2 * _lastingCount + 8) // it may never be raised
            RemoveEnded();
        _listeners.push_back({owner, std::move(listener)});
    }

    // In place of what the same owner added before: for rows that are filled again and again.
    void Set(Ref<const Living> owner, std::function<void(Args...)> listener)
    {
        Remove(owner);
        Add(owner, std::move(listener));
    }

    void Remove(Ref<const Living> owner)
    {
        for (auto& listener : _listeners)
            if (listener.Owner == owner)
                listener.Owner = nullptr;
    }

    std::size_t ListenerCount() const
    {
        return static_cast<std::size_t>(std::count_if(_listeners.begin(), _listeners.end(),
                                                      [](auto& one) { return bool(one.Owner); }));
    }

    void Raise(Args... args)
    {
        Call call(*this);
        auto listener = _listeners.begin();
        for (auto count = _listeners.size(); count > 0; --count, ++listener)
            if (listener->Owner)
                listener->Function(args...);
    }

private:
    struct Listener
    {
        Ref<const Living> Owner;
        std::function<void(Args...)> Function;
    };

    // The ended are taken out when the outermost call is over, also when it ends by an error.
    struct Call
    {
        explicit Call(Event& event) : Raised(event) { ++Raised._depth; }
        ~Call()
        {
            if (--Raised._depth == 0)
                Raised.RemoveEnded();
        }
        Event& Raised;
    };

    void RemoveEnded()
    {
        _listeners.remove_if([](auto& listener) { return !listener.Owner; });
        _lastingCount = _listeners.size();
    }

    std::list<Listener> _listeners; // a list, since a listener that runs must not move
    std::size_t _lastingCount = 0;  // when the ended were removed last
    int _depth = 0;
};
