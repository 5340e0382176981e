// Smoke, embers and sparks: many small pictures that keep to their few systems.
#include "battle/effects/EffectTools.h"
#include "data/GameConstants.h"
#include "engine/audio/Sound.h"

using namespace EffectTools;
using GameConstants::MoveMultiplier;

namespace
{
// Turns a Smoke into what a particle system takes, each pair being a value and its variance.
// `pace` multiplies the speed and its variance alike, so their proportion stays. Systems() is
// asked only once the level allows it, so a player without effects doesn't cause the controller to
// be made here.
void Puff(const char* system, Vec2 place, const EffectManager::Smoke& smoke, float pace,
          int level = Some)
{
    if (auto* systems = Shows(level) ? Systems() : nullptr)
        systems->Spawn(system, place, smoke.Spread, smoke.Count,
                       {.LifeTime = {smoke.LifeTime, smoke.LifeTimeVariance},
                        .Speed = {smoke.Speed * pace, smoke.SpeedVariance * pace},
                        .Size = {smoke.Size, smoke.SizeVariance},
                        .RotationSpeed = {smoke.RotationSpeed, smoke.RotationSpeedVariance},
                        .Drag = {0.5f, 0.1f}});
}

// Handed to the system as it stands: unlike the smoke that goes through Puff, its speed isn't
// multiplied by MoveMultiplier.
constexpr ParticleSystemController::Kind Ringlet = {.LifeTime = {1.5f, 0.1f},
                                                    .Speed = {0.1f, 0.02f},
                                                    .Size = {0.06f, 0.015f},
                                                    .RotationSpeed = {150, 50},
                                                    .Drag = {0.1f, 0}};
constexpr ParticleSystemController::Kind Rising = {.LifeTime = {0.7f, 0.2f},
                                                   .Speed = {0.01f, 0.02f},
                                                   .Size = {0.1f, 0.03f},
                                                   .RotationSpeed = {20, 20},
                                                   .Drag = {0.1f, 0}};

// Stands for a moment and shrinks away, or spreads to its last size, over walls as well.
void Stand(Vec2 place, int count, float seconds, float speed, float opacity, float least,
           float most, float last = 0)
{
    // No particle level is asked here, so callers that want one must check it themselves. Without
    // a manager the loop doesn't run at all.
    ParticleManager* particles = Particles();
    for (int i = 0; particles && i < count; ++i)
    {
        // One direction serves both the offset and the velocity, so each puff drifts away from the
        // middle and never across it.
        const Vec2 way = Looks::Random().Direction();
        SpriteParticle& puff = particles->GetParticle(fmt::format("system_smoke_{}", Within(0, 3)),
                                                      place + way * 0.02f);
        puff.Tint = {0.92f, 0.88f, 0.82f, opacity};
        puff.IsLit = true;
        // A speed of 0, as SpawnSmallSmoke passes, leaves the puff where it is.
        puff.VelocityH = way * (speed * Vary(0.1f) * MoveMultiplier);
        puff.Drag = 0.1f;
        puff.LifeTime = Vary(0.1f) * seconds;
        puff.Order = SpriteParticle::OrderInAir;
        puff.Scale = 0;
        puff.RotationSpeed = Range(-300, 300);
        // Puffs that shrink to nothing are held by walls; those with a last size spread over them.
        // The exact comparison works because 0 comes straight from the default argument.
        puff.ShouldCollideWithWall = last == 0;
        // The first growth takes the puff from nothing to a size between `least` and `most`, the
        // second to `last`: 0 shrinks it away, while the 2 of a destroyed tomb makes it grow on
        // from about 1.3.
        puff.Growths = {{{0, 0.1f, Range(least, most)}, {0.5f, 1, last}, {}}};
        // The fade takes the last second: 1.5 seconds start it at 0.5. Below one second it starts
        // at 0, and the life ends before the fade is complete. It is counted from the nominal
        // `seconds`, not from the varied lifetime.
        puff.FadeTime = std::max(seconds - 1, 0.f);
        puff.FadeDuration = 1;
    }
}
} // namespace

