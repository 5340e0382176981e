/*
 * Moves a chain of points between a fixed end, _start, and a head, _head, and draws a smooth line
 * through them. The head is the first point and the fixed end the last. Every frame first mends
 * the link lengths, then adds some swing, then hands the curve to _line. After ReturnToOrigin the
 * head is no longer held and the points are drawn home, until IsRetracted says it has arrived.
 */
#include "battle/traps/ropes/Chain.h"

#include "battle/control/Battle.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/sprites/particles/Line.h"

COMPONENT(Chain, Component, _line, _linkCount, _linkLength, _stiffness);

void Chain::Start()
{
    // Never fewer than two points, as Curve and the constraint need at least one link between two
    // ends.
    _points.assign(static_cast<std::size_t>(std::max(_linkCount, 2)), _start);
    _before = _points;
}

void Chain::Update()
{
    constexpr float LongestStep = 1.0f / 60;
    // Longer frames are cut short, as the pull home takes 35 * seconds of the way: 0.58 at 1/60,
    // but beyond 1/35 of a second it would overshoot.
    const float seconds = std::min(Time::Game.Delta, LongestStep);
    if (seconds <= 0) // its links would pull each other home also in a pause
        return;
    ApplyConstraint(seconds);
    Simulate(seconds);
    _line->SetPoints(Curve());
}

// It hangs in bends, however few links are reckoned with.
std::vector<Vec2> Chain::Curve() const
{
    constexpr int Shown = 40;
    const auto last = static_cast<int>(_points.size()) - 1;
    const auto at = [&](int i) {
        return _points[static_cast<std::size_t>(std::clamp(i, 0, last))];
    };
    std::vector<Vec2> places;
    for (int i = 0; i <= Shown; ++i)
    {
        // With five points, i = 15 gives link 1 and t = 0.5. The limit of last - 1 lets i = 40 end
        // on link 3 with t = 1, exactly at the last point.
        const int link = std::min(last * i / Shown, last - 1);
        const float t = static_cast<float>(last * i) / Shown - static_cast<float>(link);
        const Vec2 a = at(link - 1), b = at(link), c = at(link + 1), d = at(link + 2);
        // A Catmull-Rom spline: it passes through b at t = 0 and c at t = 1, while a and d only
        // shape the bend. At the ends the clamped index repeats the outermost point.
        const Vec2 bend = a * 2 - b * 5 + c * 4 - d + ((b - c) * 3 + d - a) * t;
        places.push_back(_line->GetTransform().ToLocal(b + (c - a + bend * t) * (t / 2)));
    }
    return places;
}

// Each link mends its length a little, from the fixed end to the head.
void Chain::ApplyConstraint(float seconds)
{
    constexpr float Near = 0.1f, Close = 0.2f, SlowReturn = 8, FastReturn = 35;
    const auto holdEnds = [this] {
        _points.back() = _start;
        if (!_isReturning)
            _points.front() = _head;
    };
    holdEnds();
    for (std::size_t i = _points.size() - 1; i > 0; --i)
    {
        Vec2 &point = _points[i], &next = _points[i - 1];
        const Vec2 way = next - point;
        // Both ends of the link move by this, so a stiffness of 0.2 leaves 0.6 of the error. A
        // link that is too short is pushed apart.
        const Vec2 change = way.Normalized() * ((way.Length() - _linkLength) * _stiffness);
        point += change;
        next -= change;
        if (!_isReturning)
            continue;
        // The loop stops before index 0, so the head is not pulled home itself; it is dragged
        // along by its link.
        const Vec2 home = _start - point;
        if (home.Length() < Near)
            point = _start;
        else
            point += home.Length() < Close ? home.Normalized() * (SlowReturn * seconds)
                                           : home * (FastReturn * seconds);
    }
    // Held a second time because the loop has moved the ends too.
    holdEnds();
}

void Chain::Simulate(float seconds)
{
    for (std::size_t i = 1; i + 1 < _points.size(); ++i)
    {
        _points[i] += (_points[i] - _before[i]) * (_damping * seconds);
        // Stored after the move, so the next difference holds only what the constraint or a shake
        // has done since.
        _before[i] = _points[i];
    }
}

// Its middle shakes most. By the battle's own chance, as its trap throws again when it is home.
void Chain::ApplyRandomForceToChains(float magnitude)
{
    const int middle = static_cast<int>(_points.size()) / 2;
    for (int i = 0; i + 1 < static_cast<int>(_points.size()); ++i)
    {
        // With eleven points the share is 1 at index 5, 0.8 beside it and 0 at the head. The fixed
        // end is left out.
        const float share = static_cast<float>(std::max(5 - std::abs(middle - i), 0)) * 0.2f;
        Random& random = Battle::Random();
        _points[static_cast<std::size_t>(i)] +=
            Vec2{random.Range(-magnitude, magnitude), random.Range(-magnitude, magnitude)} * share;
    }
}

void Chain::ReturnToOrigin()
{
    _isReturning = true;
    _stiffness = 0.2f;
    _damping = 0.99f;
    ApplyRandomForceToChains(0.2f);
}

bool Chain::IsRetracted() const
{
    constexpr float Near = 0.1f;
    // A chain without points counts as home, but only once it has been told to return.
    return _isReturning && (_points.empty() || Distance(_points.front(), _start) < Near);
}

void Chain::SetAlpha(float alpha) { _line->SetAlpha(alpha); }
