// Timed sequences, written as one function that waits in between:
//
//     Routine Coroutine_Ring()
//     {
//         Sound::Play("bell");
//         co_await GameSeconds(5);
//         _isRinging = false;
//     }
//
// A routine is a member function of a component, runs on that component whoever starts it, and ends
// with it, or when its object is switched off. What must be undone then belongs into the destructor
// of one of its locals. It runs at once up to its first wait, then once in every step.
#pragma once

#include "engine/core/Ref.h"
#include "engine/scene/Time.h"

#include <coroutine>
#include <cstring>
#include <exception>
#include <string_view>
#include <utility>

class Component;

// Goes on when its question says so. The question may hold only `this`, numbers and Refs: nothing
// else is sure to be there later (and g++ 12 destroys twice what a temporary in a co_await owns).
class Wait
{
public:
    template <class F> explicit Wait(F isOver)
    {
        static_assert(std::is_trivially_copyable_v<F> && sizeof(F) <= sizeof(_question),
                      "a wait may capture this, numbers and Refs only");
        std::memcpy(_question, &isOver, sizeof(F));
        _isOver = [](const void* question) -> bool { return (*static_cast<const F*>(question))(); };
    }
    bool IsOver() const { return _isOver(_question); }

    bool MayBeOverAtOnce = false; // else it takes a frame at least

private:
    alignas(8) char _question[48];
    bool (*_isOver)(const void*);
};

// In the battle, its next step.
inline Wait NextFrame()
{
    return Wait([] { return true; });
}
template <class F> Wait Until(F isTrue) { return Wait(isTrue); }

inline Wait ClockSeconds(const Clock& clock, double seconds)
{
    // Sums of frame times are not exact; that must not cost another frame.
    return Wait([&clock, end = clock.Now + seconds - 1e-6] { return clock.Now >= end; });
}
inline Wait GameSeconds(double seconds) { return ClockSeconds(Time::Game, seconds); }
inline Wait RealSeconds(double seconds) { return ClockSeconds(Time::Real, seconds); }

// Repeats that keep the beat, however long the frames are:
//     for (Beat beat(Time::Game, 0.25);;)
//     {
//         co_await beat.Next();
//         Tick();
//     }
// After a long frame, the beats that it covers come at once, one after the other.
class Beat
{
public:
    Beat(const Clock& clock, double interval) : _clock(clock), _interval(interval), _next(clock.Now)
    {}
    Wait Next()
    {
        Wait wait =
            Until([&clock = _clock, at = (_next += _interval) - 1e-6] { return clock.Now >= at; });
        wait.MayBeOverAtOnce = true;
        return wait;
    }

private:
    const Clock& _clock;
    double _interval, _next; // seconds
};

// The way from 0 to 1 in so many seconds, the last frame of it at exactly 1:
//     for (Passage way(Time::Real, 0.3f); way.GoesOn(); co_await NextFrame())
//         SetAlpha(way);
class Passage
{
public:
    Passage(const Clock& clock, float seconds) : _clock(clock), _seconds(seconds) {}
    bool GoesOn()
    {
        if (_share >= 1)
            return false;
        _passed += _clock.Delta;
        _share = _passed < _seconds ? _passed / _seconds : 1;
        return true;
    }
    operator float() const { return _share; }

private:
    const Clock& _clock;
    float _seconds, _passed = 0, _share = 0;
};

// Names a routine that was started; reads as none once it has ended or was stopped.
class Running
{
public:
    Running() = default;
    explicit Running(Life life) : _life(life) {}
    explicit operator bool() const { return _life.Lasts(); }
    bool operator==(const Running&) const = default;

private:
    Life _life;
};
inline Wait Ended(Running routine)
{
    return Wait([routine] { return !routine; });
}

class [[nodiscard]] Routine
{
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, {})) {}
    Routine& operator=(Routine&& other) noexcept
    {
        return std::swap(_handle, other._handle), *this;
    }
    ~Routine()
    {
        if (_handle)
            _handle.destroy();
    }

    bool Step() { return Step(_handle); } // false once it has ended
    std::exception_ptr Error() const;
    Component& Owner() const;

private:
    explicit Routine(Handle handle) : _handle(handle) {}
    static bool Step(Handle handle);

    Handle _handle;
};

struct Routine::promise_type
{
    template <class Self, class... Args> promise_type(Self& owner, const Args&...) : Owner(owner) {}

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    std::suspend_always final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() { Error = std::current_exception(); }

    struct Pause
    {
        bool IsOver;
        bool await_ready() const { return IsOver; }
        void await_suspend(Handle) {}
        void await_resume() {}
    };
    Pause await_transform(Wait wait)
    {
        Waiting = wait;
        return {wait.MayBeOverAtOnce && wait.IsOver()};
    }

    // Another routine of the same component runs as part of this one, its errors included. One of
    // another component is started there, and waited for.
    struct Inside
    {
        Routine& Inner;
        promise_type& Outer;
        bool await_ready();
        void await_suspend(Handle) {}
        void await_resume();
    };
    Inside await_transform(Routine&& inner) { return {inner, *this}; }

    Component& Owner;
    Wait Waiting = NextFrame();
    Handle Inner;
    std::exception_ptr Error;
};

// What a routine is given must outlast the call that started it.
template <class Self, class... Args> struct std::coroutine_traits<Routine, Self, Args...>
{
    template <class T>
    static constexpr bool IsObject = !is_class_v<T> && is_class_v<remove_pointer_t<T>>;

    static_assert(is_base_of_v<Component, remove_cvref_t<Self>>,
                  "a routine belongs to a component");
    static_assert(!(is_reference_v<Args> || ...), "a routine takes its arguments by value");
    static_assert(!(IsObject<Args> || ...), "a routine takes objects as Ref");
    static_assert(!(is_same_v<Args, string_view> || ...), "a routine takes texts as std::string");
    using promise_type = Routine::promise_type;
};
