#include "battle/effects/EffectManager.h"

#include "battle/effects/DistortionParticle.h"
#include "battle/effects/ParticleManager.h"
#include "battle/effects/ParticleSystemController.h"
#include "battle/effects/TextEffect.h"
#include "battle/grid/Field.h"
#include "data/GameConstants.h"
#include "data/options/OptionManager.h"
#include "engine/core/Looks.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"

using GameConstants::MoveMultiplier;

namespace
{
constexpr int Some = 1, All = 2; // levels of effects
constexpr float SlowingOfSmoke = 0.5f, VarianceOfSlowing = 0.1f;

bool Shows(int level) { return OptionManager::ParticleLevel() >= level; }

// Effects belong to the battle, or on a map to its screen.
Object* Parent()
{
    if (Field* field = Field::Instance())
        return &field->GetObject();
    return Program::Instance() ? &Program::Instance()->GetWorld().Screen() : nullptr;
}

// What keeps many effects of one kind is made when the first is asked for.
template <class T> T* Keeper()
{
    if (!T::Instance())
        if (Object* parent = Parent())
            parent->AddChild(std::string(NameOfClass<T>())).template Add<T>();
    return T::Instance();
}

float Vary(float variance) { return 1 + Looks::Random().Range(-variance, variance); }

DynamicFieldLight* SpawnLight(const std::string& name, Vec2 place, float maxRadius,
                              const DynamicFieldLight::Glow& glow)
{
    Field* field = Field::Instance();
    return field && Shows(All)
               ? Spawn<DynamicFieldLight>(name, field->GetObject(), place, maxRadius, glow)
               : nullptr;
}
} // namespace

void EffectManager::ShakeCamera(float magnitude, float decay)
{
    if (View)
        View->ShakeCamera(magnitude, decay);
}

void EffectManager::SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds,
                                    Text kind)
{
    if (!View || GameConstants::IsCinematicMode)
        return;
    Object& parent = View->ParentOfTexts();
    const bool isDamage = kind == Text::Damage;
    auto* effect = SpawnAt<TextEffect>(
        isDamage ? "Effect_DamageText" : "Effect_Text", View->FieldToInterface(place), parent, text,
        color, seconds, isDamage ? TextEffect::Motion::Jump : TextEffect::Motion::Rise);
    if (effect)
        effect->GetObject().SetLayer(parent.Layer());
}

void EffectManager::SpawnImpact(Vec2 place, float scale)
{
    ParticleManager* particles = Shows(All) ? Keeper<ParticleManager>() : nullptr;
    if (!particles)
        return;
    SpriteParticle& flash = particles->GetParticle("impact", place);
    flash.Rotation = Looks::Random().Range(0, 60);
    flash.Scale = scale;
    flash.Order = SpriteParticle::OrderInAir;
    flash.LifeTime = 0.05f;
}

void EffectManager::SpawnStoneFragments(Vec2 place, int count, float force, bool wallCollision)
{
    constexpr float Jitter = 0.1f, FadeDuration = 1;
    ParticleManager* particles = Keeper<ParticleManager>();
    Random& random = Looks::Random();
    for (; particles && count > 0; --count)
    {
        const Vec2 jitter = {random.Range(-Jitter, Jitter), random.Range(-Jitter, Jitter)};
        SpriteParticle& stone = particles->GetParticle(
            fmt::format("particle_stone_{}", random.Within(1, 4)), place + jitter);
        stone.IsLit = true;
        stone.VelocityH = random.Direction() * (Vary(0.3f) * force * MoveMultiplier);
        stone.Drag = 1;
        stone.Height = 1;
        stone.VelocityV = Vary(0.3f) * MoveMultiplier;
        stone.Gravity = -25;
        stone.LifeTime = Vary(0.1f) * 6;
        stone.Rotation = random.Range(0, 360);
        stone.RotationSpeed = random.Range(-500, 500);
        stone.ShouldSlideOnFloor = true;
        stone.ShouldCollideWithWall = wallCollision;
        stone.FadeTime = stone.LifeTime - FadeDuration;
        stone.FadeDuration = FadeDuration;
    }
}

