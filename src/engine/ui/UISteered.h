// Takes the arrows itself while it, or something below it, has the focus: a slider, a card that is
// aimed.
#pragma once

#include "engine/math/Vector.h"

class UISteered
{
public:
    virtual bool Steer(Vec2 direction) = 0; // false: the focus moves on

protected:
    ~UISteered() = default;
};
