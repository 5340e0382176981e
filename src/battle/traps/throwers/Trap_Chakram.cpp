/*
 * A thrown blade flies from target to target and wears out by hits and bounces. The trap spawns
 * it, and the blade asks the trap for its durability once, in Init. From then on Fly moves it
 * along _heading with a growing sway, while the hit handlers lower _durability, choose a new
 * _heading and call Bounce, which puts that heading into effect. So _heading has to be set before
 * Bounce, and damage has to be worked out before the wear of the same hit is counted.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "engine/audio/SoundLoop.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID GoodBalance{1, 0}, FirstImpression{1, 1}, RubberRim{2, 0}, SittingDucks{2, 1},
    TallPoppies{2, 2}, LuckyThrow{3, 0}, TwinRings{3, 1};
constexpr int RunningJump = 1, GrowthRings = 2; // charms
} // namespace

// Throws a blade that springs from enemy to enemy, until it is worn out.
class Trap_Chakram : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("durability", &Trap_Chakram::_durability);
    }

    // The blade reads this in Init, so an upgrade doesn't reach a blade already in the air. A
    // trait check counts as 0 or 1: from the default 3, GoodBalance, RubberRim and the ascension
    // give 3 + 1 + 2 + 2 = 8.
    int Durability() const // hits
    {
        constexpr int ByAscension = 2, PerBrace = 2;
        return _durability + HasTrait(GoodBalance) + 2 * HasTrait(RubberRim) +
               (HasCharm(GrowthRings) ? TraitTier() : 0) +
               (IsAscensionUpgraded() ? ByAscension : 0) +
               Battle::Stats().Whole(StatType::ChakramHitCount) +
               PerBrace * RelicCount("Common_RicochetBrace");
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr Vec2 Muzzle = {0, -0.12f};
        constexpr float Spread = 3; // degrees
        CreateProjectile(Muzzle, Spread);
        EffectManager::SpawnLongSpark(
            Position() + Turned(Muzzle),
            {.Count = 3, .Direction = Forward(), .Angle = 45, .Speed = 2, .SpeedVariance = 0.7f});
    }

private:
    int _durability = 3; // hits
};
COMPONENT(Trap_Chakram);

// The blade. With every bounce it slows down and reels more.
class Projectile_Chakram : public Projectile
{
public:
    void Init(Flight flight) override
    {
        // Both are taken out before the flight is moved into the base class, since it can't be
        // relied on afterwards.
        _ignored = flight.Ignored;
        _heading = flight.Direction;
        Projectile::Init(std::move(flight));
        if (const auto* trap = dynamic_cast<const Trap_Chakram*>(SourceTrap()))
            _durability = trap->Durability();
        // Kept beside the falling _durability, so that DamageTo can tell how many points are gone.
        _newDurability = _durability;
        _craft = CraftOf(TrapType::Chakram);
        _whirr = LoopingSound("chakram", Sound::VolumeAt(Position()));
    }
    // One that another has thrown back.
    void MakeSecond()
    {
        // Has to run after Init, which would put the trap's full durability here. Upgrades of the
        // trap don't lengthen the life of a second blade.
        constexpr int Durability = 3;
        _isSecond = true;
        _durability = _newDurability = Durability;
    }

protected:
    void Fly(float seconds) override
    {
        constexpr float Most = 40, LossPerBounce = 0.1f; // degrees, units / second²
        constexpr float HalfTurn = 3.1415927f;
        // Bounce asks for this short halt. The body is stopped directly, and speed and sway are
        // left alone until the pause is over.
        if (_pause > 0)
        {
            _pause -= seconds;
            return GetObject().GetComponent<Body>()->SetVelocity({});
        }
        // One swing is over, so the next gets a random length and strength. The strength grows
        // with the bounces: none before the first, up to 40 degrees either way after one, up to 80
        // after two.
        if ((_reelTime += seconds) > _reelLength)
        {
            Random& chance = Battle::Random();
            _reelTime = 0;
            _reelLength = chance.Range(0.5f, 1.5f);
            _reel = chance.Range(-Most, Most) * static_cast<float>(_bounces);
        }
        // The sine starts and ends a swing at zero, so the blade is back on _heading when the next
        // swing is drawn, and leans most halfway through. After three bounces it loses 0.3 units a
        // second of speed per second, down to a standstill at the least.
        SetSpeed(std::max(Speed() - LossPerBounce * static_cast<float>(_bounces) * seconds, 0.0f));
        SetDirection(_heading.Turned(_reel * std::sin(_reelTime / _reelLength * HalfTurn)));
    }

    // The order matters. Place and direction are noted before the strike, damage is worked out
    // before _durability falls, and Aim comes after the strike because it asks whether the victim
    // is dead. ThrowBack needs the heading that Aim has chosen, and Bounce applies it.
    void OnHitObject(HittableObject& target) override
    {
        // Null for a target that isn't a unit: it gets no push, buffs or blood, but still costs
        // durability.
        const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
        const Vec2 place = Position(), from = Direction();
        ShowHit(unit.Get());
        const float damage = DamageTo(target);
        if (unit)
        {
            // The push follows the full damage with its bonuses: 3 damage push with a force of 60.
            if (Battle::Stats().Has(StatType::ChakramKnockback))
                unit->Knockback(from, damage * PushPerDamage, Lift, SourceTrap());
            LayHitBuffs(*unit, 0);
        }
        Strike(target, damage, Attack());
        Aim(unit.Get());
        // Each hit of a first blade throws one back. Second blades are barred from it, or they
        // would go on multiplying.
        if (_craft.HasTrait(TwinRings) && !_isSecond)
            ThrowBack(place);
        if (--_durability > 0)
            Bounce();
        else
            End();
    }

    // True means worn out. A wall that the blade is already leaving is passed over without wear,
    // as the dot product is then not negative.
    bool OnHitWall(const Contact& wall) override
    {
        // That of its trap may be touched when it is on its way back from it.
        return Dot(Direction(), wall.Normal) < 0 && SpringOff(wall.Normal);
    }
    // With its own reversed direction as the normal, the blade is mirrored straight back: {1, 0}
    // becomes {-1, 0}.
    bool OnHitAllyObject(HittableObject&) override { return SpringOff(-Direction()); }

    void OnProjectileDestroy() override
    {
        // Assigning an empty loop lets go of the running sound now, not later with the member.
        _whirr = {};
        EffectManager::SpawnImpact(Position() + Direction() * 0.07f, 0.25f);
    }

private:
    static constexpr float PushPerDamage = 20, Lift = 1.2f; // forces

    // Answers whether that has worn it out.
    bool SpringOff(Vec2 normal)
    {
        // The real direction, sway included, is mirrored here, not _heading. Flying {0.6, -0.8}
        // against a normal of {0, 1}, the dot product is -0.8, and the new heading is {0.6, 0.8}.
        const Vec2 place = Position(), way = Direction();
        EffectManager::SpawnImpact(place + way * 0.07f, 0.25f);
        // With RubberRim, walls and allied objects cost nothing, and just the hits in OnHitObject
        // wear the blade.
        if (!_craft.HasTrait(RubberRim))
            --_durability;
        if (_durability <= 0)
        {
            Sound::Play("chakramtrap_projectile_destroyed", place, 1,
                        Looks::Random().Range(1, 1.3f));
            return true;
        }
        Sound::Play("dig_1", place, 1, Looks::Random().Range(2, 2.3f));
        EffectManager::SpawnImpactDust(place, {.Count = 3, .Direction = way, .Speed = 3});
        EffectManager::SpawnLongSpark(place,
                                      {.Count = 3, .Direction = -way, .Angle = 60, .Speed = 2});
        // Off the wall, whichever way it leans.
        _heading = way - normal * (2 * Dot(way, normal));
        Bounce();
        return false;
    }

    // Bonuses are added first, each reckoned from the plain Damage(), and the factors come last.
    // With a plain 10, a first hit under FirstImpression gives 30, SittingDucks on a slowed unit
    // makes it 48, and a lucky throw 288. Luck is rolled in here, so one hit should call this
    // once.
    float DamageTo(const HittableObject& target)
    {
        constexpr float PerWear = 0.1f, ForFirst = 2, HealthShare = 0.05f, AgainstSlow = 1.6f,
                        Lucky = 6;
        constexpr int LuckyOneIn = 4;
        const auto* unit = dynamic_cast<const Unit*>(&target);
        float damage = Damage();
        // A tenth more for each point worn off: started with 5 and down to 3, it deals 20 percent
        // more.
        if (_craft.HasCharm(RunningJump))
            damage += Damage() * PerWear * static_cast<float>(_newDurability - _durability);
        // Walls count as bounces too, so touching one before the first enemy forfeits this bonus.
        if (_craft.HasTrait(FirstImpression) && _bounces == 0 && !_isSecond)
            damage += Damage() * ForFirst;
        // A twentieth of the target's full health, but at most the plain damage again, so huge
        // targets don't make it boundless.
        if (_craft.HasTrait(TallPoppies))
            damage += std::min(target.MaxHP() * HealthShare, Damage());
        if (_craft.HasTrait(SittingDucks) && unit && (unit->IsStun() || unit->IsSlowed()))
            damage *= AgainstSlow;
        if (_craft.HasTrait(LuckyThrow) && !_isSecond && Battle::Random().OneIn(LuckyOneIn))
        {
            EffectManager::SpawnBloodExplosion(Position(), {.Scale = 0.6f});
            damage *= Lucky;
        }
        return damage;
    }

    // To somebody else nearby, past whom it leaves alone there, or anywhere.
    void Aim(const Unit* hit)
    {
        constexpr float Reach = 0.4f; // units
        constexpr int StrayPercent = 19;
        // In 81 of 100 cases it looks for a neighbour and takes the first that fits, not the
        // nearest. If there is none and the victim lives, _heading stays as it was. A dead victim,
        // a target that isn't a unit or a stray roll leads to a random direction.
        if (Battle::Random().Next(100) >= StrayPercent)
        {
            for (Unit& next : Units::Within(Position(), Reach, MaskOf(Layer::GroundUnit)))
                if (&next != hit && next.Side() == Targets() && next.IsTargettable())
                {
                    _heading = (next.Position() - Position()).Normalized();
                    return;
                }
            if (hit && !hit->IsDead())
                return;
        }
        _heading = Battle::Random().Direction();
    }

    // Expects the new course in _heading.
    void Bounce()
    {
        constexpr float Pause = 0.015f, Slowest = 0.7f; // seconds, a share
        SetSpeed(Speed() * Battle::Random().Range(Slowest, 1));
        SetDirection(_heading);
        ++_bounces;
        // Ends the running swing, so that Fly draws a new one after the pause, with the bounce
        // just counted.
        _reelTime = _reelLength;
        _pause += Pause;
        // From now on it may meet whom it has left.
        if (auto* own = GetObject().GetComponent<Collider>(); own && _ignored)
            Physics::StopIgnoring(*own, *std::exchange(_ignored, nullptr));
    }

    void ThrowBack(Vec2 place)
    {
        // It leaves opposite to the new course of the first blade, with the plain damage and none
        // of the bonuses of this hit.
        if (auto* second = ::SpawnAt<Projectile_Chakram>(
                "Projectile_Chakram", place, Battle::Instance()->ParentOfShots(),
                Flight{.Direction = -_heading, .Source = Source(), .Damage = Damage()}))
            second->MakeSecond();
    }

    void ShowHit(const Unit* unit) const
    {
        // Looks draw from their own source of chance, not from the one that decides aim and
        // damage. Golems and things that aren't units don't bleed, but dust and flash appear for
        // them as well.
        Random& chance = Looks::Random();
        if (unit && unit->GetType() != UnitType::Golem)
        {
            EffectManager::SpawnBlood(Position(), {.Count = chance.Within(0, 2)});
            EffectManager::SpawnBloodSquirt(Position(),
                                            {.Count = 2, .Direction = -Direction(), .Speed = 0.5f});
        }
        EffectManager::SpawnImpactDust(Position(), {.Count = 2, .Direction = Direction()});
        EffectManager::SpawnSlashFlash(Position(), chance.Range(0, 179), 0.4f);
    }

    TrapCraft _craft;
    Vec2 _heading; // in which it doesn't reel
    int _durability = 3, _newDurability = 3;
    int _bounces = 0;
    bool _isSecond = false;
    float _reel = 0, _reelTime = 0, _reelLength = 0.1f; // degrees, seconds
    float _pause = 0;                                   // seconds
    Ref<Collider> _ignored;
    LoopingSound _whirr;
};
COMPONENT(Projectile_Chakram);
