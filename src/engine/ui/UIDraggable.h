// Takes a press over from whatever it began on, once it has moved far enough: a list, or what a
// movable camera shows. Then that is no click.
#pragma once

#include "engine/math/Vector.h"

class UIDraggable
{
public:
    virtual ~UIDraggable() = default;

    virtual bool IsDrag(Vec2 way) const = 0; // pixels since the press
    virtual void Hold(Vec2 /*pixel*/) {}
    virtual void DragTo(Vec2 /*pixel*/) {}
    virtual void LetGo() {}
};
