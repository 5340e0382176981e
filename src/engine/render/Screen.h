// What the player looks at, in pixels. Known also where there is no window.
#pragma once

#include "engine/core/Event.h"
#include "engine/math/Vector.h"

// Written by the Window alone.
struct Screen
{
    static inline Vec2 Size = {1280, 720};
    static inline Rect SafeArea = {{0, 0}, {1280, 720}}; // not covered by the system; from below
    static inline Event<> Resized;
};
