#pragma once

#include "engine/physics/Collider.h"

// Round, whatever the scale: the larger one counts.
class CircleCollider : public Collider
{
public:
    static void Describe(Fields& field);

    float Radius() const { return _radius; }
    void SetRadius(float radius);

protected:
    Shape LocalRoom() const override { return {Offset(), {}, _radius}; }

private:
    float _radius = 0.1f;
};
