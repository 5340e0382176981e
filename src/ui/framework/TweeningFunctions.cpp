/*
 * Turns a progress into a value between a start and an end along a chosen curve. Tween picks the
 * shape, and Out and InOut build the other forms from a curve that begins slowly. Bounce goes the
 * opposite way: its formula is the ending form, and the beginning one is mirrored from it.
 */
#include "ui/framework/TweeningFunctions.h"

#include <algorithm>

namespace
{
float In(int power, float v) { return power == 2 ? v * v : v * v * v; }

// Is 0 at 0 and 1 at 1, but dips below zero between: with an overshoot of 1.70158, v = 0.5 gives
// about -0.09.
float BackIn(float v, float overshoot) { return v * v * ((overshoot + 1) * v - overshoot); }

// Four arcs, each lower than the one before.
float BounceOut(float v)
{
    constexpr float Steepness = 7.5625f, Length = 2.75f;
    constexpr struct
    {
        float End, Middle, Floor;
    } Arcs[] = {{1, 0, 0}, {2, 1.5f, 0.75f}, {2.5f, 2.25f, 0.9375f}, {1e9f, 2.625f, 0.984375f}};
    const auto* arc = Arcs;
    // The last End is so large that the search stays in the table. For v = 0.5 the second arc
    // holds: x is about -0.045, and 7.5625 * x * x + 0.75 is about 0.766.
    while (v >= arc->End / Length)
        ++arc;
    const float x = v - arc->Middle / Length;
    return Steepness * x * x + arc->Floor;
}

// The way there and, mirrored, the way on: both from the curve that begins slowly.
template <class F> float Out(F in, float v) { return 1 - in(1 - v); }
template <class F> float InOut(F in, float v)
{
    return v < 0.5f ? in(2 * v) / 2 : 1 - in(2 - 2 * v) / 2;
}
} // namespace

TweeningFunctions::TweenType TweeningFunctions::GetReverseType(TweenType type)
{
    switch (type)
    {
    case TweenType::EaseInQuad:
        return TweenType::EaseOutQuad;
    case TweenType::EaseOutQuad:
        return TweenType::EaseInQuad;
    case TweenType::EaseInCubic:
        return TweenType::EaseOutCubic;
    case TweenType::EaseOutCubic:
        return TweenType::EaseInCubic;
    case TweenType::EaseInBack:
        return TweenType::EaseOutBack;
    case TweenType::EaseOutBack:
        return TweenType::EaseInBack;
    case TweenType::EaseInBounce:
        return TweenType::EaseOutBounce;
    case TweenType::EaseOutBounce:
        return TweenType::EaseInBounce;
    // The straight line and the InOut curves are symmetric, so each is its own partner.
    default:
        return type;
    }
}

float TweeningFunctions::Tween(TweenType type, float start, float end, float value, bool reverse)
{
    const auto quad = [](float v) { return In(2, v); };
    const auto cubic = [](float v) { return In(3, v); };
    const auto back = [](float v) { return BackIn(v, 1.70158f); };
    // InOut halves the dip. This overshoot dips by about 0.2, which leaves about 0.1, as deep as
    // the plain Back curves.
    const auto wideBack = [](float v) { return BackIn(v, 2.5949094f); };
    const auto bounce = [](float v) { return 1 - BounceOut(1 - v); };
    const auto share = [&](float v) {
        switch (reverse ? GetReverseType(type) : type)
        {
        case TweenType::EaseInQuad:
            return quad(v);
        case TweenType::EaseOutQuad:
            return Out(quad, v);
        case TweenType::EaseInOutQuad:
            return InOut(quad, v);
        case TweenType::EaseInCubic:
            return cubic(v);
        case TweenType::EaseOutCubic:
            return Out(cubic, v);
        case TweenType::EaseInOutCubic:
            return InOut(cubic, v);
        case TweenType::EaseInBack:
            return back(v);
        case TweenType::EaseOutBack:
            return Out(back, v);
        case TweenType::EaseInOutBack:
            return InOut(wideBack, v);
        case TweenType::EaseInBounce:
            return bounce(v);
        case TweenType::EaseOutBounce:
            return BounceOut(v);
        case TweenType::EaseInOutBounce:
            return InOut(bounce, v);
        default:
            return std::clamp(v, 0.f, 1.f);
        }
    };
    // From 10 to 20 at 0.5, EaseInQuad gives 12.5, and reversed 17.5.
    return start + (end - start) * share(value);
}
