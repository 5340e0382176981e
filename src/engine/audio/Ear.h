// Where the player listens. It stands on the object of the main camera.
#pragma once

#include "engine/scene/Component.h"

class Ear : public Component
{
public:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Followers; }
};
