// Turns what the window tells into the game's own events.
#pragma once

#include "engine/input/Input.h"

class Window;
union SDL_Event;

// Feeds Input with what has happened in the window since the last call. False: the player wants to
// leave.
bool TakeWindowEvents(const Window& window);

// Keys write text only while something asks for it, or else they couldn't be used for playing where
// several of them make one letter.
void SetTyping(bool isOn);

// `size` is the picture's, in pixels; `pixelsPerPoint` differs from 1 on dense screens. Events that
// are no input answer none.
std::optional<InputEvent> ReadWindowEvent(const SDL_Event& event, Vec2 size,
                                          float pixelsPerPoint = 1);

// What the player's own keyboard types where an American one has this sign: "Ö" for a semicolon.
// Empty: for other keys, and where the system can't tell, as with accents that wait for a letter.
std::string SignOn(KeyCode key);
