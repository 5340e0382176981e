/*
 * Lets somebody speak in a bubble, one text after the other, at a fixed place in the field or over
 * the familiar's head. Showing starts a routine that types each text, waits for a press and
 * shrinks the bubble away, and at the end tells the caller that all is read. Meanwhile each late
 * update places the visible bubble anew, from the field position that both share.
 */
#include "ui/battle/panels/lessons/UI_SpeechBubble.h"

#include "battle/units/heroes/Familiar.h"
#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "engine/text/TextMesh.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IBattleView.h"

#include <cmath>

COMPONENT(UI_SpeechBubble, Component, _background, _text, _cursor, _arrow, _backgroundMargin);

static constexpr float TailLength = 0.065f; // units, from the frame to its middle

void UI_SpeechBubble::Awake()
{
    if (Claim(*this))
        Hide();
}

// Whatever was being said is broken off, and its onRead isn't called any more.
void UI_SpeechBubble::Show(std::vector<std::string> texts, Vec2 place, std::function<void()> onRead,
                           float startDelay, Vec2 anchor)
{
    Hide();
    _speaker = nullptr;
    _inFieldPosition = place;
    _anchor = anchor;
    StartRoutine(Coroutine_Speak(std::move(texts), std::move(onRead), startDelay));
}

static Vec2 OverHead(const Familiar& familiar)
{
    constexpr Vec2 Above = {0, 0.24f}; // units
    return familiar.Position() + Above;
}

// Without a familiar nothing is shown and onRead is never called, so nobody may count on it.
void UI_SpeechBubble::ShowOnFamiliar(std::vector<std::string> texts, std::function<void()> onRead,
                                     float startDelay, Vec2 anchor)
{
    const Familiar* familiar = Familiar::Instance();
    if (!familiar)
        return;
    Show(std::move(texts), OverHead(*familiar), std::move(onRead), startDelay, anchor);
    // Only after Show, which clears the speaker.
    _speaker = familiar;
}

void UI_SpeechBubble::Hide()
{
    StopRoutines();
    _background->GetObject().SetActive(false);
}

// Also false during the start delay, before the first text is there.
bool UI_SpeechBubble::IsVisible() const { return _background->GetObject().IsSelfActive(); }

// Unless somebody asks whether to skip the lesson, or the menu is open: then that is meant.
static bool IsPressed()
{
    constexpr std::array Keys = {KeyCode::Space, KeyCode::Return, KeyCode::KeypadEnter};
    const IControllerWindow* window = ControllerManager::TopWindow();
    return !MessageBox::CurrentMessageBox() && (!window || window->LetsKeysThrough()) &&
           (Input::IsPressed(PointerButton::Left) ||
            std::ranges::any_of(Keys, [](KeyCode key) { return Input::IsPressed(key); }));
}

// The texts are taken by value, as the routine outlives the call that started it. An empty list
// goes straight to onRead.
Routine UI_SpeechBubble::Coroutine_Speak(std::vector<std::string> texts,
                                         std::function<void()> onRead, float startDelay)
{
    constexpr double Rest = 0.2;      // seconds before one may go on
    constexpr float Shrinking = 0.2f; // seconds
    if (startDelay > 0)
        co_await GameSeconds(startDelay);
    for (const std::string& text : texts)
    {
        ShowText(text);
        // A frame passes first, so that the press that led to this text doesn't skip its typing,
        // too.
        for (co_await NextFrame(); _text->IsTyping(); co_await NextFrame())
        {
            if (IsPressed())
                _text->SkipTyping();
            Chatter();
        }
        // Keeps a hasty second press after skipping from closing a text that has only just
        // appeared in full.
        co_await RealSeconds(Rest);
        _cursor->SetActive(true);
        do
            co_await NextFrame();
        while (!IsPressed());
        _cursor->SetActive(false);
        for (Passage way(Time::Real, Shrinking); way.GoesOn(); co_await NextFrame())
        {
            // Squared, it shrinks fast at first: halfway the scale is 0.25. It stops at 0.01 and
            // never reaches zero.
            const float left = 1 - way;
            _background->GetTransform().SetLocalScale(std::max(left * left, 0.01f));
        }
    }
    // Hidden before onRead is called, so the caller finds the bubble gone.
    _background->GetObject().SetActive(false);
    if (onRead)
        onRead();
}

