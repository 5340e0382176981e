// What the player does with mouse, fingers and keys. Events are fed by the window or by a script;
// the game reads one state a frame.
#pragma once

#include "engine/input/Keys.h"
#include "engine/math/Vector.h"

#include <optional>
#include <string>
#include <vector>

ENUM(PointerButton, Left, Right, Middle, Count);

// Something that happened. Places are pixels from the bottom left.
struct InputEvent
{
    enum class Kind {
        PointerMoved,
        PointerLeft, // the window
        PointerPressed,
        PointerReleased,
        WheelTurned,
        KeyPressed,
        KeyReleased,
        TextTyped,
        FingerPressed,
        FingerMoved,
        FingerReleased,
        FocusLost // whatever was held is let go
    };
    Kind What;
    Vec2 Position = {};
    PointerButton Button = PointerButton::Left;
    float Wheel = 0; // notches, away from the player is positive
    KeyCode Key = KeyCode::None;
    std::string Text = {};
    int Finger = 0;
    bool IsFromFinger = false; // a pointer that only follows a finger
};

class Input
{
public:
    static void Feed(InputEvent event);
    static void BeginFrame(); // what was fed holds from now on, or as much as fits into one frame
    static void Reset();      // nothing is held, nothing was fed

    // None outside the window: then all that is hovered stays as it is.
    static std::optional<Vec2> PointerPosition();
    static bool IsPointerFinger();                // the pointer only follows a finger
    static bool IsPressed(PointerButton button);  // went down in this frame
    static bool IsHeld(PointerButton button);     // also in the frame of the quickest click
    static bool IsReleased(PointerButton button); // came up in this frame
    static float Wheel();

    // The mouse is a finger as well while its left button is held: number 0.
    struct Touch
    {
        enum class Phase { Began, Moved, Rested, Ended };
        int Finger;
        Vec2 Position, Change; // since the last frame
        Phase State;
    };
    static const std::vector<Touch>& Touches();
    static float Pinch(); // how much two fingers, or the wheel, zoom in this frame; 1: not at all

    static bool IsPressed(KeyCode key); // went down in this frame; repeats don't count
    static bool IsHeld(KeyCode key);
    static KeyCode PressedKey(); // any that went down in this frame, or none
    static bool IsShiftHeld() { return IsHeld(KeyCode::LeftShift) || IsHeld(KeyCode::RightShift); }
    static bool IsControlHeld()
    {
        return IsHeld(KeyCode::LeftControl) || IsHeld(KeyCode::RightControl);
    }
    static const std::string& TypedText();

    // The player has turned to another window in this frame: what is released was not meant to be.
    static bool HasLostFocus();
};
