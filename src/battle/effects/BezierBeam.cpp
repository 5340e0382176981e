/*
 * Draws a beam as a cubic curve whose ends stay fixed while its two inner points waver with noise;
 * Init must set the way to the end before Update rebuilds the line each frame.
 */
#include "battle/effects/BezierBeam.h"

#include "engine/math/Noise.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/Line.h"

COMPONENT(BezierBeam, Component, _line, _appearTime, _disappearTime, _initialWidth);

void BezierBeam::Init(Vec2 end) { _way = end - GetTransform().Position(); }

static Vec2 PointOn(const Vec2 (&curve)[4], float share)
{
    const Vec2 one = Lerp(curve[0], curve[1], share), other = Lerp(curve[1], curve[2], share),
               last = Lerp(curve[2], curve[3], share);
    // Blending neighbours three times over gives the curve: share 0 is the first point, 1 the
    // last.
    return Lerp(Lerp(one, other, share), Lerp(other, last, share), share);
}

void BezierBeam::Update()
{
    constexpr int Segments = 40;
    constexpr float Waver = 0.1f, WaverSpeed = 3, QuarterTurn = 1.5707964f; // units
    _time += Time::Game.Delta;
    if (_time >= _appearTime + _disappearTime)
        return GetObject().Destroy();
    // Both times are divided by, so they must be above zero.
    const float faded = std::max(_time - _appearTime, 0.0f) / _disappearTime;
    const float grown = std::sin(std::min(_time / _appearTime, 1.0f) * QuarterTurn);
    // After 0.05 s the width is about 0.91, after 0.2 s about 0.71, and at 0.3 s the beam is gone.
    _line->SetWidthMultiplier(Lerp(_initialWidth, 1, grown) * std::cos(faded * QuarterTurn));

    const float when = static_cast<float>(Time::Game.Now) * WaverSpeed;
    const auto waver = [when](float lane) {
        return Vec2{SignedNoise({when, lane}), SignedNoise({lane, when})} * Waver;
    };
    // Lanes 0 and 100 lie far apart in the noise, so the inner points don't move in step.
    const Vec2 curve[] = {{}, _way * 0.3f + waver(0), _way * 0.7f + waver(100), _way};
    std::vector<Vec2> points;
    for (int i = 0; i <= Segments; ++i)
        points.push_back(PointOn(curve, static_cast<float>(i) / Segments));
    _line->SetPoints(std::move(points));
}
