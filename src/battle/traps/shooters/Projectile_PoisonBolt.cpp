/*
 * Moves projectiles that don't fly straight: a bolt that follows a swaying curve to its target and
 * drifts out, a puff that shrinks where it is, and a variant of the bolt that deals its own
 * damage. The bolt runs on a clock of its own, which decides between curve and drift. Its collider
 * is off until the second half of the curve, so nothing is hit before that. Init must come before
 * FlyTo, since it sets the end of the curve back to the start.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/math/Noise.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Trail.h"

#include <numbers>

// Rises, sways and falls upon somebody, over all walls. Only on its way down does it hit; then it
// drifts for a moment. What it does to whom it hits says whoever threw it.
class Projectile_PoisonBolt : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("trail", &Projectile_PoisonBolt::_trail);
        field("arcTime", &Projectile_PoisonBolt::_arcTimes);
    }

    void Init(Flight flight) override
    {
        constexpr float Aside = 0.7f; // units
        Projectile::Init(std::move(flight));
        Random& random = Battle::Random();
        _start = _end = Position();
        // The curve's middle point lies up to 0.7 units to either side on both axes, so bolts
        // thrown from one place spread out.
        _control = _start + Vec2{random.Range(-Aside, Aside), random.Range(-Aside, Aside)};
        _arcTime = random.Range(_arcTimes.X, _arcTimes.Y);
        _swayWidth = random.Range(0.4f, 0.5f);
        _swaySpeed = random.Range(3, 4);
        _seed = {random.Range(0, 100), random.Range(0, 100)};
        SetHarmful(false);
    }
    void FlyTo(Vec2 place, Unit* target) override
    {
        _end = place;
        // The place is taken in any case, but a unit is followed just if he is on a side that the
        // bolt may hit.
        if (target && (target->Side() == Targets() || Targets() == SideType::All))
            _target = target;
    }

protected:
    void Fly(float seconds) override
    {
        // Slowest in the middle of its way.
        _time += seconds;
        // The clock runs at double speed at both ends of the arc and at single speed in the
        // middle. An arc time of 1.5 is therefore over after about 1.15 seconds.
        _time += seconds * (1 - std::sin(std::numbers::pi_v<float> * _time / _arcTime));
        if (_time > _arcTime + DriftTime)
            End();
        else if (_time > _arcTime)
            Drift(seconds);
        else
            Arc();
    }

    void OnHitObject(HittableObject& target) override
    {
        // Doesn't end the bolt and deals no damage itself; the hit is passed on.
        if (target.IsUnit() && !target.IsDead())
            TellOfHit(target);
    }
    void OnProjectileDestroy() override
    {
        constexpr int Order = 9;
        EffectManager::SpawnAnimatedStationaryParticle(
            Position(), "PoisonBolt_Burst",
            {.Order = Order, .Rotation = Looks::Random().Range(0, 360)});
    }

private:
    static constexpr float DriftTime = 0.4f; // seconds

    void SetHarmful(bool isHarmful)
    {
        // The trail goes with the collider, so the player sees a trail just when the bolt can hit.
        GetObject().GetComponent<Collider>()->SetEnabled(isHarmful);
        _trail->SetLeavingTrail(isHarmful);
    }

    void Arc()
    {
        constexpr float LongestLead = 1, HarmfulFrom = 0.5f, Sway = 0.2f; // units, shares
        const Vec2 before = Position();
        // Measured from the bolt, not from the place it was sent to. Once dropped, the target
        // isn't taken up again, and the end stays where it was.
        if (_target && (_target->IsDead() || Distance(_target->Position(), before) > LongestLead))
            _target = nullptr;
        if (_target) // without him it falls where he was last
            _end = _target->Position();

        // The share is squared, so it is 0.25 at half the time and passes 0.5 at about 0.71 of it.
        // The height is 0 at both ends, which keeps the sway from shifting the start or the
        // landing.
        const float share = (_time / _arcTime) * (_time / _arcTime), left = 1 - share;
        const float height = Sway * std::sin(std::numbers::pi_v<float> * share);
        // The order matters: the flag is set once the share is large enough, so the collider and
        // the sound start a single time.
        if (share > HarmfulFrom && !std::exchange(_isFalling, true))
        {
            SetHarmful(true);
            Sound::Play("poisonbolt", before, 1, Looks::Random().Range(1, 1.5f));
        }
        // Grows to 1.2 at half the way and shrinks to 0.5 at the end, which is the size at which
        // Drift takes over.
        MainSprite()->SetScale(1 + height - std::max(share - HarmfulFrom, 0.0f));
        const Vec2 sway = {SignedNoise({_seed.X + _time * _swaySpeed, 0}),
                           SignedNoise({0, _seed.Y + _time * _swaySpeed})};
        // The three weights add up to 1: at a share of 0.5 they are 0.25, 0.5 and 0.25.
        SetPosition(_start * (left * left) + _control * (2 * share * left) +
                    _end * (share * share) + sway * (_swayWidth * height));
        // Kept for the drift, which takes its first speed from the last step of the arc.
        _step = Position() - before;
        if (share > 0.1f)
            GetTransform().SetRotation(_step.Angle() + 90);
    }

    void Drift(float seconds)
    {
        constexpr float LongestStep = 0.9f, Loss = 4.35f; // units and a share, each a second
        constexpr float Turn = 18;                        // units / second²
        const float left = (_arcTime + DriftTime - _time) / DriftTime;
        if (!std::exchange(_isDrifting, true))
        {
            Random& random = Battle::Random();
            // The clock has just passed the end of the arc, so the seconds can't be 0 here.
            _speed = (_step / seconds).Limited(LongestStep);
            _aside = Vec2{random.Range(-1, 1), random.Range(-1, 1)} * Turn;
        }
        // The exponential makes the loss of speed nearly independent of the frame rate, and the
        // limit is applied again after the push to the side.
        _speed = ((_speed + _aside * seconds) * std::exp(-Loss * seconds)).Limited(LongestStep);
        SetPosition(Position() + _speed * seconds);
        // Stays a little above 0, so the sprite never gets an empty or negative scale.
        MainSprite()->SetScale(std::max(left, 0.01f) * 0.5f);
        _trail->SetWidthMultiplier(left);
    }

    Ref<Trail> _trail;
    Vec2 _arcTimes = {1.5f, 1.8f}; // seconds: the shortest way and the longest
    Vec2 _start, _control, _end;
    Ref<Unit> _target;
    float _time = 0, _arcTime = 1.5f; // seconds
    float _swayWidth = 0.5f, _swaySpeed = 4;
    Vec2 _seed, _step;
    Vec2 _speed, _aside; // of its drift
    bool _isFalling = false, _isDrifting = false;
};
COMPONENT(Projectile_PoisonBolt);

// A puff out of a poison cloud. It dwindles away.
class Projectile_Poison : public Projectile
{
public:
    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        // Read after the base's Init and kept as the whole: with 0.5 of 2 seconds left, the puff
        // has a quarter of its size.
        _wholeTime = LifeTime();
    }

protected:
    void Fly(float) override { MainSprite()->SetScale(LifeTime() / _wholeTime); }

private:
    float _wholeTime = 1; // seconds
};
COMPONENT(Projectile_Poison);

// What a blow had left over when it killed: it looks for somebody else.
class Projectile_OverkillProjectile : public Projectile_PoisonBolt
{
protected:
    void OnHitObject(HittableObject& target) override
    {
        // Nobody's own blow: what this one has left over goes no further.
        Trap::Deal(target, {.Damage = Damage(),
                            .HitPosition = Position(),
                            .Type = Attack(),
                            .DamageSourceIndex = Source().DamageSourceIndex(),
                            .SourceContext = Source()});
        EffectManager::SpawnFieldLight(Position(), 0.6f, {0.3f, 0.3f, 0.3f}, {{}, 0.2f});
    }
    void OnProjectileDestroy() override { EffectManager::SpawnImpact(Position(), 0.25f); }
};
COMPONENT(Projectile_OverkillProjectile);
