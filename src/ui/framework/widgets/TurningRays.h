// Light behind what has just been won. It turns slowly, also while the battle stands still.
#pragma once

#include "engine/scene/Component.h"

class TurningRays : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Update() override;
};
