/*
 * Heats pots while the trap waits and throws shells out of them in one volley. The trap counts hot
 * pots from the front of _pots; OnLoaded heats the first and Update the others, one after each
 * cooldown. OnSkillAction empties the count and starts a routine for each hot pot, which picks
 * places or targets and calls Throw. The shell follows a Lob with its collider off, arms itself
 * halfway, and bursts when it meets something or has coasted out. Its burst deals the blast,
 * applies traits and charms to the units that were near, and may call the trap again for echoes.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/traps/beams/MachineGlow.h"
#include "battle/traps/beams/Projectile_EnergyBall.h"
#include "battle/traps/throwers/Lob.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/particles/Trail.h"

namespace
{
constexpr TraitID LoudBang{1, 1}, ShieldCracker{1, 2}, PrecisionWork{2, 0}, AllAtOnce{2, 1},
    WideFunnel{2, 2}, Overkill{3, 0}, ArmourPiercing{3, 1};
constexpr int Tinderbox = 0, ChainLetter = 1; // charms
} // namespace

// Heats one pot after the other while nobody is there. When somebody comes, it throws the lids of
// all that are hot, in one volley.
class Trap_Barrage : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("pots", &Trap_Barrage::_pots);
        field("glow", &Trap_Barrage::_glow);
        field("shellsPerPot", &Trap_Barrage::_shellsPerPot);
        field("blastRange", &Trap_Barrage::_blastRange);
    }

    void Throw(Vec2 from, Vec2 to, Unit* target, float damage, int echoes);
    float BlastRange() const
    {
        // PrecisionWork is asked first and wins when both traits are there: 0.36 becomes 0.18,
        // with WideFunnel alone 0.54.
        return _blastRange * (HasTrait(PrecisionWork) ? 0.5f : HasTrait(WideFunnel) ? 1.5f : 1);
    }

    // With a relic, each shell that bursts throws out others.
    void ThrowEcho(Vec2 from, float damage)
    {
        constexpr float Near = 0.36f; // units
        const Vec2 reach = {Near, Near};
        const Hits<Unit> near(Physics::InBox(from - reach, from + reach, MaskOf(Layer::GroundUnit)),
                              [](const Unit& unit) { return unit.IsTrapTarget(); });
        std::vector<Unit*> all;
        for (Unit& unit : near)
            all.push_back(&unit);
        Unit* target = Battle::Random().Item(all);
        // An echo gets 0 echoes of its own, which ends the chain after one generation. With nobody
        // near it goes to a random point in the same box.
        Throw(from, target ? target->Position() : PointIn({from - reach, from + reach}), target,
              damage, 0);
    }

    float GetTopPanelCooldownProgress() const override
    {
        // With no pot hot the panel shows the cooldown of the trap itself, afterwards that of the
        // next pot: with a cooldown of 4 and 1 left it shows 0.75. The max keeps a timer below
        // zero from showing more than 1.
        const bool isFull = _hotPots == std::ssize(_pots);
        return _hotPots == 0 ? Trap::GetTopPanelCooldownProgress()
               : isFull      ? 1
                             : 1 - std::max(_untilNextPot, 0.0f) / Cooldown();
    }
    void ResetCooldown() override
    {
        Trap::ResetCooldown();
        // With the timer at 0, the next update in which the trap may heat fills a pot at once.
        _untilNextPot = 0;
    }
    // The timer runs by ReloadSpeed() in Update, so seconds given here have to count at the same
    // speed. Negative seconds put the next pot off.
    void Rearm(float seconds) override
    {
        Trap::Rearm(seconds);
        _untilNextPot -= seconds * ReloadSpeed();
    }

protected:
    void OnInstalled() override { Trap::Rearm(-AdjustedCooldown()); } // the first takes time too
    void OnLoaded() override
    {
        if (_hotPots == 0)
            HeatNextPot();
    }
    void Update() override
    {
        Trap::Update();
        _glow->SetCharge(static_cast<float>(_hotPots) / static_cast<float>(_pots.size()));
        const bool isHeating = IsLoaded() && !IsAttacking() && !IsStunned();
        // Because the timer stands last in the condition, it runs down just while the trap is
        // loaded, idle, not stunned and has a cold pot left.
        if (isHeating && _hotPots < std::ssize(_pots) &&
            (_untilNextPot -= Time::Game.Delta * ReloadSpeed()) <= 0)
        {
            GetAnimator()->PlayFromStart(ClipOf("Load"));
            HeatNextPot();
        }
    }

    void OnTraitAdded(int, int) override // its pots grow with it
    {
        for (int pot = 0; pot < std::ssize(_pots); ++pot)
            _pots[static_cast<std::size_t>(pot)]->Play(
                ClipOf(pot < _hotPots ? "BarrageTrapBall_Load" : "BarrageTrapBall_Idle"));
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        std::vector<Ref<Unit>> targets;
        for (HittableObject& target : FindTargets())
            if (auto* unit = dynamic_cast<Unit*>(&target))
                targets.emplace_back(unit);
        // Read before the exchange sets _hotPots to 0, since VolleyDamage counts the hot pots. All
        // pots of the volley share this value.
        const float damage = VolleyDamage();
        for (int pot = 0, count = std::exchange(_hotPots, 0); pot < count; ++pot)
            StartRoutine(Coroutine_Empty(pot, targets, damage));
    }

    std::string GetTopPanelStat1String() const override
    {
        return Format("{0}: {1}", TextManager::GetLocalizedText("@UI_Damage"),
                      FloatToFormattedString(VolleyDamage()));
    }

private:
    float VolleyDamage() const
    {
        // With AllAtOnce three hot pots give 1 + 0.5 * 3 = 2.5 times the damage. At least one pot
        // is counted, so the panel shows the value for one while none is hot.
        constexpr float PerPot = 0.5f;
        const auto pots = static_cast<float>(std::max(_hotPots, 1));
        return ModifiedDamage() * (HasTrait(AllAtOnce) ? 1 + PerPot * pots : 1);
    }
    static Vec2 PointIn(const Rect& area)
    {
        const float x = Battle::Random().Range(area.Min.X, area.Max.X);
        return {x, Battle::Random().Range(area.Min.Y, area.Max.Y)};
    }

    void HeatNextPot()
    {
        _untilNextPot = Cooldown();
        // Faster and higher with each of them.
        constexpr float PerPot = 0.12f;
        Sound::Play("barragetrap_lid", Position(), 1, 1 + PerPot * static_cast<float>(_hotPots));
        // The pot is picked before the count goes up, so pots 0 to _hotPots - 1 are the hot ones;
        // OnTraitAdded and OnSkillAction rely on that. The caller has to see to it that a cold pot
        // is left.
        _pots[static_cast<std::size_t>(_hotPots++)]->Play(ClipOf("BarrageTrapBall_Load"));
    }

    // The targets come by value, and as Ref, because the routine goes on after the caller has
    // returned and units may vanish during its pauses.
    Routine Coroutine_Empty(int pot, std::vector<Ref<Unit>> targets, float damage)
    {
        constexpr float BetweenPots = 0.2f, Fuse = 0.3f; // seconds
        constexpr float Beyond = 0.38f;                  // units, of its range
        constexpr int ByAscension = 2, Tries = 3;
        // The lid of pot 0 bursts after 0.2 seconds and that of pot 2 after 0.6; the shells follow
        // 0.3 later.
        co_await GameSeconds(BetweenPots * static_cast<float>(pot + 1));
        Animator& lid = *_pots[static_cast<std::size_t>(pot)];
        lid.Play(ClipOf("BarrageTrapBall_Burst"));
        Sound::Play("barrage_explosion", Position(), 1, Looks::Random().Range(0.3f, 0.5f));
        co_await GameSeconds(Fuse);
        // With 3 shells per pot, ascension and Overkill make it (3 + 2) * 2 = 10.
        const int shells = (_shellsPerPot + (IsAscensionUpgraded() ? ByAscension : 0)) *
                           (HasTrait(Overkill) ? 2 : 1);
        for (int i = 0; i < shells; ++i)
        {
            // A random place in range is the fallback. A draw may give a unit that is gone, so
            // there are up to three; one that has walked more than 0.38 beyond the range is given
            // up as well.
            Vec2 place = PointIn(Range().Hit.Moved(Position()));
            Ref<Unit> target;
            for (int tries = 0; tries < Tries && !target; ++tries)
                target = Battle::Random().Item(targets);
            if (target && Distance(target->Position(), Position()) <= Range().Hit.Max.X + Beyond)
                place = target->Position();
            else
                target = nullptr;
            Throw(lid.Position(), place, target.Get(), damage,
                  RelicCount("Common_SplitfireCartridge"));
        }
    }

    std::vector<Ref<Animator>> _pots;
    Ref<MachineGlow> _glow;
    int _shellsPerPot = 3;
    float _blastRange = 0.36f; // units

    int _hotPots = 0;
    float _untilNextPot = 0; // seconds
};
COMPONENT(Trap_Barrage);

// A lid: it flies in a bent way to a place or after somebody, over all walls, and bursts there. In
// the second half of its way it also bursts when it meets an enemy.
class Projectile_Barrage : public Projectile
{
public:
    static void Describe(Fields& field)
    {
        Projectile::Describe(field);
        field("trail", &Projectile_Barrage::_trail);
    }

    void Init(Flight flight) override
    {
        Projectile::Init(std::move(flight));
        _craft = CraftOf(TrapType::Barrage);
        // The values are copied, as the trap may be gone when the shell bursts. From another
        // source the defaults stay, and _leftBehind is 0.
        if (const auto* trap = dynamic_cast<const Trap_Barrage*>(SourceTrap()))
        {
            _range = trap->BlastRange();
            _leftBehind = trap->ModifiedDamage();
        }
    }
    void FlyTo(Vec2 place, Unit* target) override
    {
        constexpr float Detour = 0.7f, LeastWaver = 0.08f, MostWaver = 0.1f; // units
        Random& chance = Battle::Random();
        const float seconds = chance.Range(1, 1.4f);
        _way = Lob(Position(), place, seconds, Detour,
                   {chance.Range(LeastWaver, MostWaver), chance.Range(2, 3)});
        _target = target;
        _trail->SetLeavingTrail(false);
        // With the collider off it meets nothing until Arm turns it on again.
        GetObject().GetComponent<Collider>()->SetEnabled(false);
    }
    void SetEchoes(int count) { _echoes = count; }

protected:
    void Fly(float seconds) override
    {
        Smoke(seconds);
        if (_way.IsOver())
            return Coast(seconds);
        _way.Step(seconds);
        // A target further than 1 unit from the shell is dropped for good; the way then keeps the
        // end it had last.
        constexpr float Leash = 1; // units
        if (_target && Distance(_target->Position(), Position()) > Leash)
            _target = nullptr;
        if (_target)
            _way.End = _target->Position();
        if (_way.Share() > 0.5f && !_isArmed)
            Arm();
        const Vec2 before = Position();
        SetPosition(_way.Place());
        _drift = (Position() - before) / seconds;
        SetDirection(_drift);
        constexpr float Growth = 0.2f;
        MainSprite()->SetScale(1 + Growth * _way.Height());
    }

    // The blast is not made here but in OnProjectileDestroy, so a hit and the end of the coasting
    // share it.
    void OnHitObject(HittableObject&) override { End(); }

    void OnProjectileDestroy() override
    {
        const Vec2 place = Position();
        EffectManager::SpawnFieldLight(place, 0.6f, {0.2f, 0.05f, 1.5f},
                                       {.Additive = {1, 1, 1, 1}, .Intensity = 0.3f});
        Burst(place);
        if (auto* trap = dynamic_cast<Trap_Barrage*>(SourceTrap()))
            for (int i = 0; i < _echoes; ++i)
                trap->ThrowEcho(place, Damage());
    }

private:
    void Arm()
    {
        _isArmed = true;
        _trail->SetLeavingTrail(true);
        GetObject().GetComponent<Collider>()->SetEnabled(true);
        Sound::Play("barrage_fly", Position(), 1, Looks::Random().Range(0.9f, 1.2f));
    }

    // For a moment it goes straight on, and comes down.
    void Coast(float seconds)
    {
        // At up to 0.9 units a second for 0.1 seconds it goes some 0.09 units further, while it
        // shrinks from 1 to 0.
        constexpr float Time = 0.1f, Fastest = 0.9f; // seconds, units a second
        SetPosition(Position() + _drift.Limited(Fastest) * seconds);
        _coasted += seconds;
        MainSprite()->SetScale(std::max(1 - _coasted / Time, 0.0f));
        if (_coasted > Time)
            End();
    }

    void Smoke(float seconds)
    {
        constexpr float Interval = 0.2f; // seconds
        if ((_untilSmoke -= seconds) > 0)
            return;
        _untilSmoke = Interval;
        EffectManager::SpawnBlackSmoke(Position(), {1, 0.01f, 1, 0.2f, 0.1f, 0.02f, 0.12f, 0.04f});
        EffectManager::SpawnEmber(Position(), {1, 0.01f, 2, 1, 0, 0.02f, 0.03f, 0.01f, 0, 10});
    }

    void Burst(Vec2 place);

    // Most of what hit him, once more.
    static BuffProfile Fire(float damage)
    {
        // For a damage of 40 that is 40 * 0.7 / 4 = 7 a second, times the flame factor, times
        // TickTime for the share of one tick.
        constexpr float Duration = 4, Share = 0.7f; // seconds
        return {.Type = BuffType::Flame,
                .Duration = Duration,
                .Effect = BuffEffectType::DamageOverTime,
                .Value = damage * Share / Duration * Battle::Stats().Factor(StatType::FlameDamage) *
                         UnitBuffs::TickTime,
                .Tint = {0.15f, 0.05f, 0, 0}};
    }

    Ref<Trail> _trail;

    TrapCraft _craft;
    float _range = 0.36f;  // units, of its blast
    float _leftBehind = 0; // damage of what those whom it kills leave behind
    Lob _way;
    Ref<Unit> _target;
    int _echoes = 0;
    Vec2 _drift; // units a second
    float _coasted = 0, _untilSmoke = 0;
    bool _isArmed = false;
};
COMPONENT(Projectile_Barrage);

void Trap_Barrage::Throw(Vec2 from, Vec2 to, Unit* target, float damage, int echoes)
{
    // The random direction is just a start, as Fly sets it from the real movement. FlyTo has to
    // come before the first Fly, because it lays the way.
    auto* shell = ::SpawnAt<Projectile_Barrage>(
        "Projectile_Barrage", from, Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = Battle::Random().Direction(),
                           .Source = EffectSourceContext::FromTrap(this),
                           .Damage = damage});
    if (!shell)
        return;
    shell->FlyTo(to, target);
    shell->SetEchoes(echoes);
    Sound::Play("barrage_whoosh", from, 0.6f, Looks::Random().Range(1.2f, 1.5f));
}

void Projectile_Barrage::Burst(Vec2 place)
{
    struct Victim
    {
        Ref<Unit> Who;
        Vec2 Place, Velocity;
        bool HadShield;
    };
    constexpr float PushH = 160, PushV = 5;
    const float range = _range * Battle::Stats().Factor(StatType::ExplosionRange);
    // Victims are noted down before the blast, as it may kill them or use up their shields. Place,
    // velocity and shield are copied because the unit may no longer be there to ask.
    std::vector<Victim> victims;
    for (Unit& unit : Units::Within(place, range, MaskOf(Layer::GroundUnit)))
        if (unit.Side() != SideType::Player && !unit.IsDead())
            victims.push_back({&unit, unit.Position(), unit.Velocity(), unit.Shield() > 0});

    Blast{.Range = _range,
          .Damage = Damage(),
          .Source = Source(),
          .SparesPlayerUnits = true,
          .SparesPlayerObjects = true,
          .LeastPush = 0,
          .MostPush = 0}
        .Burst(place);

    const int activation = Battle::NextActivation();
    for (const Victim& victim : victims)
    {
        Unit* unit = victim.Who.Get();
        if (!unit || unit->IsDead())
        {
            // For those who did not outlive the blast there is just this charm, at the place noted
            // before; what follows is for survivors.
            if (_craft.HasCharm(ChainLetter))
                Projectile_EnergyBall::LeaveBehind(victim.Place, victim.Velocity, _leftBehind,
                                                   Source());
            continue;
        }
        if (_craft.HasTrait(ShieldCracker) && victim.HadShield)
            unit->DamageShield(1);
        if (_craft.HasTrait(ArmourPiercing))
            unit->DecreaseArmor(1);
        if (_craft.HasCharm(Tinderbox))
            unit->AddBuff(Fire(Damage()), Source(), activation);
        if (_craft.HasTrait(LoudBang))
        {
            // Somebody right at the centre has no direction away, so he is pushed along {0, 1}.
            const Vec2 away = (unit->Position() - place).Normalized();
            unit->Knockback(away == Vec2{} ? Vec2{0, 1} : away, PushH, PushV, SourceTrap());
        }
    }
}