// This and the next three pass MoveMultiplier as pace, so a Smoke's speed is given in the units
// that other movement here uses before scaling.
void EffectManager::SpawnSmoke(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_Smoke", place, smoke, MoveMultiplier);
}
void EffectManager::SpawnExpandingSmoke(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_ExpandingSmoke", place, smoke, MoveMultiplier);
}
void EffectManager::SpawnBlackSmoke(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_BlackSmoke", place, smoke, MoveMultiplier);
}
void EffectManager::SpawnBloodSmoke(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_BloodSmoke", place, smoke, MoveMultiplier);
}
// Embers, flames and lightning sparks pass a pace of 1: their speeds reach the system unscaled.
void EffectManager::SpawnEmber(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_Ember", place, smoke, 1);
}
void EffectManager::SpawnFlame(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_Flame", place, smoke, 1);
}
void EffectManager::SpawnLightningSpark(Vec2 place, const Smoke& smoke)
{
    Puff("Effect_LightningSpark", place, smoke, 1);
}

void EffectManager::SpawnSimpleSmoke(Vec2 place, int count)
{
    // Needs All, whereas Puff is content with Some. The speed goes in unscaled.
    if (auto* systems = Shows(All) ? Systems() : nullptr)
        systems->Spawn("Effect_Smoke", place, 0.1f, count,
                       {.LifeTime = {2.5f, 0.5f},
                        .Speed = {0.55f, 0.2f},
                        .Size = {0.1f, 0.04f},
                        .RotationSpeed = {180, 60},
                        .Drag = {0.8f, 0.1f}});
}

void EffectManager::SpawnRadialSmoke(Vec2 place, int count, float radius)
{
    if (auto* systems = Shows(Some) ? Systems() : nullptr)
        systems->SpawnRadial("Effect_Smoke", place, radius, count, Ringlet);
}

void EffectManager::SpawnHighSmoke(Vec2 place, float spread, int count)
{
    // Asks for no particle level; a caller that cares has to check before, as
    // SpawnTrapConstructionSmoke does.
    if (auto* systems = Systems())
        systems->Spawn("Effect_HighSmoke", place, spread, count, Rising);
}

void EffectManager::SpawnTrapConstructionSmoke(Vec2 place, int count)
{
    // SpawnRadialSmoke would check this by itself, but SpawnHighSmoke wouldn't, and the rising
    // half would show alone.
    if (!Shows(Some))
        return;
    // Both halves get the full count, so 10 asks for 10 in the ring and 10 rising.
    SpawnRadialSmoke(place, count, 0.128f);
    SpawnHighSmoke(place, 0.176f, count);
}

void EffectManager::SpawnSmallSmoke(Vec2 place, int count, float seconds)
{
    Stand(place, count, seconds, 0, 0.8f, 0.3f, 0.4f);
}

void EffectManager::SpawnBeamTrapOverheatSmoke(Vec2 place, int count)
{
    Stand(place, count, 1.5f, 0.3f, 0.8f, 0.3f, 0.4f);
}

void EffectManager::SpawnTombDestructionSmoke(Vec2 place)
{
    // The number is drawn once, as the loop counts down from it; in a condition it would be drawn
    // again each round. Every puff gets its own centre 0.15 away, and a last size of 2, which lets
    // it pass over walls.
    for (int i = Within(3, 5); i > 0; --i)
        Stand(place + Looks::Random().Direction() * 0.15f, 1, 1.5f, 0.4f, 0.7f, 1.3f, 1.4f, 2);
}

void EffectManager::SpawnBurnEffect(Vec2 place)
{
    constexpr Vec2 Feet = {0, -0.06f}; // flames lick up from there, and leave the face free
    // Stricter than the Some that Puff asks for. As burning repeats this again and again, it is
    // among the first things to go when effects are reduced.
    if (!Shows(All))
        return;
    // A rotation of 0 with a variance of 90 gives the flames no common sense of turning.
    SpawnFlame(place + Feet, {.Count = 2,
                              .Spread = 0.07f,
                              .LifeTime = 0.3f,
                              .LifeTimeVariance = 0.1f,
                              .Speed = 0.01f,
                              .SpeedVariance = 0.02f,
                              .Size = 0.1f,
                              .SizeVariance = 0.03f,
                              .RotationSpeed = 0,
                              .RotationSpeedVariance = 90});
    SpawnEmber(place, {.Count = 1,
                       .Spread = 0.02f,
                       .LifeTime = 1,
                       .LifeTimeVariance = 0.2f,
                       .Speed = 0,
                       .SpeedVariance = 0.02f,
                       .Size = 0.03f,
                       .SizeVariance = 0.01f,
                       .RotationSpeed = 0,
                       .RotationSpeedVariance = 10});
}

