// Turns what the window tells into the game's own events.
#pragma once

#include "engine/input/Input.h"

union SDL_Event;

// `size` is the picture's, in pixels; `pixelsPerPoint` differs from 1 on dense screens. Events that
// are no input answer none.
std::optional<InputEvent> ReadWindowEvent(const SDL_Event& event, Vec2 size,
                                          float pixelsPerPoint = 1);
