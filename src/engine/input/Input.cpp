#include "engine/input/Input.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <utility>

namespace
{
constexpr float ZoomOfNotch = 1.1f;

// Which of some things are down, and which went down or came up in this frame.
template <std::size_t Count> struct Switches
{
    std::bitset<Count> Pressed, Held, Released;

    void Press(std::size_t which)
    {
        Pressed[which] = Pressed[which] || !Held[which];
        Held[which] = true;
    }
    void Release(std::size_t which)
    {
        Released[which] = Released[which] || Held[which];
        Held[which] = false;
    }
    void ReleaseAll()
    {
        Released |= Held;
        Held.reset();
    }
    void BeginFrame()
    {
        Pressed.reset();
        Released.reset();
    }
};

struct State
{
    std::optional<Vec2> Pointer;
    bool IsPointerFinger = false;
    Switches<static_cast<std::size_t>(PointerButton::Count)> Buttons;
    Switches<static_cast<std::size_t>(KeyCode::Count)> Keys;
    KeyCode PressedKey = KeyCode::None;
    float Wheel = 0;
    std::string Text;
    std::vector<Input::Touch> Touches;
    bool HasLostFocus = false;
};

// Stored bindings may hold any number.
bool IsKnown(KeyCode key) { return key > KeyCode::None && key < KeyCode::Count; }

State Now;
std::vector<InputEvent> Fed;

using Touch = Input::Touch;

Touch* FindTouch(int finger)
{
    for (Touch& touch : Now.Touches)
        if (touch.Finger == finger && touch.State != Touch::Phase::Ended)
            return &touch;
    return nullptr;
}

void BeginTouch(int finger, Vec2 position)
{
    if (!FindTouch(finger))
        Now.Touches.push_back({finger, position, {}, Touch::Phase::Began});
}

void MoveTouch(int finger, Vec2 position)
{
    if (Touch* touch = FindTouch(finger))
    {
        touch->Change += position - touch->Position;
        touch->Position = position;
        if (touch->State == Touch::Phase::Rested)
            touch->State = Touch::Phase::Moved;
    }
}

void EndTouch(int finger)
{
    if (Touch* touch = FindTouch(finger))
        touch->State = Touch::Phase::Ended;
}

void LetGo()
{
    Now.HasLostFocus = true;
    Now.Buttons.ReleaseAll();
    Now.Keys.ReleaseAll();
    for (Touch& touch : Now.Touches)
        touch.State = Touch::Phase::Ended;
}

void Apply(const InputEvent& event)
{
    using Kind = InputEvent::Kind;
    const auto button = static_cast<std::size_t>(event.Button);
    const auto key = static_cast<std::size_t>(event.Key);
    const bool isTouch = event.Button == PointerButton::Left && !event.IsFromFinger;
    switch (event.What)
    {
    case Kind::PointerMoved:
        Now.Pointer = event.Position;
        Now.IsPointerFinger = event.IsFromFinger;
        if (!event.IsFromFinger)
            MoveTouch(0, event.Position);
        break;
    case Kind::PointerLeft:
        Now.Pointer.reset();
        break;
    case Kind::PointerPressed:
        Now.Pointer = event.Position;
        Now.IsPointerFinger = event.IsFromFinger;
        Now.Buttons.Press(button);
        if (isTouch)
            BeginTouch(0, event.Position);
        break;
    case Kind::PointerReleased:
        Now.Pointer = event.Position;
        Now.Buttons.Release(button);
        if (isTouch)
        {
            MoveTouch(0, event.Position);
            EndTouch(0);
        }
        break;
    case Kind::WheelTurned:
        Now.Wheel += event.Wheel;
        break;
    case Kind::KeyPressed:
        if (!IsKnown(event.Key))
            break;
        if (!Now.Keys.Held[key])
            Now.PressedKey = event.Key;
        Now.Keys.Press(key);
        break;
    case Kind::KeyReleased:
        if (IsKnown(event.Key))
            Now.Keys.Release(key);
        break;
    case Kind::TextTyped:
        Now.Text += event.Text;
        break;
    case Kind::FingerPressed:
        BeginTouch(event.Finger, event.Position);
        break;
    case Kind::FingerMoved:
        MoveTouch(event.Finger, event.Position);
        break;
    case Kind::FingerReleased:
        MoveTouch(event.Finger, event.Position);
        EndTouch(event.Finger);
        break;
    case Kind::FocusLost:
        LetGo();
        break;
    }
}

// In a long frame much may have come together. Whoever asks what is held, and where the hand is,
// must not miss a quick click or the end of a drag: what goes down stays down for a frame, and is
// let go where the last one has seen it. And a click is meant for what lies under it: where the
// pointer goes on to belongs to the next frame, and so does the next press.
std::size_t CountForOneFrame()
{
    using Kind = InputEvent::Kind;
    constexpr float Tremble = 8; // pixels; a click isn't dragged
    bool isAnyPressed = false;
    std::optional<Vec2> clicked;
    for (std::size_t i = 0; i < Fed.size(); ++i)
    {
        const InputEvent& event = Fed[i];
        const auto is = [&](auto... kinds) { return ((event.What == kinds) || ...); };
        const bool isClick = is(Kind::PointerPressed, Kind::PointerReleased);
        const bool isLetGo =
            is(Kind::PointerReleased, Kind::KeyReleased, Kind::FingerReleased, Kind::FocusLost);
        const bool isDropped = i > 0 && is(Kind::PointerReleased) && Now.Pointer &&
                               Distance(event.Position, *Now.Pointer) > Tremble;
        const bool isElsewhere = clicked && event.Position != *clicked;
        if ((isLetGo && isAnyPressed) || isDropped || (is(Kind::PointerPressed) && clicked) ||
            (isElsewhere && (isClick || is(Kind::PointerMoved))))
            return i;
        if (isClick)
            clicked = event.Position;
        isAnyPressed |= is(Kind::PointerPressed, Kind::KeyPressed, Kind::FingerPressed);
    }
    return Fed.size();
}
} // namespace

