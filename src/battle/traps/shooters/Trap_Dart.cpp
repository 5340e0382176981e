#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/core/Looks.h"
#include "engine/scene/Template.h"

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

    // What a hit on somebody is worth, beside the dart's own damage.
    float FactorAgainst(HittableObject& target)
    {
        constexpr float MorePerHit = 0.2f;
        Unit* unit = dynamic_cast<Unit*>(&target);
        _hitsInARow = unit && _lastTarget.Get() == unit ? _hitsInARow + 1 : 0;
        _lastTarget = unit;
        float factor = HasTrait(Grudge) ? 1 + MorePerHit * static_cast<float>(_hitsInARow) : 1;
        if (unit && HasTrait(HurtsTheUnarmoured) && unit->ModifiedArmor() <= 0)
            factor += 1;
        if (unit && HasTrait(HurtsTheWeak) && unit->HP() < unit->MaxHP() / 2)
            factor += 1;
        return factor;
    }

    // Charm, relic and ascension each bring a poison; of these the strongest counts.
    void Poison(Unit& unit)
    {
        constexpr float Damage = 4, Duration = 4, AscensionDuration = 6; // in all; seconds
        const bool hasCharm = HasCharm(FrogGland), hasRelic = RelicCount("Common_PoisonersBarb");
        BuffProfile poison = {.Type = BuffType::Poison,
                              .Duration = Duration,
                              .Effect = BuffEffectType::DamageOverTime,
                              .Tint = {0, 0.25f, 0, 0}};
        float damage = std::max(hasCharm ? Damage : 0, hasRelic ? ModifiedDamage() : 0);
        if (const float stronger = ModifiedDamage() * (hasCharm ? 1 : 0.5f);
            IsAscensionUpgraded() && stronger >= damage)
        {
            damage = stronger;
            poison.Duration = AscensionDuration;
        }
        poison.Value = damage / poison.Duration * UnitBuffs::TickTime;
        if (damage > 0)
            unit.AddBuff(poison, EffectSourceContext::FromTrap(this), 0);
    }

    void OnKill(Vec2 place)
    {
        constexpr float Pause = 5; // seconds between two that get up
        if (!HasCharm(SecondCareer) || Time::Game.Now < _nextRising)
            return;
        _nextRising = Time::Game.Now + Pause;
        SpawnMinion(UnitType::Skeleton, place);
    }

protected:
    void Update() override
    {
        Trap::Update();
        if (IsLoaded() && Battle::IsRunning())
            _waitedTime += Time::Game.Delta;
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Lanes[] = {0, 0.08f, -0.08f}, Spread = 3; // units, degrees
        const float lane = Lanes[_shots++ % std::size(Lanes)];
        Sound::Play("Dart", Position());
        Refresh(); // it has waited and killed since
        CreateProjectile({lane, _muzzle.Y}, Spread);
        if (HasTrait(TwoTubes))
            CreateProjectile({-lane, _muzzle.Y}, Spread);
        _waitedTime = 0;
    }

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

    void OnTraitAdded(int, int) override
    {
        if (HasTrait(ThreeInARow) && !std::exchange(_isSlower, true))
            SetCooldown(2 * Cooldown());
    }
    std::string ClipOf(std::string_view name) const override
    {
        const bool isTriple = name == "Attack" && HasTrait(ThreeInARow);
        return Trap::ClipOf(name) + (isTriple ? "_Triple" : "");
    }
    void OnApplyStats() override { SetMaxStat(0, ModifiedDamage()); }

private:
    Vec2 _muzzle; // where the dart leaves, seen looking down
    unsigned _shots = 0;
    bool _isSlower = false;
    float _waitedTime = 0, _nextRising = 0; // seconds; in the battle's time
    Ref<Unit> _lastTarget;
    int _hitsInARow = 0;
};
COMPONENT(Trap_Dart);

// Other traps shoot it too; then it is nothing but a dart.
class Projectile_Dart : public Projectile
{
protected:
    void OnHitObject(HittableObject& target) override
    {
        constexpr int LightningPercent = 16;
        auto* trap = dynamic_cast<Trap_Dart*>(SourceTrap());
        const Vec2 place = target.Position();
        const bool isKilled =
            Strike(target, Damage() * (trap ? trap->FactorAgainst(target) : 1), Attack());
        ShowHit(place);
        Unit* unit = dynamic_cast<Unit*>(&target);
        if (!unit || !trap)
            return;
        if (!isKilled && !unit->IsDead())
        {
            trap->AddHitBuffs(*unit, 0);
            trap->Poison(*unit);
        }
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
    void ShowHit(Vec2 target)
    {
        Random& random = Looks::Random();
        EffectManager::SpawnSlashFlash(Lerp(target, Position(), 0.33f), random.Range(0, 360),
                                       random.Range(0.2f, 0.3f));
        EffectManager::SpawnBlood(Position(), {.Count = random.Within(0, 2)});
        EffectManager::SpawnImpactDust(Position(),
                                       {.Count = random.Within(2, 4), .Direction = Direction()});
    }
};
COMPONENT(Projectile_Dart);
