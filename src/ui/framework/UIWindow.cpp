/*
 * Brings a window in and out by switching its object on and off, while one routine moves or scales
 * the contents and another fades the cover. ShowWindow lets the kind fill the window, then
 * InitWindow notes the height where the contents rest, from which a slide takes its ends.
 * HideWindow runs the same way back, and FinishHide switches the object off at its end. Both share
 * _isAnimating: while it is set they return without starting anything, and the panel hears no
 * clicks.
 */
#include "ui/framework/UIWindow.h"

#include "engine/audio/Sound.h"
#include "engine/core/Log.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/render/Screen.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/ui/UIItem.h"
#include "engine/ui/UIPanel.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/input/ControllerManager.h"

#include <cmath>

COMPONENT(UIWindow);

namespace
{
constexpr float CoverAlpha = 0.6f;
constexpr float CoverShare = 0.7f;    // of the transition's time
constexpr float SlideHeight = 3.8f;   // units: beyond the screen's upper edge
constexpr float OutsideMargin = 40;   // pixels at the left and right where a click closes nothing
constexpr Vec2 CloseButton = {19, 7}; // base pixels from the frame's upper right corner
constexpr float Plaque = 3;           // base pixels below its upper edge
} // namespace

void UIWindow::Describe(Fields& field)
{
    field("contents", &UIWindow::_contentsWindow);
    field("blackCover", &UIWindow::_blackCover);
    field("frame", &UIWindow::_frame);
    field("plaque", &UIWindow::_plaque);
    field("closeButton", &UIWindow::_closeButton);
    field("size", &UIWindow::_size);
    field("transition", &UIWindow::_transitionType);
    field("transitionTime", &UIWindow::_transitionTime);
    field("bounceBackTime", &UIWindow::_bounceBackTime);
    field("slideOverRatio", &UIWindow::_slideOverRatio);
    field("ignoreTimeScale", &UIWindow::_ignoreTimeScale);
    field("closeOnOutsideClick", &UIWindow::_closeOnOutsideClick);
    field("showSound", &UIWindow::_showSound);
    field("hideSound", &UIWindow::_hideSound);
}

void UIWindow::Awake()
{
    if (_size != Vec2{})
        SetSize(_size);
    if (_closeButton)
        _closeButton->Clicked.Add(this, [this] { HideWindow(); });
}

void UIWindow::SetSize(Vec2 size)
{
    _size = size;
    // The parts are placed from the middle. For a size of 200 by 100 the corner is (100, 50), so
    // the close button stands at (81, 43) and the plaque at (0, 47), before both are turned into
    // units.
    const Vec2 corner = size / 2;
    if (_frame)
        _frame->SetSize(size);
    if (_plaque)
        _plaque->GetTransform().SetLocalPosition(Vec2{0, corner.Y - Plaque} / PixelsPerUnit);
    if (_closeButton)
        _closeButton->GetTransform().SetLocalPosition((corner - CloseButton) / PixelsPerUnit);
}

bool UIWindow::IsWindowVisible() const { return IsLiving() && GetObject().IsSelfActive(); }

bool UIWindow::TryHandleBack()
{
    HideWindow();
    return true;
}

// The hook for the first showing comes before: contents that it has moved come to rest there.
void UIWindow::InitWindow()
{
    // Once in a lifetime: a second pass would add another listener to the cover, and could take a
    // height in the middle of a slide for the resting one.
    if (std::exchange(_isWindowInitialized, true))
        return;
    if (_contentsWindow)
        _windowTargetY = _contentsWindow->GetTransform().LocalPosition().Y;
    if (auto* cover = _blackCover ? _blackCover->GetObject().GetComponent<UIItem>() : nullptr;
        cover && _closeOnOutsideClick)
        cover->Clicked.Add(this, [this] { OnClickBlackCover(); });
}

