#include "battle/effects/EffectManager.h"

#include "battle/grid/Field.h"
#include "data/options/OptionManager.h"
#include "engine/core/Looks.h"
#include "engine/program/Program.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/ParticleSystem.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"

namespace
{
// Effects stand in the battle, or on the screen of a map.
Object* Parent()
{
    if (Field* field = Field::Instance())
        return &field->GetObject();
    return Program::Instance() ? &Program::Instance()->GetWorld().Screen() : nullptr;
}

// One system for each kind of particles, as long as the scene lasts.
ParticleSystem* SystemOf(const std::string& name)
{
    static OrderedMap<std::string, Ref<ParticleSystem>> systems;
    Object* parent = Parent();
    if (!parent || OptionManager::ParticleLevel() == 0)
        return nullptr;
    Ref<ParticleSystem>& system = systems[name];
    if (!system)
        system = Spawn<ParticleSystem>(name, *parent);
    return system.Get();
}

DynamicFieldLight* SpawnLight(const std::string& name, Vec2 place, float maxRadius,
                              const DynamicFieldLight::Glow& glow)
{
    constexpr int AllEffects = 2;
    Field* field = Field::Instance();
    return field && OptionManager::ParticleLevel() >= AllEffects
               ? Spawn<DynamicFieldLight>(name, field->GetObject(), place, maxRadius, glow)
               : nullptr;
}

float Vary(float value, float variance)
{
    return Looks::Random().Range(value - variance, value + variance);
}
} // namespace

// A number or a word that rises and fades.
class TextEffect : public Component
{
public:
    static void Describe(Fields& field)
    {
        field("rise", &TextEffect::_rise);
        field("mesh", &TextEffect::_mesh);
    }
    void Init(const std::string& text, Color color, float seconds)
    {
        _mesh->SetText(text);
        _mesh->SetColor(color);
        StartRoutine(Coroutine_Rise(seconds));
    }

private:
    Routine Coroutine_Rise(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += Time::Real.Delta)
        {
            GetTransform().Move({0, _rise * Time::Real.Delta / seconds});
            _mesh->SetAlpha(std::min(1.f, 2 * (1 - passed / seconds)));
            co_await NextFrame();
        }
        GetObject().Destroy();
    }

    float _rise = 0.16f; // units in all
    Ref<TextMesh> _mesh;
};
COMPONENT(TextEffect);

// Grows and bends the picture behind it less and less.
class DistortionRing : public Component
{
public:
    static void Describe(Fields& field) { field("sprite", &DistortionRing::_sprite); }
    void Init(const EffectManager::Ring& ring)
    {
        _sprite->SetOrder(ring.Order);
        StartRoutine(Coroutine_Grow(ring));
    }

private:
    Routine Coroutine_Grow(EffectManager::Ring ring)
    {
        for (float time = 0; time < ring.Duration; time += Time::Game.Delta)
        {
            const float share = time / ring.Duration;
            _sprite->SetScale(Lerp(ring.InitialScale, ring.FinalScale, share));
            _sprite->GetLook().Set("_BumpAmt", ring.Distortion * (1 - share));
            co_await NextFrame();
        }
        GetObject().Destroy();
    }

    Ref<Sprite> _sprite;
};
COMPONENT(DistortionRing);

// Plays one clip and is gone.
class OneShotClip : public Component
{
protected:
    void Start() override
    {
        if (auto* animator = GetObject().GetComponent<Animator>())
            animator->AddCompleted(this, [this] { GetObject().Destroy(); });
    }
};
COMPONENT(OneShotClip);

void EffectManager::SpawnTextEffect(const std::string& text, Vec2 place, Color color, float seconds,
                                    Text kind)
{
    if (Object* parent = Parent())
        SpawnAt<TextEffect>(kind == Text::Damage ? "Effect_DamageText" : "Effect_Text", place,
                            *parent, text, color, seconds);
}

void EffectManager::SpawnImpact(Vec2 place, float scale)
{
    Object* parent = Parent();
    if (auto* impact = parent ? SpawnAt<OneShotClip>("Effect_Impact", place, *parent) : nullptr)
        impact->GetTransform().SetLocalScale(scale);
}

void EffectManager::SpawnStoneFragments(Vec2 place, int count, float force)
{
    ParticleSystem* stones = SystemOf("Effect_StoneFragments");
    for (; stones && count > 0; --count)
    {
        Particle stone = stones->MakeParticle();
        stone.Position = place;
        stone.Velocity *= force;
        stones->Emit(stone);
    }
}

void EffectManager::SpawnExpandingSmoke(Vec2 place, const Smoke& smoke)
{
    ParticleSystem* system = SystemOf("Effect_Smoke");
    for (int i = 0; system && i < smoke.Count; ++i)
    {
        const Vec2 way = Looks::Random().InUnitDisc();
        Particle puff = system->MakeParticle();
        puff.Position = place + way * smoke.Spread;
        puff.Velocity = way.Normalized() * Vary(smoke.Speed, smoke.SpeedVariance);
        puff.Lifetime = Vary(smoke.LifeTime, smoke.LifeTimeVariance);
        const float size =
            Vary(smoke.Size, smoke.SizeVariance) * 5; // the picture is a fifth of a unit
        puff.StartSize = {size, size};
        puff.AngularVelocity = Vary(smoke.RotationSpeed, smoke.RotationSpeedVariance);
        system->Emit(puff);
    }
}

void EffectManager::SpawnRadialSmoke(Vec2 place, int count, float radius)
{
    ParticleSystem* system = SystemOf("Effect_Smoke");
    for (int i = 0; system && i < count; ++i)
    {
        const Vec2 way =
            Vec2{1, 0}.Turned(360.f * static_cast<float>(i) / static_cast<float>(count));
        Particle puff = system->MakeParticle();
        puff.Position = place + way * radius;
        puff.Velocity = way * 0.15f;
        system->Emit(puff);
    }
}

void EffectManager::SpawnDistortionRing(Vec2 place, const Ring& ring)
{
    if (Object* parent = Parent())
        SpawnAt<DistortionRing>("Effect_DistortionRing", place, *parent, ring);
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
