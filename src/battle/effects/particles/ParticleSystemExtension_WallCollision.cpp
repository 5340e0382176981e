#include "battle/effects/particles/ParticleSystemExtension_WallCollision.h"

#include "battle/effects/particles/SpriteParticle.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(ParticleSystemExtension_WallCollision);

void ParticleSystemExtension_WallCollision::LateUpdate()
{
    const float seconds = Time::Game.Delta;
    auto* system = GetObject().GetComponent<ParticleSystem>();
    if (!system || seconds <= 0)
        return;
    for (Particle& particle : system->Particles())
    {
        const float speed = particle.Velocity.Length();
        if (speed > 0)
            particle.Velocity *= std::max(0.f, speed - seconds * particle.Custom[0]) / speed;
        BounceOffWalls(particle.Position, particle.Velocity);
    }
}
