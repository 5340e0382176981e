/*
 * Shoots darts from three lanes in turn and lets its damage grow with kills, waiting and relics.
 * Each dart takes its poison from the trap when it is launched and, on a hit, asks the trap how
 * long the present run of hits is. It then reports kills back, which may raise a skeleton. The
 * damage bonus depends on values that change during the battle, so the code that changes them
 * calls Refresh afterwards. A dart from another source has no poison of its own and skips these
 * calls, though its craft's traits against weak or unarmoured units still count.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID ThreeInARow{1, 1}, HurtsTheUnarmoured{1, 2}, HurtsTheWeak{2, 0}, Grudge{2, 1},
    TwoTubes{3, 0}, Notches{3, 1};
constexpr int FrogGland = 0, Patience = 1, SecondCareer = 2; // charms
} // namespace

// Shoots one dart after the other, straight ahead, from three tubes in turn.
class Trap_Dart : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("muzzle", &Trap_Dart::_muzzle);
    }

    // How often it has hit him without a break before.
    int CountHit(const Unit* unit)
    {
        // The comparison must come before _lastTarget is overwritten. Hits on A, A, A, B give 0,
        // 1, 2, 0, and a null unit also ends the run. All darts of this trap share the one count,
        // so two darts that hit different units in turn keep it at 0.
        _hitsInARow = unit && _lastTarget.Get() == unit ? _hitsInARow + 1 : 0;
        _lastTarget = unit;
        return _hitsInARow;
    }

    // Charm, relic and ascension each bring a poison; of these the strongest counts.
    BuffProfile Poison() const
    {
        constexpr float Damage = 4, Duration = 4, AscensionDuration = 6; // in all; seconds
        const bool hasCharm = HasCharm(FrogGland), hasRelic = RelicCount("Common_PoisonersBarb");
        BuffProfile poison = {.Type = BuffType::Poison,
                              .Duration = Duration,
                              .Effect = BuffEffectType::DamageOverTime,
                              .Tint = {0, 0.25f, 0, 0}};
        // These are totals over the whole duration. With a modified damage of 10, the charm alone
        // gives 4, the relic alone 10, and both together 10, not 14.
        float damage = std::max(hasCharm ? Damage : 0, hasRelic ? ModifiedDamage() : 0);
        // At a modified damage of 10, ascension offers 5, or 10 with the charm. Against the relic
        // alone 5 loses to 10, and the poison stays at 4 seconds. With charm and relic it is 10
        // against 10, and the tie goes to ascension for its longer 6 seconds.
        if (const float stronger = ModifiedDamage() * (hasCharm ? 1 : 0.5f);
            IsAscensionUpgraded() && stronger >= damage)
        {
            damage = stronger;
            poison.Duration = AscensionDuration;
        }
        // Turns the total into the damage of one tick: 12 over 4 seconds is 3 a second, times the
        // length of a tick. With no source of poison this is 0, which the dart takes to mean that
        // there is no buff to add.
        poison.Value = damage / poison.Duration * UnitBuffs::TickTime;
        return poison;
    }

    void OnKill(Vec2 place)
    {
        constexpr float Pause = 5; // seconds between two that get up
        // A kill during the pause is passed over and not saved up. After a rising at second 12,
        // the next kill that counts is one from second 17 on.
        if (!HasCharm(SecondCareer) || Time::Game.Now < _nextRising)
            return;
        _nextRising = Time::Game.Now + Pause;
        SpawnMinion(UnitType::Skeleton, place);
    }

protected:
    void Update() override
    {
        Trap::Update();
        // Time counts as waiting just while the trap is loaded and the battle runs, so reloading
        // earns nothing.
        if (!HasCharm(Patience) || !IsLoaded() || !Battle::IsRunning())
            return;
        _waitedTime += Time::Game.Delta;
        Refresh();
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Lanes[] = {0, 0.08f, -0.08f}, Spread = 3; // units, degrees
        // The lanes follow as middle, 0.08, -0.08 and then the middle again. The counter is
        // unsigned, so it wraps round and can't become a negative index.
        const float lane = Lanes[_shots++ % std::size(Lanes)];
        Sound::Play("Dart", Position());
        CreateProjectile({lane, _muzzle.Y}, Spread);
        // The second dart takes the mirrored lane; in the middle lane both start from the same
        // point.
        if (HasTrait(TwoTubes))
            CreateProjectile({-lane, _muzzle.Y}, Spread);
        // Reset after the darts are created, so that this shot still leaves with the bonus for the
        // wait before it.
        _waitedTime = 0;
        Refresh();
    }
    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        Trap::NoteHit(damage, isKill, attack);
        // DamageBonus reads the kill stat for this trait, so the damage is worked out anew once
        // the base class has noted the kill.
        if (isKill && HasTrait(Notches))
            Refresh();
    }

    // The parts add up. Two racks and three dart traps give 2 * 3 * 0.1 = 0.6. The division of
    // kills is a whole one: 1234 kills make 123 steps, or 2.46, and from 2500 kills on it stays at
    // 5. Four seconds of waiting give 0.8, and ten or more give 2.
    float DamageBonus() const override
    {
        constexpr float PerKill = 0.02f, PerSecond = 0.2f, PerDartTrap = 0.1f;
        constexpr int MostKills = 250, MostSeconds = 10, Tenths = 10;
        float bonus = PerDartTrap * static_cast<float>(RelicCount("Common_FletchingRack") *
                                                       Traps::Count(TrapType::Dart));
        if (HasTrait(Notches))
            bonus += PerKill * static_cast<float>(std::min<std::int64_t>(
                                   GetStat(TrapCommonStatKey::Kill) / Tenths, MostKills));
        if (HasCharm(Patience))
            bonus += PerSecond * std::min<float>(_waitedTime, MostSeconds);
        return bonus;
    }

    std::string ClipOf(std::string_view name) const override
    {
        const bool isTriple = name == "Attack" && HasTrait(ThreeInARow);
        return Trap::ClipOf(name) + (isTriple ? "_Triple" : "");
    }
    void OnApplyStats() override
    {
        SetMaxStat(UserStatProfile::Key_Dart_HighestDamage, ModifiedDamage());
    }

private:
    Vec2 _muzzle; // where the dart leaves, seen looking down
    unsigned _shots = 0;
    float _waitedTime = 0, _nextRising = 0; // seconds; in the battle's time
    Ref<const Unit> _lastTarget;
    int _hitsInARow = 0;
};
COMPONENT(Trap_Dart);

// Other traps shoot it too; then it is nothing but a dart.
class Projectile_Dart : public Projectile
{
public:
    // The poison is fixed at launch, so what changes at the trap during the flight doesn't reach
    // this dart.
    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        _craft = CraftOf(TrapType::Dart);
        if (const auto* trap = dynamic_cast<const Trap_Dart*>(SourceTrap()))
            _poison = trap->Poison();
    }

protected:
    void OnHitObject(HittableObject& target) override
    {
        constexpr int LightningPercent = 16;
        auto* trap = dynamic_cast<Trap_Dart*>(SourceTrap());
        const Vec2 place = target.Position();
        Unit* unit = dynamic_cast<Unit*>(&target);
        const bool bleeds = unit && unit->GetType() != UnitType::Golem;
        // The factor is worked out before the strike, so the test for weakness sees the health
        // from before this dart.
        const bool isKilled = Strike(target, Damage() * FactorAgainst(unit, trap), Attack());
        ShowHit(place, bleeds);
        // Both tests are needed: the target may have been dead already, without this dart having
        // killed it.
        if (unit && !isKilled && !unit->IsDead())
        {
            LayHitBuffs(*unit, 0);
            if (_poison.Value > 0)
                unit->AddBuff(_poison, Source());
        }
        if (!unit || !trap)
            return;
        // The draw is made just when the stat is there. The lightning starts from the trap's base
        // damage, so the factor of this hit doesn't go into it.
        if (Battle::Stats().Has(StatType::DartChainLightning) &&
            Battle::Random().Next(0, 100) < LightningPercent)
            trap->StartChainLightning(*unit, trap->BaseDamage());
        if (isKilled)
            trap->OnKill(place);
    }

    void OnProjectileDestroy() override
    {
        const Vec2 place = Position();
        EffectManager::SpawnImpact(place + Direction() * 0.07f, 0.15f);
        if (Looks::Random().Within(1, 9) > 6)
            EffectManager::SpawnRicochet(place + Direction() * 0.03f, Direction(), "dart_particle");
    }

private:
    // Call this once for each hit, as CountHit moves the trap's run of hits on. The extras add up:
    // a third hit in a row on an unarmoured unit below half health gives 1 + 0.4 + 1 + 1 = 3.4.
    // Exactly half health is not yet weak. Hitting an object that is no unit ends the run.
    float FactorAgainst(const Unit* unit, Trap_Dart* trap) const
    {
        constexpr float MorePerHit = 0.2f;
        float factor = 1;
        if (trap && _craft.HasTrait(Grudge))
            factor += MorePerHit * static_cast<float>(trap->CountHit(unit));
        if (unit && _craft.HasTrait(HurtsTheUnarmoured) && unit->ModifiedArmor() <= 0)
            factor += 1;
        if (unit && _craft.HasTrait(HurtsTheWeak) && unit->HP() < unit->MaxHP() / 2)
            factor += 1;
        return factor;
    }

    void ShowHit(Vec2 target, bool bleeds)
    {
        Random& random = Looks::Random();
        EffectManager::SpawnSlashFlash(Lerp(target, Position(), 0.33f), random.Range(0, 360),
                                       random.Range(0.2f, 0.3f));
        if (bleeds)
            EffectManager::SpawnBlood(Position(), {.Count = random.Within(0, 2)});
        EffectManager::SpawnImpactDust(Position(),
                                       {.Count = random.Within(2, 4), .Direction = Direction()});
    }

    TrapCraft _craft;
    BuffProfile _poison; // of value 0: none
};
COMPONENT(Projectile_Dart);
