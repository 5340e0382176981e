/*
 * A rocket coasts unlit, ignites, then speeds up and steers towards a unit it has found. The
 * trap's animation drives the launch: one event opens the cover, another fires a single rocket or
 * starts a swarm. Init copies the trap's traits into the rocket, and _untilIgnition then tells its
 * two phases apart. That value also decides the end: a rocket destroyed while it is above zero
 * merely ricochets, later it explodes and may scatter grenades.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/traps/throwers/Projectile_Grenade.h"
#include "battle/units/Units.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID HotHead{1, 2}, BiggerBang{2, 0}, Arson{2, 1}, TurnsSharply{2, 2},
    Grandchildren{3, 0}, Swarm{3, 1};
} // namespace

// Fires a rocket that coasts, lights up and looks for somebody.
class Trap_Rocket : public Trap
{
protected:
    // One target that can be aimed at is enough, and the search stops there.
    bool IsUnitInSight() const override
    {
        for (const HittableObject& target : FindTargets())
            if (CanAim(Position(), target.Position()))
                return true;
        return false;
    }

    void OnSkillAction(const AnimationClip::Frame& frame) override
    {
        // The opening frame throws people off the cover and fires nothing; a frame with another
        // event does the firing.
        if (frame.Event == "Open")
            return ThrowOff();
        if (HasTrait(Swarm))
        {
            // The swarm needs time between its rockets, so it runs on by itself after this handler
            // has returned.
            StartRoutine(Coroutine_Swarm());
            return;
        }
        CreateProjectile({0, 0});
        Sound::Play("Bolt", Position());
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
    }

private:
    // Whoever stands on the cover when it opens.
    void ThrowOff()
    {
        constexpr float Cover = 0.13f, Lift = 4; // units
        // No side is checked, so the player's own units are thrown off as well. They fly outwards
        // from the middle of the trap.
        for (Unit& unit : Units::Within(Position(), Cover, MaskOf(Layer::GroundUnit)))
            unit.Knockback((unit.Position() - Position()).Normalized(),
                           Battle::Random().Range(50, 65), Lift, this);
    }

    // Out of four barrels, one after the other.
    Routine Coroutine_Swarm()
    {
        constexpr float Barrels[] = {-0.06f, -0.02f, 0.02f, 0.06f}, Muzzle = -0.05f; // units
        constexpr int Rockets = 8;
        constexpr double Pause = 0.095; // seconds
        // The pause comes before each shot, the first included, so the last rocket leaves after 8
        // * 0.095 = 0.76 seconds. Each barrel fires twice: rocket 4 starts from barrel 0 again.
        for (int i = 0; i < Rockets; ++i)
        {
            co_await GameSeconds(Pause);
            // Half the damage each, so eight rockets together carry that of four. The explosion
            // and the grenades reckon from the same value and are halved with it.
            if (Projectile* rocket = CreateProjectile({Barrels[i % 4], Muzzle}))
                rocket->SetDamage(rocket->Damage() / 2);
            Sound::Play("Bolt", Position());
        }
    }
};
COMPONENT(Trap_Rocket);

// Loses speed until it lights up; what it hits before, it only bounces off.
class Projectile_Rocket : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("animator", &Projectile_Rocket::_animator);
    }

    // Traits are read once, here, so later changes to the trap don't alter a rocket in flight.
    // Without a trap the field values stay.
    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        const Trap* trap = SourceTrap();
        if (!trap)
            return;
        constexpr float Quick = 0.04f, Kick = 4, Wider = 0.3f;
        const bool isSmall = trap->HasTrait(Swarm);
        if (trap->HasTrait(HotHead))
        {
            _untilIgnition = Quick;
            _force *= Kick;
        }
        if (trap->HasTrait(BiggerBang))
            _size += Wider;
        if (trap->HasTrait(TurnsSharply))
            _turnSpeed *= 2;
        // Comes after the bonuses, so that these are halved as well: with BiggerBang the size is
        // (0.4 + 0.3) / 2 = 0.35.
        if (isSmall)
        {
            _size /= 2;
            _force /= 2;
        }
        _setsOnFire = trap->HasTrait(Arson);
        _scatters = trap->HasTrait(Grandchildren);
        // The look of a swarm goes before that of a scattering rocket. Ignite builds the name of
        // the burning clip from this one.
        _clip = isSmall ? "Rocket_5" : _scatters ? "Rocket_4" : "Rocket";
        _animator->Play(_clip);
    }

protected:
    void Fly(float seconds) override
    {
        constexpr float Slowing = 1, Thrust = 4, Fastest = 2; // units / second²; units a second
        // Unlit, it loses 1 unit a second of speed per second, 0.3 in all with the default delay,
        // and neither smokes nor steers. The step that brings the delay to zero ignites it, and
        // the thrust sets in with the next one.
        if (_untilIgnition > 0)
        {
            _untilIgnition -= seconds;
            SetSpeed(std::max(Speed() - Slowing * seconds, 0.0f));
            if (_untilIgnition <= 0)
                Ignite();
            return;
        }
        Smoke(seconds);
        // The limit is checked before the thrust is added, so the speed can end slightly above it:
        // 1.99 becomes 2.07 in a step of 0.02 seconds.
        if (Speed() < Fastest)
            SetSpeed(Speed() + Thrust * seconds);
        // Until somebody is found it flies straight on. As _hasTarget is not taken back, the
        // rocket keeps to its first choice even when he is gone.
        if (!_hasTarget)
            return Search(seconds);
        if (_target) // else it looks for him where he was last
            _lastPlace = _target->Position();
        Steer(seconds);
    }

    void OnHitObject(HittableObject& target) override
    {
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
        // The direct hit is the same lit or unlit. The explosion is separate and comes from
        // OnProjectileDestroy.
        Strike(target, Damage(), Attack());
    }

    void OnProjectileDestroy() override
    {
        constexpr float Nose = 0.07f; // units
        EffectManager::SpawnImpact(Position() + Direction() * Nose, 0.25f);
        Trap* trap = SourceTrap();
        if (trap)
            trap->AddStat(_untilIgnition > 0 ? UserStatProfile::Key_Rocket_Unexploded
                                             : UserStatProfile::Key_Rocket_Exploded,
                          1);
        // An unlit rocket ends here, with neither blast nor grenades.
        if (_untilIgnition > 0)
            return EffectManager::SpawnRicochet(Position(), Direction(), "rocket_0");
        constexpr float PlainRange = 0.36f; // units
        // The plain radius is 0.36 * 0.4 = 0.144 units, and 0.252 with BiggerBang. HotHead
        // multiplies the pushes by four, to between 360 and 600.
        Blast{.Range = PlainRange * _size,
              .Damage = Damage(),
              .Source = Source(),
              .SparesPlayerUnits = true,
              .SparesPlayerObjects = true,
              .SetsOnFire = _setsOnFire,
              .LeastPush = 90 * _force,
              .MostPush = 150 * _force,
              .LeastLift = 0.5f * _force,
              .MostLift = 1.5f * _force}
            .Burst(Position());
        if (_scatters)
            Scatter();
    }

private:
    void Ignite()
    {
        _animator->Play(_clip + "_Ignited");
        EffectManager::SpawnImpactDust(Position(),
                                       {.Count = 10, .Direction = Direction(), .Speed = 0.6f});
        Sound::Play("bomb_tss", Position());
    }

    void Search(float seconds)
    {
        constexpr float Reach = 0.6f; // units
        // Fly calls this only after ignition, so the first look comes about 0.1 seconds after
        // that.
        if ((_untilSearch -= seconds) > 0)
            return;
        // Takes the first unit found that isn't on the player's side, which need not be the
        // nearest.
        for (Unit& unit : Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit)))
            if (unit.Side() != SideType::Player)
            {
                _target = &unit;
                _hasTarget = true;
                return;
            }
    }

    // Always towards him, so that it swings a little about the way.
    void Steer(float seconds)
    {
        // The sign of the cross product tells on which side the goal lies: heading {1, 0} with the
        // goal at {0, 1} gives 1, a positive turn. The turn has its full rate however small the
        // error, about 3.4 degrees in a step of 0.02 seconds.
        const Vec2 way = _lastPlace - Position(), ahead = Direction();
        const float side = ahead.X * way.Y - ahead.Y * way.X;
        SetDirection(ahead.Turned((side < 0 ? -_turnSpeed : _turnSpeed) * seconds));
    }

    void Smoke(float seconds)
    {
        constexpr float Interval = 0.04f; // seconds
        // At most one puff a step, even if a step lasts longer than the interval.
        if ((_untilSmoke -= seconds) > 0)
            return;
        _untilSmoke = Interval;
        EffectManager::SpawnSmallSmoke(Position(), 1, 1);
    }

    void Scatter()
    {
        constexpr int Count = 4;
        Random& random = Battle::Random();
        // The grenades are put under the common parent of shots, not under the rocket, which is
        // being destroyed. Four at half damage carry twice the rocket's own.
        for (int i = 0; i < Count; ++i)
            ::SpawnAt<Projectile_Grenade>(
                "Projectile_Grenade", Position(), Battle::Instance()->ParentOfShots(),
                Projectile_Grenade::Throw{.Direction = random.InUnitDisc(),
                                          .Damage = Damage() / 2,
                                          .ForceH = 100 * random.Range(0.9f, 1.1f),
                                          .ForceV = 4 * random.Range(0.9f, 1.1f),
                                          .Source = Source()});
    }

    Ref<Animator> _animator;
    std::string _clip;
    // Above zero, _untilIgnition also means that the rocket is unlit; OnProjectileDestroy relies
    // on that.
    float _untilIgnition = 0.3f, _untilSearch = 0.1f, _untilSmoke = 0; // seconds
    float _turnSpeed = 172;                                            // degrees a second
    float _size = 0.4f, _force = 1;                                    // of its explosion
    bool _setsOnFire = false, _scatters = false, _hasTarget = false;
    // May become empty while _hasTarget stays true; _lastPlace then remains the goal.
    Ref<Unit> _target;
    Vec2 _lastPlace;
};
COMPONENT(Projectile_Rocket);
