/*
 * Lets a ball drift, swell and burst. LeaveBehind spawns it with what Init takes, Update moves it
 * until the fuse has run out, and Explode shows the burst, hurts those around and destroys the
 * ball. What decides about damage is rolled with the battle's random numbers, what is only seen
 * with those for looks.
 */
#include "battle/traps/beams/Projectile_EnergyBall.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/control/hits/Hits.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Projectile_EnergyBall, VisualObject, _range, _firstScale, _lastScale);

void Projectile_EnergyBall::LeaveBehind(Vec2 place, Vec2 velocity, float damage,
                                        const EffectSourceContext& source)
{
    // Without a template no ball is left, and the caller isn't told.
    if (const Template* ball = PrefabManager::GetProjectilePrefab(ProjectileType::EnergyBall))
        ball->SpawnAt<Projectile_EnergyBall>(place, Battle::Instance()->ParentOfShots(), source,
                                             damage, velocity);
}

void Projectile_EnergyBall::Init(EffectSourceContext source, float damage, Vec2 velocity)
{
    _source = std::move(source);
    _damage = damage;
    _velocity = velocity;
    // Between 1.5 * 0.8 = 1.2 and 2 * 1.2 = 2.4 seconds, with the middle likelier than the ends.
    _fuseTime = Battle::Random().Range(1.5f, 2) * Battle::Random().Range(0.8f, 1.2f);
    _spin = Looks::Random().Range(30, 45) * static_cast<float>(Looks::Random().Sign());
    MainSprite()->SetScale(_firstScale);
}

void Projectile_EnergyBall::Update()
{
    const float seconds = Time::Game.Delta;
    // While the game's time stands still, the size would otherwise go on trembling.
    if (seconds <= 0)
        return;
    _time += seconds;
    const float share = std::min(_time / _fuseTime, 1.0f);
    MainSprite()->SetScale(Lerp(_firstScale, _lastScale, EaseOut(share)) *
                           Looks::Random().Range(0.9f, 1.1f));
    GetTransform().SetLocalRotation(GetTransform().LocalRotation() + _spin * seconds);
    // The drift slows evenly to nothing at the end of the fuse, so the ball covers about half of
    // velocity times fuse: 1 unit a second over 2 seconds makes 1 unit.
    SetPosition(Position() + _velocity * ((1 - share) * seconds));
    if (_time > _fuseTime)
        Explode();
}

void Projectile_EnergyBall::Explode()
{
    const Vec2 place = Position();
    EffectManager::SpawnAnimatedStationaryParticle(place, "ExplosionEnergy",
                                                   {.Rotation = Looks::Random().Range(0, 360)});
    EffectManager::SpawnDistortionRing(
        place,
        {.InitialScale = 0.2f, .FinalScale = 1.5f, .Duration = 0.2f, .Distortion = 1, .Order = 9});
    EffectManager::SpawnFieldLight(place, 1, {0.2f, 0.05f, 0.15f},
                                   {.Additive = {}, .Intensity = 0.3f});
    EffectManager::SpawnLongSpark(place, {.Count = 6, .Speed = 2, .SpeedVariance = 0.5f});
    Sound::Play("barrage_explosion", place, 0.8f, Looks::Random().Range(0.8f, 1.2f));

    // The stat is read at the burst, so what changed while the ball drifted counts too.
    const float range = _range * Battle::Stats().Factor(StatType::ExplosionRange);
    // Only the layer of ground units is asked; those who fly are spared.
    for (HittableObject& target :
         Hits<HittableObject>(Physics::InCircle(place, range, MaskOf(Layer::GroundUnit))))
    {
        if (target.IsDead())
            continue;
        // The damage goes out under the source that the ball has held since Init, so no trap is
        // needed for it here.
        Trap::Deal(target, {.Damage = _damage,
                            .HitPosition = place,
                            .DamageSourceIndex = _source.DamageSourceIndex(),
                            .SourceContext = _source});
    }
    GetObject().Destroy();
}
