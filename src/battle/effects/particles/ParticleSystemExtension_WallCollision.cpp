#include "battle/effects/particles/SpriteParticle.h"
#include "engine/scene/Component.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

// Slows the particles of the system beside it, each by its own drag (its first number), and lets
// them bounce off walls.
class ParticleSystemExtension_WallCollision : public Component
{
public:
    void LateUpdate() override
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
};
COMPONENT(ParticleSystemExtension_WallCollision);
