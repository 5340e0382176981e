/*
 * Emits bursts of particles into named systems, which it spawns on first need and keeps for reuse.
 * Spawn and SpawnRadial build their particles through Make, which draws the values of a Kind;
 * SpawnAlong and SpawnOutwards take the system's own particle and set just its place and velocity.
 * The count of a burst first goes through EffectTools::Thinned, and nothing is emitted when there
 * is no system.
 */
#include "battle/effects/particles/ParticleSystemController.h"

#include "battle/effects/EffectTools.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

namespace
{
// Variance is half the width of the range: a value of 2 with a variance of 0.5 draws from 1.5 to
// 2.5.
float Draw(const ParticleSystemController::Spread& spread)
{
    return Looks::Random().Range(spread.Value - spread.Variance, spread.Value + spread.Variance);
}

Particle Make(ParticleSystem& system, Vec2 place, Vec2 way,
              const ParticleSystemController::Kind& kind)
{
    Particle particle = system.MakeParticle();
    particle.Position = place;
    particle.Velocity = way * Draw(kind.Speed);
    // A wide variance can draw zero or less, hence the lower limit.
    particle.Lifetime = std::max(Draw(kind.LifeTime), 0.01f);
    particle.AngularVelocity =
        Draw(kind.RotationSpeed) * static_cast<float>(Looks::Random().Sign());
    // ParticleSystemExtension_WallCollision reads this first number as the drag, so the slot must
    // stay the same in both places.
    particle.Custom[0] = Draw(kind.Drag);

    // A particle knows its size as a factor on its picture.
    const auto& sprites = system.GetEmitter().Sprites;
    // A wanted width of 0.5 on a picture 0.25 wide gives the factor 2. Without sprites there is no
    // front() to measure, and 0.01 keeps the division valid.
    const float width = sprites.empty() ? 0.01f : sprites.front().Frame().FullPlace.Size().X;
    const float size = std::max(Draw(kind.Size), 0.f) / width;
    particle.StartSize = {size, size};
    return particle;
}
} // namespace

ParticleSystem* ParticleSystemController::SystemOf(const std::string& name)
{
    Ref<ParticleSystem>& system = _systems[name];
    // The leading :: is needed because the member Spawn hides the free function of that name.
    if (!system)
        system = ::Spawn<ParticleSystem>(name, GetObject());
    return system.Get();
}

void ParticleSystemController::Spawn(const std::string& name, Vec2 place, float spread, int count,
                                     const Kind& kind)
{
    ParticleSystem* system = SystemOf(name);
    for (int i = EffectTools::Thinned(count); system && i > 0; --i)
    {
        const Vec2 way = Looks::Random().Direction();
        system->Emit(Make(*system, place + Looks::Random().InUnitDisc() * spread, way, kind));
    }
}

void ParticleSystemController::SpawnRadial(const std::string& name, Vec2 centre, float radius,
                                           int count, const Kind& kind)
{
    ParticleSystem* system = SystemOf(name);
    for (int i = EffectTools::Thinned(count); system && i > 0; --i)
    {
        const Vec2 way = Looks::Random().Direction();
        Particle particle = Make(*system, centre + way * radius, way, kind);
        particle.StartColor.A *= 0.8f;
        system->Emit(particle);
    }
}

void ParticleSystemController::SpawnAlong(const std::string& name, Vec2 place, float spread,
                                          int count, Vec2 direction, float angle,
                                          const Spread& speed)
{
    ParticleSystem* system = SystemOf(name);
    Random& random = Looks::Random();
    for (int i = EffectTools::Thinned(count); system && i > 0; --i)
    {
        Particle particle = system->MakeParticle();
        particle.Position = place + random.InUnitDisc() * spread;
        // The angle is the whole opening: 60 turns the direction by at most 30 to either side.
        particle.Velocity = direction.Turned(random.Range(-angle, angle) / 2) * Draw(speed);
        system->Emit(particle);
    }
}

void ParticleSystemController::SpawnOutwards(const std::string& name, Vec2 centre, float spread,
                                             int count, const Spread& speed)
{
    ParticleSystem* system = SystemOf(name);
    for (int i = EffectTools::Thinned(count); system && i > 0; --i)
    {
        const Vec2 offset = Looks::Random().InUnitDisc() * spread;
        Particle particle = system->MakeParticle();
        particle.Position = centre + offset;
        particle.Velocity = offset * Draw(speed);
        system->Emit(particle);
    }
}
