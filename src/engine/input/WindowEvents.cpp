#include "engine/input/WindowEvents.h"

#include "engine/render/Window.h"

#include <SDL.h>

#include <cctype>

namespace
{
bool IsTyping = false;

// All but letters, digits and what stands in a row as they do.
constexpr struct
{
    SDL_Scancode Place;
    KeyCode Key;
} Others[] = {
    {SDL_SCANCODE_0, KeyCode::Alpha0},
    {SDL_SCANCODE_BACKSPACE, KeyCode::Backspace},
    {SDL_SCANCODE_TAB, KeyCode::Tab},
    {SDL_SCANCODE_RETURN, KeyCode::Return},
    {SDL_SCANCODE_PAUSE, KeyCode::Pause},
    {SDL_SCANCODE_ESCAPE, KeyCode::Escape},
    {SDL_SCANCODE_SPACE, KeyCode::Space},
    {SDL_SCANCODE_APOSTROPHE, KeyCode::Quote},
    {SDL_SCANCODE_COMMA, KeyCode::Comma},
    {SDL_SCANCODE_MINUS, KeyCode::Minus},
    {SDL_SCANCODE_PERIOD, KeyCode::Period},
    {SDL_SCANCODE_SLASH, KeyCode::Slash},
    {SDL_SCANCODE_SEMICOLON, KeyCode::Semicolon},
    {SDL_SCANCODE_NONUSBACKSLASH, KeyCode::Less},
    {SDL_SCANCODE_EQUALS, KeyCode::Equals},
    {SDL_SCANCODE_LEFTBRACKET, KeyCode::LeftBracket},
    {SDL_SCANCODE_BACKSLASH, KeyCode::Backslash},
    {SDL_SCANCODE_RIGHTBRACKET, KeyCode::RightBracket},
    {SDL_SCANCODE_GRAVE, KeyCode::BackQuote},
    {SDL_SCANCODE_DELETE, KeyCode::Delete},
    {SDL_SCANCODE_KP_0, KeyCode::Keypad0},
    {SDL_SCANCODE_KP_PERIOD, KeyCode::KeypadPeriod},
    {SDL_SCANCODE_KP_DIVIDE, KeyCode::KeypadDivide},
    {SDL_SCANCODE_KP_MULTIPLY, KeyCode::KeypadMultiply},
    {SDL_SCANCODE_KP_MINUS, KeyCode::KeypadMinus},
    {SDL_SCANCODE_KP_PLUS, KeyCode::KeypadPlus},
    {SDL_SCANCODE_KP_ENTER, KeyCode::KeypadEnter},
    {SDL_SCANCODE_UP, KeyCode::UpArrow},
    {SDL_SCANCODE_DOWN, KeyCode::DownArrow},
    {SDL_SCANCODE_RIGHT, KeyCode::RightArrow},
    {SDL_SCANCODE_LEFT, KeyCode::LeftArrow},
    {SDL_SCANCODE_INSERT, KeyCode::Insert},
    {SDL_SCANCODE_HOME, KeyCode::Home},
    {SDL_SCANCODE_END, KeyCode::End},
    {SDL_SCANCODE_PAGEUP, KeyCode::PageUp},
    {SDL_SCANCODE_PAGEDOWN, KeyCode::PageDown},
    {SDL_SCANCODE_CAPSLOCK, KeyCode::CapsLock},
    {SDL_SCANCODE_RSHIFT, KeyCode::RightShift},
    {SDL_SCANCODE_LSHIFT, KeyCode::LeftShift},
    {SDL_SCANCODE_RCTRL, KeyCode::RightControl},
    {SDL_SCANCODE_LCTRL, KeyCode::LeftControl},
    {SDL_SCANCODE_RALT, KeyCode::RightAlt},
    {SDL_SCANCODE_LALT, KeyCode::LeftAlt},
    {SDL_SCANCODE_APPLICATION, KeyCode::Menu},
};

bool IsLetter(int typed) { return typed >= SDLK_a && typed <= SDLK_z; }

// As it is printed on keys.
int Capital(int letter)
{
    const auto isIn = [letter](int first, int last) { return letter >= first && letter <= last; };
    if (isIn(0xE0, 0xFE) || isIn(0x430, 0x44F)) // "ö", "ж"
        return letter - 0x20;
    return isIn(0x450, 0x45F) ? letter - 0x50 : letter; // "ё"
}

// Letters go by what the key types, so that Q is Q on every keyboard. Where keys type other
// alphabets or signs, and for all else, their place counts.
KeyCode ReadKey(const SDL_Keysym& key)
{
    if (IsLetter(key.sym))
        return static_cast<KeyCode>(key.sym);
    const int place = key.scancode;
    const auto along = [&](KeyCode first, int from) {
        return static_cast<KeyCode>(static_cast<int>(first) + place - from);
    };
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z)
        return along(KeyCode::A, SDL_SCANCODE_A);
    if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9)
        return along(KeyCode::Alpha1, SDL_SCANCODE_1);
    if (place >= SDL_SCANCODE_F1 && place <= SDL_SCANCODE_F12)
        return along(KeyCode::F1, SDL_SCANCODE_F1);
    if (place >= SDL_SCANCODE_KP_1 && place <= SDL_SCANCODE_KP_9)
        return along(KeyCode::Keypad1, SDL_SCANCODE_KP_1);

    for (const auto& other : Others)
        if (other.Place == place)
            return other.Key;
    return KeyCode::None;
}