void EffectManager::SpawnExpandingSmoke(Vec2 place, const Smoke& smoke)
{
    if (auto* systems = Shows(Some) ? Keeper<ParticleSystemController>() : nullptr)
        systems->Spawn(
            "Effect_ExpandingSmoke", place, smoke.Spread, smoke.Count,
            {.LifeTime = {smoke.LifeTime, smoke.LifeTimeVariance},
             .Speed = {smoke.Speed * MoveMultiplier, smoke.SpeedVariance * MoveMultiplier},
             .Size = {smoke.Size, smoke.SizeVariance},
             .RotationSpeed = {smoke.RotationSpeed, smoke.RotationSpeedVariance},
             .Drag = {SlowingOfSmoke, VarianceOfSlowing}});
}

void EffectManager::SpawnRadialSmoke(Vec2 place, int count, float radius)
{
    if (auto* systems = Shows(Some) ? Keeper<ParticleSystemController>() : nullptr)
        systems->SpawnRadial("Effect_Smoke", place, radius, count,
                             {.LifeTime = {1.5f, 0.1f},
                              .Speed = {0.1f, 0.02f},
                              .Size = {0.06f, 0.015f},
                              .RotationSpeed = {150, 50},
                              .Drag = {0.1f, 0}});
}

void EffectManager::SpawnDistortionRing(Vec2 place, const Ring& ring)
{
    if (Object* parent = Shows(All) ? Parent() : nullptr)
        SpawnAt<DistortionParticle>("Effect_DistortionRing", place, *parent, ring.Distortion,
                                    ring.InitialScale, ring.FinalScale, ring.Duration, ring.Order);
}

void EffectManager::SpawnRubble(Vec2 place)
{
    SpawnStoneFragments(place, 10, 1);
    SpawnImpact(place);
}

void EffectManager::SpawnWallFall(Vec2 place)
{
    SpawnRubble(place);
    SpawnExpandingSmoke(place, {.Count = Looks::Random().Within(2, 3),
                                .Spread = 0.04f,
                                .LifeTime = 0.7f,
                                .LifeTimeVariance = 0.4f,
                                .Speed = 0.1f,
                                .SpeedVariance = 0.05f,
                                .Size = 0.1f,
                                .SizeVariance = 0.05f,
                                .RotationSpeed = 160,
                                .RotationSpeedVariance = 40});
}

void EffectManager::SpawnPortalOpening(Vec2 place)
{
    SpawnExpandingSmoke(place, {.Count = 150,
                                .Spread = 0.5f,
                                .LifeTime = 1.5f,
                                .LifeTimeVariance = 0.6f,
                                .Speed = 0.05f,
                                .SpeedVariance = 0.01f,
                                .Size = 0.2f,
                                .SizeVariance = 0.05f,
                                .RotationSpeed = 160,
                                .RotationSpeedVariance = 40});
    SpawnDistortionRing(
        place,
        {.InitialScale = 0.5f, .FinalScale = 2.5f, .Duration = 0.8f, .Distortion = 5, .Order = 8});
    ShakeCamera(0.3f, 0.006f);
}

void EffectManager::SpawnFieldLight(Vec2 place, float maxRadius, const Flash& flash,
                                    const DynamicFieldLight::Glow& glow)
{
    DynamicFieldLight* light = SpawnLight("DynamicFieldLight", place, maxRadius, glow);
    if (light && flash.Duration > 0)
        light->Flash(flash.Duration, flash.AppearDuration, flash.DisappearDuration);
}

DynamicFieldLight* EffectManager::SpawnFieldLightParticle(Vec2 place, float maxRadius,
                                                          const DynamicFieldLight::Glow& glow)
{
    return SpawnLight("DynamicFieldLight_Particle", place, maxRadius, glow);
}
