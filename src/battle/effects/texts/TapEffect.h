// A few motes spring up where the player lets go of something of the interface.
#pragma once

#include "engine/scene/Component.h"

class ParticleSystem;

class TapEffect : public Component
{
public:
    static void Describe(Fields& field);

    void LateUpdate() override;

private:
    Ref<ParticleSystem> _tapParticle;
};
