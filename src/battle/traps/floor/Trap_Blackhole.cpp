/*
 * Drags units towards the trap for a while, then applies whatever traits, charms and relics add to
 * those still in reach. OnSkillAction only starts the show and a coroutine; the coroutine waits
 * out the warning, pulls frame by frame, rests briefly and calls Finish. Finish goes over the
 * units in the hit box once, gathers the enemies for Choose, and may release marbles, which are
 * projectiles that live on by themselves. Between uses the trap keeps its count towards a free
 * trait and the damage that kills have added.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

namespace
{
constexpr TraitID LongBreath{1, 2}, ChosenOne{2, 0}, TightSqueeze{2, 1}, HeavyLegs{2, 2},
    Indigestion{3, 0}, Marbles{3, 1};
constexpr int LooseChange = 0, Anniversary = 1, LeadWeights = 2; // charms
constexpr int UsesPerTrait = 50;
} // namespace

// Pulls all around it together for a while, but nobody against a wall: he would hang there for
// ever. What it has learnt happens to them at the end.
class Trap_Blackhole : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("pullTime", &Trap_Blackhole::_pullTime);
        field("chosenDamage", &Trap_Blackhole::_chosenDamage);
    }

    bool IsFreeUpgradeAvailable() const override
    {
        return HasCharm(Anniversary) && TraitTier() < 2;
    }
    std::string GetFreeUpgradeDescription() const override
    {
        return ProgressText("@UI_Charm_FreeUpgrade_Uses", _uses, UsesPerTrait);
    }

    std::string GetTopPanelStat1String() const override
    {
        if (!HasTrait(ChosenOne) && !HasTrait(TightSqueeze))
            return ForceText();
        return DamageText(HasTrait(ChosenOne) ? _chosenDamage : SqueezeDamage()) + "\n" +
               ForceText();
    }

protected:
    bool IsUnitInSight() const override
    {
        // One target in clear line is enough. Those that ignore the sight check never set the trap
        // off by themselves.
        for (const HittableObject& target : FindTargets())
            if (!target.IgnoreTrapSightCheck && CanAim(Position(), target.Position()))
                return true;
        return false;
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Frames = 20, Unevenness = 0.1f; // seconds
        Rearm(Battle::Random().Range(-Unevenness, Unevenness));
        // The order matters: a use counts only while the charm can still give a trait, and the
        // count starts over only when AddFreeTrait succeeds. If it fails, the next use tries
        // again.
        if (IsFreeUpgradeAvailable() && ++_uses >= UsesPerTrait && AddFreeTrait())
            _uses = 0;
        // Twenty frames are spread over warning and pull: 0.35 + 2 seconds gives a rate of about
        // 8.5, and with LongBreath 3.35 seconds gives about 6.
        GetAnimator()->SetRate(Frames /
                               (Warning + PullTime())); // it stays open as long as it pulls
        EffectManager::SpawnAnimatedStationaryParticle(
            Position(), "BlackholeSwirl",
            {.Rotation = Looks::Random().Range(0, 360),
             .Scale = Range().Hit.Max.X / PicturedReach});
        EffectManager::SpawnDistortionRing(Position(), {0.4f, 0.7f, 3, 2, 9});
        EffectManager::SpawnFieldLight(Position(), 1, {PullTime(), Warning, 0.3f},
                                       {.Additive = {0.7f, 0.4f, 1, 1}, .Intensity = 0.4f});
        StartRoutine(Coroutine_Pull());
    }

    float ForceBonus() const override
    {
        constexpr float PerTrait = 0.1f;
        // With the charm, a trait tier of 2 adds 0.2.
        return HasCharm(LeadWeights) ? PerTrait * static_cast<float>(TraitTier()) : 0;
    }
    float ForceFactor() const override { return IsAscensionUpgraded() ? 1.5f : 1; }

private:
    static constexpr float Warning = 0.35f;      // seconds until it pulls
    static constexpr float PicturedReach = 1.2f; // units, of the swirl
    static constexpr float Middle = 0.18f;       // units around it

    float PullTime() const { return _pullTime + (HasTrait(LongBreath) ? 1 : 0); }
    float SqueezeDamage() const
    {
        constexpr float PerLevel = 0.2f;
        // Mastery level 3, for instance, gives 1.6 times the modified damage.
        return ModifiedDamage() * (1 + PerLevel * static_cast<float>(MasteryLevel()));
    }

    Routine Coroutine_Pull()
    {
        constexpr float Rest = 0.15f; // seconds
        co_await GameSeconds(Warning);
        // Units are looked up anew each frame, so latecomers are dragged too, and one that gets
        // behind a wall is let go. Time runs by the game's delta, and a stun ends the loop early.
        for (float left = PullTime(); left > 0 && !IsStunned(); left -= Time::Game.Delta)
        {
            Battle::NoteActivity(Battle::Activity::Traps);
            for (Unit& unit : FindMovable())
                if (CanAim(Position(), unit.Position()))
                    PullCloser(unit);
            co_await NextFrame();
        }
        // A stun that cut the pull short also costs the finish: no damage, no coins, no marbles.
        if (IsStunned())
            co_return;
        co_await GameSeconds(Rest);
        Finish();
    }

    // Around the middle and never beyond it, however strong it is.
    void PullCloser(Unit& unit)
    {
        constexpr float Beside = 0.06f; // units
        const Vec2 way = Position() - unit.Position();
        // The last argument limits the pull to the distance left, less 0.06: from 0.5 units away
        // that is 0.44, and within 0.06 it is zero rather than negative.
        unit.Pull(way.Normalized() * ModifiedForce(), this, std::max(way.Length() - Beside, 0.0f));
    }

    void Finish(); // what happens to those it has caught
    void Choose(const std::vector<Ref<Unit>>& caught);
    static void Lighten(Unit& unit, int cores);
    void FireMarbles();

    float _pullTime = 2;      // seconds
    float _chosenDamage = 40; // grows with every kill

    int _uses = 0;
};
COMPONENT(Trap_Blackhole);

void Trap_Blackhole::Finish()
{
    constexpr float WhipShare = 0.05f, Forever = 1e8f; // of its force; seconds
    const int whips = RelicCount("Uncommon_PurpleWhip");
    const int cores = RelicCount("Common_AbsorptionCore");
    const BuffProfile heavyLegs = {.Type = BuffType::GravitySlow,
                                   .Duration = 3,
                                   .Effect = BuffEffectType::MoveSpeed,
                                   .Value = 0.7f};
    const auto source = EffectSourceContext::FromTrap(this);
    const Rect area = Range().Hit.Moved(Position());
    std::vector<Ref<Unit>> caught;
    int coins = 0;
    for (Unit& unit : Hits<Unit>(Physics::InBox(area.Min, area.Max, MaskOf(Layer::GroundUnit))))
    {
        // Damage further down may kill the unit, so the later steps ask this reference whether it
        // is still there before they touch it again.
        const Ref<Unit> victim = &unit;
        // Points from the unit towards the trap, and is taken before any damage, while the unit is
        // sure to exist.
        const Vec2 way = (Position() - unit.Position()).Normalized();
        if (!unit.IsTargettable() || !CanAim(Position(), unit.Position()))
            continue;
        if (unit.Side() == SideType::Enemy)
        {
            // The mark lasts practically for ever, so a unit that has paid its coin doesn't pay
            // again at the next pull.
            if (HasCharm(LooseChange) && !unit.HasSubbuff(SubbuffType::TeleportGold))
            {
                unit.AddSubbuff(SubbuffType::TeleportGold, Forever, {});
                ++coins;
            }
            if (HasTrait(HeavyLegs))
                unit.AddBuff(heavyLegs, source);
            if (cores > 0)
                Lighten(unit, cores);
            // Measured once, before the first blow, so squeeze and whip go by the same position.
            const bool isInMiddle = Distance(unit.Position(), Position()) < Middle;
            if (HasTrait(TightSqueeze) && isInMiddle)
                DamageUnit(unit, SqueezeDamage(), AttackType::Physical);
            // Two whips at a force of 100 deal 0.05 * 2 * 100 = 10.
            if (whips > 0 && isInMiddle && victim && !victim->IsDead())
                DamageUnit(unit, WhipShare * static_cast<float>(whips) * ModifiedForce(),
                           AttackType::Physical);
            // Added even if the blows above have just killed it, so it still counts towards the
            // strength of Choose.
            caught.push_back(victim);
        }
        // Outside the enemy branch, so units of any side are thrown. The direction is inwards,
        // which sends them over the middle.
        if (HasTrait(Indigestion) && victim && !victim->IsDead())
            victim->Knockback(way, ModifiedForce() * Battle::Random().Range(2, 3),
                              ModifiedForce() * Battle::Random().Range(0.01f, 0.015f), this);
    }
    if (GameManager* manager = GameManager::Instance(); manager && coins > 0)
    {
        // What AddGold returns is shown and recorded, not the number of coins, as the two may
        // differ.
        const auto gold =
            static_cast<int>(manager->AddGold(static_cast<float>(coins), GoldChangeReason::Misc));
        EffectManager::SpawnTextEffect(Format("${0}", gold), Position(), {}, 0.5f);
        AddStat(TrapCommonStatKey::Gold, gold);
    }
    // Has to wait until the loop is over, since the strike depends on how many were caught in all.
    if (HasTrait(ChosenOne))
        Choose(caught);
    if (HasTrait(Indigestion))
        EffectManager::SpawnDistortionRing(Position(), {0.2f, 1.6f, 0.3f, 3, 9});
    if (HasTrait(Marbles))
        FireMarbles();
}

// The more there were, the harder it strikes the one; and whom it kills, it remembers.
void Trap_Blackhole::Choose(const std::vector<Ref<Unit>>& caught)
{
    constexpr float PerUnit = 0.2f, PerKill = 4;
    std::vector<Unit*> all;
    // Some may have died since they were caught, hence the check of each reference. Bosses can't
    // be chosen, but they do count in the factor below.
    for (const Ref<Unit>& unit : caught)
        if (unit && unit->IsTargettable() && !unit->IsBossUnit())
            all.push_back(unit.Get());
    Unit* chosen = Battle::Random().Item(all);
    if (!chosen)
        return;
    EffectManager::SpawnSlashFlash(chosen->Position(), Looks::Random().Range(0, 360));
    // Five caught double the blow: 1 + 0.2 * 5 = 2, so 40 becomes 80. The chosen one counts as
    // well, so the least is 1.2.
    const float factor = 1 + PerUnit * static_cast<float>(caught.size());
    // A kill raises the base for all later uses of this trap, from 40 to 44 after the first.
    if (DamageUnit(*chosen, factor * _chosenDamage, AttackType::Physical))
        _chosenDamage += PerKill;
}

// Once in a life, whichever abyss it was.
void Trap_Blackhole::Lighten(Unit& unit, int cores)
{
    constexpr float PerCore = 0.1f, Least = 0.1f;
    // The exchange sets the flag and tells whether it was set before, so a second pull changes
    // nothing. Three cores give a factor of 0.7; from nine on it stays at 0.1.
    if (!std::exchange(unit.Known.IsLightened, true))
        unit.IncreaseWeight(std::max(1 - PerCore * static_cast<float>(cores), Least));
}

// ------------------------------------------------------------------------------------- its marbles

// Rolls about for a while and knocks everybody over.
class Projectile_KineticBall : public Projectile
{
public:
    void SetForce(float force) { _force = force; }

protected:
    void Fly(float seconds) override { _untilArmed -= seconds; }

    void OnHitObject(HittableObject& target) override
    {
        constexpr float Lift = 0.1f;
        const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
        // Both directions are taken before the strike, which may remove the target, and before the
        // bounce, so the victim is knocked the way the marble was rolling.
        const Vec2 away = (Position() - target.Position()).Normalized(), way = Direction();
        // In its first half second a marble passes through targets without harm or bounce, though
        // each such touch still wears it.
        if (_untilArmed <= 0)
        {
            Strike(target, Damage(), Attack());
            if (unit && !unit->IsDead())
                unit->Knockback(way, _force, Lift, SourceTrap());
            Bounce(away);
        }
        if (IsWornOut())
            End();
    }
    bool OnHitWall(const Contact& wall) override
    {
        Bounce(wall.Normal);
        return IsWornOut();
    }
    bool OnHitAllyObject(HittableObject& object) override
    {
        Bounce((Position() - object.Position()).Normalized());
        return IsWornOut();
    }
    void OnProjectileDestroy() override { EffectManager::SpawnImpact(Position(), 0.3f); }

private:
    // Asking is what counts the touch, so call it exactly once per contact. Targets, walls and
    // allied objects share the eleven, and the eleventh wears it out.
    bool IsWornOut() { return --_touchesLeft <= 0; } // by one more touch
    void Bounce(Vec2 normal)
    {
        constexpr float Noise = 5; // degrees
        const float into = Dot(Direction(), normal);
        // Mirrors the direction only when it heads into the surface: (1, 0) against the normal
        // (-1, 0) becomes (-1, 0). If it already moves away, mirroring would turn it back in, so
        // it follows the normal instead.
        const Vec2 way = into < 0 ? Direction() - normal * (2 * into) : normal;
        SetDirection(way.Turned(Battle::Random().Range(-Noise, Noise)));
        EffectManager::SpawnImpactDust(Position(), {.Count = 2, .Direction = -normal});
    }

    float _force = 150;
    float _untilArmed = 0.5f; // seconds
    int _touchesLeft = 11;
};
COMPONENT(Projectile_KineticBall);

void Trap_Blackhole::FireMarbles()
{
    constexpr int Count = 3;
    constexpr float ForceShare = 0.6f, FullTurn = 360;
    // One random angle turns the whole star while the marbles stay 120 degrees apart: a first of
    // 50 gives 50, 170 and 290.
    const float first = Battle::Random().Range(0, FullTurn);
    for (int i = 0; i < Count; ++i)
        if (auto* marble = dynamic_cast<Projectile_KineticBall*>(
                CreateProjectile("Projectile_KineticBall", {})))
        {
            marble->SetDirection(
                Vec2{1, 0}.Turned(first + FullTurn / Count * static_cast<float>(i)));
            // Replaces the marble's default force with 60 percent of what the trap has now; later
            // changes to the trap don't reach it.
            marble->SetForce(ModifiedForce() * ForceShare);
            marble->SetDamage(1);
        }
}