void UIWindow::ShowWindow(float delay, bool useBlackCover)
{
    if (IsWindowVisible() || _isAnimating)
    {
        LogWarning("UIWindow: ShowWindow called on an already active UIWindow. If {} doesn't work, "
                   "let its template be inactive.",
                   GetObject().Name());
        return;
    }
    // Kept for HideWindow, whose fade leaves the cover alone too if this showing went without it.
    _shouldUseBlackCover = useBlackCover;
    ControllerManager::Raise(GetObject());
    GetObject().SetActive(true);
    // The flag is read before InitWindow sets it; the other way round, no showing would count as
    // the first.
    OnInitialize(!_isWindowInitialized);
    InitWindow();
    FadeCover(0, CoverAlpha, delay);
    if (!_contentsWindow)
        return;

    Sound::Play(_showSound);
    const float rest = _windowTargetY;
    if (_transitionType == UITransitionType::Scale)
        StartRoutine(Coroutine_ShowContentsWindow({0, 1}, _transitionTime, delay));
    else if (_transitionType == UITransitionType::Slide)
        StartRoutine(
            Coroutine_ShowContentsWindow({rest + SlideHeight, rest}, _transitionTime, delay));
    else
    {
        // Without a transition both hooks run within this call, and no delay is waited for.
        OnShowStarted();
        OnShowFinished();
    }
}

void UIWindow::HideWindow()
{
    // A window whose object was on from the start may be hidden before any ShowWindow, and the
    // slide below needs its resting height.
    InitWindow();
    if (!IsWindowVisible() || _isAnimating)
        return;
    FadeCover(CoverAlpha, 0, 0);
    if (!_contentsWindow)
        return;

    Sound::Play(_hideSound);
    const float rest = _windowTargetY;
    if (_transitionType == UITransitionType::Scale)
        StartRoutine(Coroutine_HideContentsWindow({1, 0}, _transitionTime));
    else if (_transitionType == UITransitionType::Slide)
        StartRoutine(Coroutine_HideContentsWindow({rest, rest + SlideHeight}, _transitionTime));
    else
        FinishHide();
}

void UIWindow::ShowWithoutTransition(bool recover)
{
    // ShowWindow reads the type before it returns, and with None it starts no routine that would
    // read it later, so the old type can be put back right after.
    const auto before = std::exchange(_transitionType, UITransitionType::None);
    ShowWindow(0, true);
    if (recover)
        _transitionType = before;
}

void UIWindow::HideWindowWithoutTransition(bool recover)
{
    const auto before = std::exchange(_transitionType, UITransitionType::None);
    HideWindow();
    if (recover)
        _transitionType = before;
}

void UIWindow::FinishHide()
{
    // A Scale transition ends at 0. Without this, a later showing with None, which doesn't call
    // Apply, would bring up contents of no size.
    _contentsWindow->GetTransform().SetLocalScale({1, 1});
    GetObject().SetActive(false);
    SetAnimating(false);
    // Comes last, with the object off and the flag cleared, so that a kind can call ShowWindow
    // again from this hook.
    OnHideFinished();
}

// Switched off by others in the middle of it, it can be shown again.
void UIWindow::OnDisable() { SetAnimating(false); }

void UIWindow::SetAnimating(bool isAnimating)
{
    _isAnimating = isAnimating;
    if (auto* panel = GetObject().GetComponent<UIPanel>())
    {
        panel->HearsClicks = !isAnimating;
        // The listener belongs to one hiding. It is taken off at each change of the flag, so none
        // is left over for the next showing.
        panel->PressedInVain.Remove(this);
    }
}

void UIWindow::OnClickBlackCover()
{
    const Rect band = {{OutsideMargin, 0}, {Screen::Size.X - OutsideMargin, Screen::Size.Y}};
    const auto holds = [](const Rect& area, Vec2 point) {
        return point.X >= area.Min.X && point.X < area.Max.X && point.Y >= area.Min.Y &&
               point.Y < area.Max.Y;
    };
    // Without a pointer the place is (0, 0), which is left of the band that begins at 40, so the
    // window stays open.
    const Vec2 place = Input::PointerPosition().value_or(Vec2{});
    if (holds(band, place) && holds(Screen::SafeArea, place))
        HideWindow();
}

// ------------------------------------------------------------------------------- transitions

float UIWindow::Delta() const { return _ignoreTimeScale ? Time::Real.Delta : Time::Game.Delta; }