// ---------------------------------------------------------------------------------------- sparks

static void Emit(const char* system, Vec2 place, const EffectManager::Spray& spray, float speed)
{
    // The direction is normalized, so its length has no influence on speed. The variance is a
    // share and becomes units here: a speed of 2 with 0.3 varies by 0.6. `spray.Speed` isn't read,
    // so callers must settle the usual speed first.
    if (auto* systems = Shows(Some) ? Systems() : nullptr)
        systems->SpawnAlong(system, place, spray.Spread, spray.Count, spray.Direction.Normalized(),
                            spray.Angle, {speed, speed * spray.SpeedVariance});
}

void EffectManager::SpawnLongSpark(Vec2 place, const EffectManager::Spray& spray)
{
    ::Emit("Effect_LongSpark", place, spray, spray.Speed > 0 ? spray.Speed : 2);
}

void EffectManager::SpawnBloodSquirt(Vec2 place, const EffectManager::Spray& spray)
{
    constexpr float Narrow = 10; // degrees
    EffectManager::Spray squirt = spray;
    // Caps the angle without widening it: the default 360 becomes 10, while 5 stays 5.
    squirt.Angle = std::min(spray.Angle, Narrow);
    ::Emit("Effect_BloodSquirt", place, squirt, spray.Speed > 0 ? spray.Speed : 1);
}

// At a speed of 0 the variance is 0 too, being a share of it. The direction and the full circle
// come from Spray's defaults.
void EffectManager::SpawnLightningArc(Vec2 place, int count, float spread)
{
    ::Emit("Effect_LightningArc", place, {.Count = count, .Spread = spread}, 0);
}
void EffectManager::SpawnGlitter(Vec2 place, int count, float spread)
{
    ::Emit("Effect_Glitter", place, {.Count = count, .Spread = spread}, 0);
}
// Unlike the two above it moves: 0.4, varied by 0.12 through the default share of 0.3.
void EffectManager::SpawnArcaneMatter(Vec2 place, int count, float spread)
{
    ::Emit("Effect_ArcaneMatter", place, {.Count = count, .Spread = spread}, 0.4f);
}

void EffectManager::SpawnMovingWallParticle(Vec2 place, const EffectManager::Spray& spray)
{
    // Both effects below need Some anyway; checking here spares the loop and its random numbers.
    if (!Shows(Some))
        return;
    const Vec2 along = spray.Direction.Normalized(), across = along.Turned(90);
    // Smoke and sparks both derive from this speed: the usual 0.5 gives 0.31 for the smoke and
    // 0.15 for the sparks.
    const float speed = spray.Speed > 0 ? spray.Speed : 0.5f;
    for (int i = 0; i < spray.Count; ++i)
    {
        // One point on the wall's front, up to 0.16 to either side, shared by the puff and the
        // sparks of this round. Both are then set back a little against the movement.
        const Vec2 edge = place + across * Range(-0.16f, 0.16f);
        SpawnExpandingSmoke(edge - along * 0.04f, {.Count = 1,
                                                   .Spread = 0,
                                                   .LifeTime = 0.5f,
                                                   .LifeTimeVariance = 0.1f,
                                                   .Speed = speed * 0.62f,
                                                   .SpeedVariance = 0.01f,
                                                   .Size = 0.1f,
                                                   .SizeVariance = 0.03f});
        // Two sparks a round, so a Count of 4 makes 4 puffs and 8 sparks. The middle turns by up
        // to 30 degrees and the span adds 15 to each side, so they leave within 45 degrees of the
        // wall's way. Their speed is above 0, which keeps SpawnLongSpark from putting in its own
        // 2.
        SpawnLongSpark(edge - along * 0.02f, {.Count = 2,
                                              .Direction = along.Turned(Range(-30, 30)),
                                              .Angle = 30,
                                              .Speed = speed * 0.3f});
    }
}
