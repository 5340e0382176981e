// What the mouse cursor looks like.
#pragma once

enum class CursorType {
    Default,
    MouseRight // there is something to press
};

namespace MouseCursor
{
void Set(CursorType type);
}