// Whole and even numbers of pixels keep the frame sharp.
static float EvenPixels(float units)
{
    // 13.4 becomes 13 and then 14, while 12.4 becomes 12 and stays. Half of it is a whole number
    // again.
    const float pixels = std::nearbyint(units * PixelsPerUnit);
    return std::fmod(pixels, 2.0f) == 0 ? pixels : pixels + 1;
}

void UI_SpeechBubble::ShowText(const std::string& text)
{
    constexpr float Above = 0.06f;            // units
    constexpr Vec2 CursorAt = {-0.1f, 0.09f}; // units from the lower right corner
    _text->SetText(text);
    const Vec2 room = _text->LocalBounds().Size() + _backgroundMargin;
    const Vec2 size = {EvenPixels(room.X), EvenPixels(room.Y)};
    const Vec2 half = size / (2 * PixelsPerUnit);
    _background->SetSize(size);
    _background->GetTransform().SetLocalScale(1);
    _background->GetObject().SetActive(true);
    // Only the height is final here; PlaceBubble moves the tail sideways and keeps this height.
    _arrow->GetTransform().SetLocalPosition({0, -half.Y - TailLength});
    _cursor->GetTransform().SetLocalPosition(Vec2{half.X, -half.Y} + CursorAt);
    _cursor->SetActive(false);
    // The bubble starts a little too high and sinks into place in LateUpdate, within 0.1 seconds.
    _inFieldPositionOffset = Above;
    _text->Type();
    PlaceBubble();
}

void UI_SpeechBubble::Chatter()
{
    constexpr float LeastPause = 0.07f, MostPause = 0.12f; // seconds
    if (Time::Real.Now < _nextVoice)
        return;
    Random& chance = Looks::Random();
    _nextVoice = Time::Real.Now + chance.Range(LeastPause, MostPause);
    Sound::Play("familiar_voice_" + std::to_string(chance.Within(1, 4)), 1, 1.5f);
}

// At the screen's edge the bubble stays on it, and its tail points to the speaker.
void UI_SpeechBubble::PlaceBubble()
{
    constexpr float Corner = 0.12f; // units
    const IBattleView* view = IBattleView::Present.Get();
    if (!view)
        return;
    // In units and at the present scale, so that a shrinking bubble stays at its tail.
    const Vec2 half =
        _background->Size() / (2 * PixelsPerUnit) * _background->GetTransform().LocalScale();
    const Vec2 point = view->FieldToInterface(_inFieldPosition + Vec2{0, _inFieldPositionOffset});
    // With an anchor of {0, -1} the lower edge is two tail lengths above the point, and the tail's
    // middle halfway between them.
    Vec2 place = point - half * _anchor + Vec2{0, 2 * TailLength};
    place = place + view->WayIntoView({place - half, place + half});
    GetTransform().SetPosition({std::nearbyint(place.X * PixelsPerUnit) / PixelsPerUnit,
                                std::nearbyint(place.Y * PixelsPerUnit) / PixelsPerUnit});
    // Keeps the tail off the rounded ends: half a width of 0.5 lets it go 0.38 either way. Zero at
    // least, as clamp needs its limits in order.
    const float reach = std::max(half.X - Corner, 0.0f);
    Transform& arrow = _arrow->GetTransform();
    arrow.SetLocalPosition({std::clamp(point.X - place.X, -reach, reach), arrow.LocalPosition().Y});
}

void UI_SpeechBubble::LateUpdate()
{
    constexpr float Settling = 0.6f; // units a second
    if (!IsVisible())
        return;
    _inFieldPositionOffset =
        std::max(_inFieldPositionOffset - Settling * static_cast<float>(Time::Real.Delta), 0.0f);
    if (_speaker)
        _inFieldPosition = OverHead(*_speaker);
    PlaceBubble();
}
