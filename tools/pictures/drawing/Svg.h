// Pieces of SVG, put together as text.
#pragma once

#include "engine/math/Vector.h"

#include <string>

std::string Digits(float value); // at most two behind the point

// Moves, turns (clockwise), scales and fades what is inside.
std::string Placed(const std::string& inside, Vec2 at, float turn = 0, Vec2 scale = {1, 1},
                   float opacity = 1);

// One drawing on its way: its shapes, and what they refer to by name.
struct Drawing
{
    std::string Definitions, Shapes;

    // Keeps a piece that is shown several times, and answers how to show it.
    std::string Keep(const std::string& piece);
    std::string Glow(const std::string& colour); // a soft round fill

private:
    int _kept = 0;
};
