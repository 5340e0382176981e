/*
 * Keeps an object at an edge of the screen, or stretches it, whatever shape the screen has. The
 * smaller ratio of screen to base size tells how many pixels a base pixel takes; what is left
 * along the other axis is the surplus, and an edge lies half of it further out. Place works this
 * out on Awake and again on each resize, and takes back its last move and scale as it applies the
 * new ones.
 */
#include "engine/ui/UIAnchor.h"

#include "engine/render/Screen.h"
#include "engine/scene/Template.h"

#include <cmath>

COMPONENT(UIAnchor);

namespace
{
Vec2 PixelsPerAxis()
{
    return {Screen::Size.X / UIAnchor::BaseScreen.X, Screen::Size.Y / UIAnchor::BaseScreen.Y};
}

// What the screen shows beyond the base screen on both sides together, in base pixels.
Vec2 Surplus()
{
    // A screen of 2400 × 1080 has ratios of 3.75 and 3. Divided by the smaller one they are 1.25
    // and 1, so the surplus is 0.25 * 640 = 160 base pixels across and none in height. At least
    // one axis has none.
    const Vec2 ratio = PixelsPerAxis() / UIAnchor::PixelsPerBasePixel();
    return {std::max(ratio.X - ratio.Y, 0.f) * UIAnchor::BaseScreen.X,
            std::max(ratio.Y - ratio.X, 0.f) * UIAnchor::BaseScreen.Y};
}

// Expects a whole number. Half of an even one is whole, so edges fall on whole base pixels: 161
// becomes 162, and its half 81.
float MakeEven(float whole) { return std::fmod(whole, 2.f) == 0 ? whole : whole + 1; }

// A hair above a whole number is that number: the ratios are not exact.
float RoundUp(float value) { return std::ceil(value - 0.001f); }

Vec2 EvenSurplus()
{
    const Vec2 surplus = Surplus();
    return {MakeEven(RoundUp(surplus.X)), MakeEven(RoundUp(surplus.Y))};
}
} // namespace

void UIAnchor::Describe(Fields& field)
{
    field("horizontalAlign", &UIAnchor::_horizontalAlign);
    field("verticalAlign", &UIAnchor::_verticalAlign);
    field("applySafeZone", &UIAnchor::ApplySafeZone);
    field("offsetX", &UIAnchor::OffsetX);
    field("offsetY", &UIAnchor::OffsetY);
    // A copy starts at a position that is moved and scaled already. With these two it takes that
    // back first, and isn't shifted twice.
    field("moved", &UIAnchor::_moved); // for copies
    field("scaled", &UIAnchor::_scaled);
}

float UIAnchor::PixelsPerBasePixel()
{
    const Vec2 ratio = PixelsPerAxis();
    return std::min(ratio.X, ratio.Y);
}

Vec2 UIAnchor::CalcOffset(UIHorizontalAnchorType horizontal, UIVerticalAnchorType vertical)
{
    const Vec2 half = EvenSurplus() / 2;
    return {horizontal == UIHorizontalAnchorType::Right  ? half.X
            : horizontal == UIHorizontalAnchorType::Left ? -half.X
                                                         : 0,
            vertical == UIVerticalAnchorType::Top      ? half.Y
            : vertical == UIVerticalAnchorType::Bottom ? -half.Y
                                                       : 0};
}

float UIAnchor::CalcScreenHeight()
{
    // Rounds to the nearest, while the edges round up: a surplus of 80.4 adds 80 here, but 82 in
    // EvenSurplus.
    return (BaseScreen.Y + MakeEven(std::nearbyint(Surplus().Y))) / PixelsPerUnit;
}

int UIAnchor::CalcSafeZoneLeft()
{
    // 132 covered pixels at 3 per base pixel are 44; parts of one round up, so that nothing stays
    // covered.
    return static_cast<int>(RoundUp(Screen::SafeArea.Min.X / PixelsPerBasePixel()));
}

int UIAnchor::CalcSafeZoneRight()
{
    return static_cast<int>(
        RoundUp((Screen::Size.X - Screen::SafeArea.Max.X) / PixelsPerBasePixel()));
}

void UIAnchor::Awake()
{
    Place();
    Screen::Resized.Add(this, [this] { Place(); });
}

void UIAnchor::Place()
{
    using Horizontal = UIHorizontalAnchorType;
    using Vertical = UIVerticalAnchorType;
    const Vec2 offset = CalcOffset(_horizontalAlign, _verticalAlign);
    const auto inset = [&](int safe) { return ApplySafeZone ? static_cast<float>(safe) : 0.f; };
    // The inset points inwards, hence plus at the left and minus at the right. With None or
    // UpScale an offset keeps the value it was given.
    if (_horizontalAlign == Horizontal::Left)
        OffsetX = offset.X + inset(CalcSafeZoneLeft());
    else if (_horizontalAlign == Horizontal::Right)
        OffsetX = offset.X - inset(CalcSafeZoneRight());
    if (_verticalAlign == Vertical::Top || _verticalAlign == Vertical::Bottom)
        OffsetY = offset.Y;

    // Whoever is stretched along one axis alone keeps its shape.
    const Vec2 surplus = EvenSurplus();
    const bool isWidened = _horizontalAlign == Horizontal::UpScale;
    const bool isHeightened = _verticalAlign == Vertical::UpScale;
    const float wider = isWidened ? surplus.X / BaseScreen.X + 1 : 1;
    const float higher = isHeightened ? surplus.Y / BaseScreen.Y + 1 : 1;
    // With a surplus of 160 across, widening alone gives 1.25 on both axes. If both are stretched,
    // each axis has its own factor.
    const Vec2 scale = {isWidened ? wider : higher, isHeightened ? higher : wider};

    Transform& place = GetTransform();
    const Vec2 move = Vec2{OffsetX, OffsetY} / PixelsPerUnit;
    // Works relative to the last move and scale, so what others did to the position in between is
    // kept. The factors are at least 1, so dividing by the old one is defined.
    place.SetLocalPosition(place.LocalPosition() + move - _moved);
    place.SetLocalScale(place.LocalScale() * scale * Vec2{1 / _scaled.X, 1 / _scaled.Y});
    _moved = move;
    _scaled = scale;
}
