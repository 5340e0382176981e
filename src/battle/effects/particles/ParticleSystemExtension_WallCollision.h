// Slows the particles of the system beside it, each by its own drag (its first number), and lets
// them bounce off walls.
#pragma once

#include "engine/scene/Component.h"

class ParticleSystemExtension_WallCollision : public Component
{
public:
    void LateUpdate() override;
};