void Input::Feed(InputEvent event) { Fed.push_back(std::move(event)); }

void Input::BeginFrame()
{
    Now.Buttons.BeginFrame();
    Now.Keys.BeginFrame();
    Now.PressedKey = KeyCode::None;
    Now.Wheel = 0;
    Now.Text.clear();
    Now.HasLostFocus = false;
    std::erase_if(Now.Touches,
                  [](const Touch& touch) { return touch.State == Touch::Phase::Ended; });
    for (Touch& touch : Now.Touches)
    {
        touch.State = Touch::Phase::Rested;
        touch.Change = {};
    }
    const auto rest = Fed.begin() + static_cast<std::ptrdiff_t>(CountForOneFrame());
    std::for_each(Fed.begin(), rest, Apply);
    Fed.erase(Fed.begin(), rest);
}

void Input::Reset()
{
    Now = {};
    Fed.clear();
}

std::optional<Vec2> Input::PointerPosition() { return Now.Pointer; }
bool Input::IsPointerFinger() { return Now.IsPointerFinger; }
bool Input::IsPressed(PointerButton button)
{
    return Now.Buttons.Pressed[static_cast<std::size_t>(button)];
}
bool Input::IsHeld(PointerButton button)
{
    return Now.Buttons.Held[static_cast<std::size_t>(button)];
}
bool Input::IsReleased(PointerButton button)
{
    return Now.Buttons.Released[static_cast<std::size_t>(button)];
}
float Input::Wheel() { return Now.Wheel; }
const std::vector<Input::Touch>& Input::Touches() { return Now.Touches; }

float Input::Pinch()
{
    if (Now.Touches.size() == 2)
    {
        const Touch &one = Now.Touches[0], &other = Now.Touches[1];
        const float before = Distance(one.Position - one.Change, other.Position - other.Change);
        return before > 1 ? Distance(one.Position, other.Position) / before : 1;
    }
    return std::pow(ZoomOfNotch, Now.Wheel);
}

bool Input::IsPressed(KeyCode key)
{
    return IsKnown(key) && Now.Keys.Pressed[static_cast<std::size_t>(key)];
}
bool Input::IsHeld(KeyCode key)
{
    return IsKnown(key) && Now.Keys.Held[static_cast<std::size_t>(key)];
}
KeyCode Input::PressedKey() { return Now.PressedKey; }
const std::string& Input::TypedText() { return Now.Text; }
bool Input::HasLostFocus() { return Now.HasLostFocus; }
