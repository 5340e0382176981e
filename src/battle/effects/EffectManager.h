// What bursts, smokes, splashes and flashes. Whoever asks for an effect forgets it: it ends by
// itself, and shows only as far as the player wants effects (OptionManager::ParticleLevel).
#pragma once

#include "battle/effects/IBattleView.h"
#include "battle/lighting/DynamicFieldLight.h"

namespace EffectManager
{
// Set by whoever has a camera on the battle. Without one nothing shakes, and no text is shown.
inline Ref<IBattleView> View;
void ShakeCamera(float magnitude, float decay);

enum class Text { Plain, Damage };
void SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds,
                     Text kind = Text::Plain);

void SpawnImpact(Vec2 place, float scale = 1);
void SpawnStoneFragments(Vec2 place, int count, float force = 2.5f, bool wallCollision = true);

struct Smoke
{
    int Count;
    float Spread; // units around the place
    float LifeTime, LifeTimeVariance;
    float Speed, SpeedVariance;
    float Size, SizeVariance;                   // units across
    float RotationSpeed, RotationSpeedVariance; // degrees per second
};
void SpawnExpandingSmoke(Vec2 place, const Smoke& smoke);
void SpawnRadialSmoke(Vec2 place, int count, float radius);

struct Ring // bends the picture behind it
{
    float InitialScale, FinalScale; // units across
    float Duration, Distortion;
    int Order;
};
void SpawnDistortionRing(Vec2 place, const Ring& ring);

// Put together of the above, as several things need them.
void SpawnRubble(Vec2 place); // something solid broke
void SpawnWallFall(Vec2 place);
void SpawnPortalOpening(Vec2 place);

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
