#pragma once

#include "engine/physics/Collider.h"

// Always upright: it follows quarter turns of its object, and ignores what is between them.
class BoxCollider : public Collider
{
public:
    static void Describe(Fields& field);

    Vec2 Size() const { return _size; }
    void SetSize(Vec2 size);

protected:
    Shape LocalRoom() const override { return {Offset(), _size * 0.5f, 0}; }

private:
    Vec2 _size{0.32f, 0.32f};
};