std::optional<PointerButton> ReadButton(int button)
{
    switch (button)
    {
    case SDL_BUTTON_LEFT:
        return PointerButton::Left;
    case SDL_BUTTON_RIGHT:
        return PointerButton::Right;
    case SDL_BUTTON_MIDDLE:
        return PointerButton::Middle;
    default:
        return {};
    }
}
} // namespace

std::optional<InputEvent> ReadWindowEvent(const SDL_Event& event, Vec2 size, float pixelsPerPoint)
{
    using Kind = InputEvent::Kind;
    const auto place = [&](int x, int y) { // the middle of a pixel, counted from below
        return Vec2{(static_cast<float>(x) + 0.5f) * pixelsPerPoint,
                    size.Y - (static_cast<float>(y) + 0.5f) * pixelsPerPoint};
    };
    InputEvent read{Kind::PointerMoved};
    switch (event.type)
    {
    case SDL_MOUSEMOTION:
        read.Position = place(event.motion.x, event.motion.y);
        read.IsFromFinger = event.motion.which == SDL_TOUCH_MOUSEID;
        return read;
    case SDL_MOUSEBUTTONDOWN:
    case SDL_MOUSEBUTTONUP:
    {
        const auto button = ReadButton(event.button.button);
        if (!button)
            return {};
        read.What =
            event.type == SDL_MOUSEBUTTONDOWN ? Kind::PointerPressed : Kind::PointerReleased;
        read.Button = *button;
        read.Position = place(event.button.x, event.button.y);
        read.IsFromFinger = event.button.which == SDL_TOUCH_MOUSEID;
        return read;
    }
    case SDL_MOUSEWHEEL:
        read.What = Kind::WheelTurned;
        read.Wheel = event.wheel.preciseY;
        if (event.wheel.direction == SDL_MOUSEWHEEL_FLIPPED)
            read.Wheel = -read.Wheel;
        return read;
    case SDL_KEYDOWN:
    case SDL_KEYUP:
        read.What = event.type == SDL_KEYDOWN ? Kind::KeyPressed : Kind::KeyReleased;
        read.Key = ReadKey(event.key.keysym);
        if (event.key.repeat || read.Key == KeyCode::None)
            return {};
        return read;
    case SDL_TEXTINPUT:
        read.What = Kind::TextTyped;
        read.Text = event.text.text;
        return read;
    case SDL_FINGERDOWN:
    case SDL_FINGERMOTION:
    case SDL_FINGERUP:
        read.What = event.type == SDL_FINGERDOWN ? Kind::FingerPressed
                    : event.type == SDL_FINGERUP ? Kind::FingerReleased
                                                 : Kind::FingerMoved;
        read.Position = {event.tfinger.x * size.X, (1 - event.tfinger.y) * size.Y};
        read.Finger = 1 + static_cast<int>(event.tfinger.fingerId & 0xFFFF); // 0 is the mouse
        return read;
    case SDL_WINDOWEVENT:
        if (event.window.event == SDL_WINDOWEVENT_LEAVE)
            read.What = Kind::PointerLeft;
        else if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST)
            read.What = Kind::FocusLost;
        else
            return {};
        return read;
    default:
        return {};
    }
}

bool TakeWindowEvents(const Window& window)
{
    if (static_cast<bool>(SDL_IsTextInputActive()) != IsTyping)
        IsTyping ? SDL_StartTextInput() : SDL_StopTextInput();
    int width = 0, height = 0;
    SDL_GetWindowSize(window.Handle(), &width, &height);
    const Vec2 size{static_cast<float>(window.Width()), static_cast<float>(window.Height())};
    const float pixelsPerPoint = width > 0 ? size.X / static_cast<float>(width) : 1;
    bool isOpen = true;
    for (SDL_Event event; SDL_PollEvent(&event);)
        if (event.type == SDL_QUIT)
            isOpen = false;
        else if (const auto read = ReadWindowEvent(event, size, pixelsPerPoint))
            Input::Feed(*read);
    return isOpen;
}

void SetTyping(bool isOn) { IsTyping = isOn; }

std::string SignOn(KeyCode key)
{
    constexpr int LastCyrillic = 0x52F; // our letters reach as far
    if (key >= KeyCode::Delete || !std::ispunct(static_cast<int>(key)))
        return "";
    for (const auto& other : Others)
        if (const int sign = SDL_GetKeyFromScancode(other.Place);
            other.Key == key && sign > SDLK_SPACE && sign <= LastCyrillic && !IsLetter(sign))
            return sign == SDLK_BACKQUOTE ? "~" : SDL_GetKeyName(Capital(sign));
    return "";
}
