// The pictures that stand among the letters: <sprite=0> or $ is the first, <sprite=1> or @ the
// second.
#pragma once

#include "engine/core/Vector.h"

#include <memory>

class Texture;

struct TextIcon
{
    std::shared_ptr<const Texture> Picture; // none: a gap is left
    Rect Uv = {{0, 0}, {1, 1}};

    static void Set(int number, TextIcon icon);
    static const TextIcon& Find(int number);
};
