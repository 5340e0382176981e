// What bursts, smokes, splashes and flashes. Whoever asks for an effect forgets it: it ends by
// itself.
#pragma once

#include "battle/lighting/DynamicFieldLight.h"
#include "engine/core/Event.h"

namespace EffectManager
{
enum class Text { Plain, Damage };
void SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds,
                     Text kind = Text::Plain);

void SpawnImpact(Vec2 place, float scale = 1);
void SpawnStoneFragments(Vec2 place, int count, float force);

struct Smoke
{
    int Count;
    float Spread; // units around the place
    float LifeTime, LifeTimeVariance;
    float Speed, SpeedVariance;
    float Size, SizeVariance;
    float RotationSpeed, RotationSpeedVariance; // degrees per second
};
void SpawnExpandingSmoke(Vec2 place, const Smoke& smoke);
void SpawnRadialSmoke(Vec2 place, int count, float radius);

struct Ring // bends the picture behind it
{
    float InitialScale, FinalScale, Duration, Distortion;
    int Order;
};
void SpawnDistortionRing(Vec2 place, const Ring& ring);

// Whoever has a camera on the battle shakes it: by how many units, and how fast that fades, in a
// sixtieth of a second.
inline Event<float, float> CameraShaking;
inline void ShakeCamera(float magnitude, float decay) { CameraShaking.Raise(magnitude, decay); }

struct Flash // seconds
{
    float Duration, AppearDuration, DisappearDuration;
};
void SpawnFieldLight(Vec2 place, float maxRadius, const Flash& flash,
                     const DynamicFieldLight::Glow& glow);

// Shines only by the FieldLightParticles that are given to it, until its owner ends it. None where
// the player wants fewer effects.
DynamicFieldLight* SpawnFieldLightParticle(Vec2 place, float maxRadius,
                                           const DynamicFieldLight::Glow& glow);
} // namespace EffectManager
