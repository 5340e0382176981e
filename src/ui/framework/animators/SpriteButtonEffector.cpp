/*
 * Turns the events of a UIItem into a few fields, from which Update works out tilt, scale and
 * brightness in real time. Hovering in or out restarts one clock, by which the curve for growing
 * or shrinking is read. A release starts a countdown that dims the flash. Awake has to find the
 * item first, as Lean asks it without a check.
 */
#include "ui/framework/animators/SpriteButtonEffector.h"

#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIItem.h"

#include <cmath>

COMPONENT(SpriteButtonEffector, Component, _flashOnClick, _enableSoundEffects, _rotateDegree,
          _scaleCurveHoverIn, _scaleCurveHoverOut, _visual, _item);

namespace
{
constexpr float PressedBrightness = 2, FlashBrightness = 5, FlashTime = 0.3f; // seconds
constexpr float KeptTilt = 0.95f; // after a sixtieth of a second, once it isn't pointed at
} // namespace

void SpriteButtonEffector::Awake()
{
    if (!_visual)
        _visual = &GetObject();
    if (!_item)
        _item = GetObject().GetInParents<UIItem>();
    if (!_item)
        return SetEnabled(false);
    _item->HoverBegan.Add(this, [this] { OnHoverIn(); });
    _item->HoverEnded.Add(this, [this] { OnHoverOut(); });
    _item->Pressed.Add(this, [this] {
        SetBrightness(PressedBrightness);
        if (_enableSoundEffects)
            Sound::Play("button_press");
    });
    _item->Released.Add(this, [this] {
        _flash = _flashOnClick ? FlashTime : 0;
        SetBrightness(_flashOnClick ? FlashBrightness : 1);
    });
}

void SpriteButtonEffector::OnEnable()
{
    // Whatever was left of a flash or a press when it went off is wiped out here.
    _flash = 0;
    SetBrightness(1);
}

void SpriteButtonEffector::SetBrightness(float brightness)
{
    static const ShaderInput Brightness("_Brightness");
    for (Renderer* seen : _visual->GetAllInChildren<Renderer>())
        if (seen->GetLook().Has(Brightness))
            seen->GetLook().Set(Brightness, brightness);
}

void SpriteButtonEffector::ToggleOutline(bool isOn)
{
    static const ShaderInput Thickness("_OutlineThickness");
    for (Renderer* seen : _visual->GetAllInChildren<Renderer>())
        if (seen->GetLook().Has(Thickness))
            seen->GetLook().Set(Thickness, isOn ? 1.f : 0.f);
}

void SpriteButtonEffector::SetOutlineOverride(bool isOn)
{
    // Stays set, so that the hover handlers leave the outline alone from here on.
    _manualOutlineOverride = true;
    ToggleOutline(isOn);
}

void SpriteButtonEffector::OnHoverIn()
{
    _isHovering = true;
    _hoverTime = 0;
    if (!_manualOutlineOverride)
        ToggleOutline(true);
    if (_enableSoundEffects)
        Sound::Play("button_hover");
}

// It shrinks from where it has grown to.
void SpriteButtonEffector::OnHoverOut()
{
    _isHovering = false;
    _hoverTime = 0;
    if (!_manualOutlineOverride)
        ToggleOutline(false);
    // Left at a scale of 1.03, it sinks from there; the fixed 1.05 would make it jump. The curve
    // needs at least one key for this.
    _scaleCurveHoverOut.All.front().Value = _visual->GetTransform().LocalScale().X;
}

Vec2 SpriteButtonEffector::Lean() const
{
    const auto* area = _item->GetObject().GetInChildren<HitArea>();
    const Camera* camera = Camera::Showing(_item->GetObject());
    const auto pixel = Input::PointerPosition();
    if (!area || !camera || !pixel || !area->IsUnderPointer())
        return {};
    const Vec2 place = area->GetTransform().ToLocal(camera->ScreenToWorld(*pixel));
    const Rect box = area->Area();
    // In a box of 2 by 1, a pointer 0.5 to the right of the middle and 0.25 above it gives 0.5
    // both ways.
    const Vec2 way = place - box.Centre(), half = box.Size() / 2;
    return {way.X / half.X, way.Y / half.Y};
}

void SpriteButtonEffector::Update()
{
    const float seconds = Time::Real.Delta;
    _hoverTime += seconds;
    // The power makes the fading independent of the frame rate: a frame of a thirtieth of a second
    // keeps 0.95 * 0.95, as two of a sixtieth do.
    if (_isHovering)
        _tilt = Lean() * _rotateDegree;
    else
        _tilt = _tilt * std::pow(KeptTilt, seconds * 60);
    // Fading alone would only come ever closer to upright; below a hundredth of a degree it is set
    // to it.
    if (_tilt.SquaredLength() < 1e-4f)
        _tilt = {};

    Transform& visual = _visual->GetTransform();
    visual.SetTilt({_tilt.Y, -_tilt.X});
    visual.SetLocalScale((_isHovering ? _scaleCurveHoverIn : _scaleCurveHoverOut).At(_hoverTime));
    if (_flash > 0)
    {
        // Stopping at 0 makes the last step set a brightness of exactly 1. With 0.15 seconds left
        // it is 3, half way from 1 to 5.
        _flash = std::max(_flash - seconds, 0.f);
        SetBrightness(Lerp(1, FlashBrightness, _flash / FlashTime));
    }
}
