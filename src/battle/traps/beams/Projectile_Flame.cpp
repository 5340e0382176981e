/*
 * Moves and fades a single flame. For the first half second it keeps its speed and size; after
 * that each frame takes a share of both, and its end leaves one ember behind. Touching a living
 * unit does no more than pass the news on with TellOfHit.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Unit.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

// A tongue of fire. It hurts nobody by itself: whoever blew it says what becomes of those it
// touches.
class Projectile_Flame : public Projectile
{
public:
    void Init(Flight flight) override
    {
        constexpr float Unevenness = 0.01f; // so that none always covers another
        SetZOffset(Looks::Random().Range(-Unevenness, Unevenness));
        Projectile::Init(std::move(flight));
    }

protected:
    void Fly(float seconds) override
    {
        // The shares compound from frame to frame: one of 0.02 seconds leaves 95% of the speed and
        // 98% of the size, so the flame slows down sooner than it shrinks.
        constexpr float FullTime = 0.5f, Loss = 2.5f, Shrinking = 1; // seconds, shares a second
        if ((_flownTime += seconds) <= FullTime)
            return;
        SetSpeed(Speed() * (1 - Loss * seconds));
        MainSprite()->SetScale(MainSprite()->Scale() * (1 - Shrinking * seconds));
    }

    void OnHitObject(HittableObject& target) override
    {
        // The dead, and whatever is no unit, are left out here, so no hit is told of them.
        if (target.IsUnit() && !target.IsDead())
            TellOfHit(target);
    }

    void OnProjectileDestroy() override
    {
        EffectManager::SpawnEmber(Position(), {.Count = 1,
                                               .Spread = 0.04f,
                                               .LifeTime = 2,
                                               .LifeTimeVariance = 1,
                                               .Speed = 0.2f,
                                               .SpeedVariance = 0.2f,
                                               .Size = 0.03f,
                                               .SizeVariance = 0.01f,
                                               .RotationSpeed = 0,
                                               .RotationSpeedVariance = 10});
    }

private:
    float _flownTime = 0; // seconds
};
COMPONENT(Projectile_Flame);
