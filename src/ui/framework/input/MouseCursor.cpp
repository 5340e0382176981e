/*
 * Gives the running Program a hand for MouseRight and an arrow for any other type; without a
 * Program nothing happens.
 */
#include "ui/framework/input/MouseCursor.h"

#include "engine/program/Program.h"

void MouseCursor::Set(CursorType type)
{
    Program* program = Program::Instance();
    if (!program)
        return;
    if (type == CursorType::MouseRight)
        program->SetCursor("UI/cursor_hand", {0.37f, 0.05f});
    else
        program->SetCursor("UI/cursor_arrow", {0.14f, 0.07f});
}
