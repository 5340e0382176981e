/*
 * Pops a dialog up from nothing and shrinks it away again, with a dark cover fading beside it in a
 * routine of its own. Show switches the object on and Hide's routine switches it off at the end.
 * Both answer an empty Running while _isAnimating is set.
 */
#include "ui/framework/animators/PopupDialog.h"

#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"

#include <cmath>

COMPONENT(PopupDialog);

namespace
{
constexpr float QuarterTurn = 1.57f;
constexpr float ShowTime = 0.3f, CoverTime = 0.2f; // seconds
constexpr float CoverAlpha = 0.6f;
constexpr float Overshoot = 1.05f;
constexpr float HideSpeed = 15, HoldSpeed = 20; // of the scale, a second
} // namespace

void PopupDialog::Describe(Fields& field)
{
    field("dialog", &PopupDialog::_dialogTransform);
    field("blackCover", &PopupDialog::_blackCoverSprite);
}

bool PopupDialog::IsVisible() const { return GetObject().IsSelfActive(); }

void PopupDialog::Scale(float scale) { _dialogTransform->GetTransform().SetLocalScale(scale); }

Running PopupDialog::Show()
{
    if (_isAnimating)
        return {};
    GetObject().SetActive(true);
    if (_blackCoverSprite)
        StartRoutine(Coroutine_ShowCover());
    return StartRoutine(Coroutine_Show());
}

Running PopupDialog::Hide()
{
    if (_isAnimating)
        return {};
    if (_blackCoverSprite)
        StartRoutine(Coroutine_HideCover());
    return StartRoutine(Coroutine_HidePauseMenu());
}

Routine PopupDialog::Coroutine_Show()
{
    _isAnimating = true;
    float scale = 0;
    for (float timer = 0; timer < ShowTime;)
    {
        timer = std::min(timer + Time::Real.Delta, ShowTime);
        // One sine within the other starts fast and lands softly: at half the time the scale is
        // about 0.94, at the end 1.05.
        scale = std::sin(std::sin(QuarterTurn * timer / ShowTime) * QuarterTurn) * Overshoot;
        Scale(scale);
        co_await NextFrame();
    }
    // The dialog stays at 1.05 while this number runs down. The least step of 0.001 s ends the
    // wait even if no time passes.
    for (; scale >= 1; scale -= HoldSpeed * std::max(Time::Real.Delta, 1e-3f))
        co_await NextFrame();
    Scale(1);
    // Cleared before the hook, so that OnShow may call Hide.
    _isAnimating = false;
    OnShow();
}

Routine PopupDialog::Coroutine_HidePauseMenu()
{
    _isAnimating = true;
    for (float scale = 1; scale > 0;)
    {
        // From 1 at 15 a second: about 0.07 s of game time.
        scale = std::max(scale - HideSpeed * Time::Game.Delta, 0.f);
        Scale(scale);
        co_await NextFrame();
    }
    OnHide();
    // This also clears _isAnimating, through OnDisable.
    GetObject().SetActive(false);
}

Routine PopupDialog::Coroutine_ShowCover()
{
    Object& cover = _blackCoverSprite->GetObject();
    if (cover.IsSelfActive())
        co_return;
    cover.SetActive(true);
    for (float timer = 0; timer < CoverTime;)
    {
        timer += Time::Real.Delta;
        _blackCoverSprite->SetColor({0, 0, 0, std::min(timer / CoverTime, 1.f) * CoverAlpha});
        co_await NextFrame();
    }
}

Routine PopupDialog::Coroutine_HideCover()
{
    Object& cover = _blackCoverSprite->GetObject();
    if (!cover.IsSelfActive())
        co_return;
    for (float timer = 0; timer < CoverTime;)
    {
        timer += Time::Real.Delta;
        _blackCoverSprite->SetColor({0, 0, 0, (1 - std::min(timer / CoverTime, 1.f)) * CoverAlpha});
        co_await NextFrame();
    }
    cover.SetActive(false);
}
