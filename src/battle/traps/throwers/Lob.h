// The way of something that is thrown: bent, and wavering most in its middle. Its clock hurries
// at both ends.
#pragma once

#include "battle/control/Battle.h"
#include "engine/math/Noise.h"

class Lob
{
public:
    struct Waver
    {
        float Reach = 0; // units
        float Speed = 1; // how fast it changes
    };

    Lob() = default;
    Lob(Vec2 start, Vec2 end, float seconds, float detour, Waver waver)
        : End(end), _start(start), _seconds(seconds), _waver(waver)
    {
        Random& chance = Battle::Random();
        _bend = start + Vec2{chance.Range(-detour, detour), chance.Range(-detour, detour)};
        _seed = {chance.Range(0, 100), chance.Range(0, 100)};
    }

    void Step(float seconds)
    {
        _time += seconds;
        _time += seconds * (1 - std::sin(Pi * std::min(_time / _seconds, 1.0f)));
    }
    bool IsOver() const { return _time > _seconds; }
    float TimeShare() const { return std::min(_time / _seconds, 1.0f); }
    float Share() const { return TimeShare() * TimeShare(); } // of the way
    float Height() const { return std::sin(Pi * Share()); }   // a share: 1 in the middle
    Vec2 Place() const
    {
        const float share = Share(), when = _time * _waver.Speed;
        const Vec2 waver = {SignedNoise({_seed.X + when, 0}), SignedNoise({0, _seed.Y + when})};
        return Lerp(Lerp(_start, _bend, share), Lerp(_bend, End, share), share) +
               waver * (_waver.Reach * Height());
    }

    Vec2 End; // it may move

private:
    static constexpr float Pi = 3.1415927f;

    Vec2 _start, _bend, _seed;
    float _time = 0, _seconds = 1;
    Waver _waver;
};