void UIWindow::Apply(float value)
{
    // A slide changes the height and keeps X; the value is a scale otherwise.
    Transform& contents = _contentsWindow->GetTransform();
    if (_transitionType == UITransitionType::Slide)
        contents.SetLocalPosition({contents.LocalPosition().X, value});
    else
        contents.SetLocalScale({value, value});
}

void UIWindow::FadeCover(float from, float to, float delay)
{
    if (!_blackCover || !_shouldUseBlackCover)
        return;
    // With None the cover gets its last alpha at once. Otherwise it fades for a share of the time,
    // by default 0.7 * 0.4 = 0.28 s, and is done before the contents are.
    if (_transitionType == UITransitionType::None)
        _blackCover->SetAlpha(to);
    else
        StartRoutine(Coroutine_BlackCover(from, to, CoverShare * _transitionTime, delay));
}

Routine UIWindow::Coroutine_BlackCover(float startAlpha, float targetAlpha, float duration,
                                       float delay)
{
    _blackCover->SetAlpha(startAlpha);
    if (delay != 0)
        co_await GameSeconds(delay);
    // The loop ends only after a step beyond the duration, and that step is held to a share of 1,
    // so the last alpha set is the target.
    for (float time = 0; time <= duration;)
    {
        time += Delta();
        _blackCover->SetAlpha(Lerp(startAlpha, targetAlpha, std::min(time / duration, 1.f)));
        co_await NextFrame();
    }
}

Routine UIWindow::Coroutine_ShowContentsWindow(Way way, float duration, float delay)
{
    SetAnimating(true);
    // Set before the delay, or the contents would be seen at rest until it is over.
    Apply(way.Start);
    if (delay != 0)
        co_await GameSeconds(delay);
    OnShowStarted();

    const float swing = duration - _bounceBackTime;
    // By default the swing takes 0.4 - 0.1 = 0.3 s and goes 1.1 of the way: a scale reaches 1.1,
    // and a slide to a rest at 0 reaches -0.38 before it comes back.
    const float over = Lerp(way.Start, way.Target, 1 + _slideOverRatio);
    for (float time = 0; time <= swing;)
    {
        time += Delta();
        const float share = std::clamp(time / swing, 0.f, 1.f);
        // Fast at first, then slowing: at half the time the share is 1 - 0.125 = 0.875 of the way.
        Apply(Lerp(way.Start, over, std::pow(share - 1, 3.f) + 1));
        co_await NextFrame();
    }
    for (float time = 0; time <= _bounceBackTime;)
    {
        time += Delta();
        Apply(Lerp(over, way.Target, std::clamp(time / _bounceBackTime, 0.f, 1.f)));
        co_await NextFrame();
    }
    // The flag is still set here, so a HideWindow called from this hook does nothing after a
    // transition.
    OnShowFinished();
    SetAnimating(false);
}

Routine UIWindow::Coroutine_HideContentsWindow(Way way, float duration)
{
    // Must come before the listener is added, since SetAnimating removes it.
    SetAnimating(true);
    // Who presses something beside it is done with it: it is gone at once.
    if (auto* panel = GetObject().GetComponent<UIPanel>(); panel && _blackCover)
        panel->PressedInVain.Add(this, [this] {
            if (UIPointer::IsOver(_blackCover->GetObject()))
                FinishHide();
        });
    OnHideStarted();
    Apply(way.Start);

    // The mirror of the showing: measured from the target, so a scale from 1 to 0 first grows to
    // 1.1 in the bounce time.
    const float over = Lerp(way.Target, way.Start, 1 + _slideOverRatio);
    for (float time = 0; time <= _bounceBackTime;)
    {
        time += Delta();
        Apply(Lerp(way.Start, over, std::clamp(time / _bounceBackTime, 0.f, 1.f)));
        co_await NextFrame();
    }
    const float swing = duration - _bounceBackTime;
    for (float time = 0; time <= swing;)
    {
        time += Delta();
        // Slow at first, then faster: at half the time it has gone 0.125 of the way.
        Apply(Lerp(over, way.Target, std::pow(std::clamp(time / swing, 0.f, 1.f), 3.f)));
        co_await NextFrame();
    }
    FinishHide();
}
