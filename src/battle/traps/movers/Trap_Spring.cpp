/*
 * Throws the units standing on it forward and upward, with a force that can grow by waiting, kills
 * and ascension. Update gathers the waiting time and, with the Sticky trait, slows whoever is on
 * the trap in between. OnSkillAction reads force and lift once, throws and hurts each unit, adds
 * bombs if the trait is there, and only then spends the waiting time. ForceFactor and Lift both
 * draw on Tension, so distance and height rise together.
 */
#include "battle/control/Battle.h"
#include "battle/traps/Trap.h"
#include "battle/traps/throwers/Projectile_Grenade.h"
#include "battle/units/Unit.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID Limping{1, 1}, BuildsUp{1, 2}, ThrowsAFewFarther{2, 0}, GrowsByKills{2, 1},
    LongCombos{2, 2}, Sticky{3, 0}, Bombs{3, 1};
constexpr int FiveGuests = 0, ForceHurts = 1; // charms
} // namespace

// Throws everyone who stands on it through the air, the way it looks.
class Trap_Spring : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("bombDamage", &Trap_Spring::_bombDamage);
    }

    std::string GetTopPanelStat1String() const override
    {
        const std::string damage = DamageText(ModifiedForce() * DamagePerForce());
        // The line break is added only when there is a damage text, so a spring that does no
        // damage shows no blank line.
        return damage + (damage.empty() ? "" : "\n") + ForceText();
    }

protected:
    void Update() override
    {
        Trap::Update();
        // Time counts only while the trap is loaded and the game clock moves. As the tension is
        // part of the force, each step has to be followed by a Refresh.
        if (IsLoaded() && HasTrait(BuildsUp) && Time::Game.Delta > 0)
        {
            _waitedTime += Time::Game.Delta;
            Refresh();
        }
        if (HasTrait(Sticky) && !IsStunned())
            SlowAll(Time::Game.Delta);
    }

    bool IsThrowing() const override { return true; }

    bool IsUnitInSight() const override
    {
        constexpr int Guests = 5;
        // With the charm it waits for five targets, and the usual test of the base class is not
        // asked at all.
        return HasCharm(FiveGuests) ? FindTargets().Count() >= Guests : Trap::IsUnitInSight();
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float FullyThrown = 4; // more have to share what throws as many
        const Hits<Unit> targets = FindMovable();
        const int count = targets.Count();
        // Six units get 4 / 6, about 0.67 of force and lift each. The inner maximum keeps an empty
        // trap from dividing by zero.
        const float share = std::min(1.0f, FullyThrown / static_cast<float>(std::max(count, 1)));
        // Damage comes from the whole force, before it is shared, so a crowd flies less far but is
        // hurt no less. The bombs get the unshared values too.
        const float force = ModifiedForce(), lift = Lift(), damage = force * DamagePerForce();
        for (Unit& unit : targets)
        {
            Throw(unit, force * share, lift * share, count);
            if (damage > 0 && unit.Side() == SideType::Enemy)
                DamageUnit(unit, damage, AttackType::Physical);
        }
        if (HasTrait(Bombs))
            ThrowBombs(force, lift);
        // Must come after everything that reads the force, since it brings the tension back to
        // zero.
        _waitedTime = 0;
        Refresh();
    }

    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        constexpr int Many = 50;
        Trap::NoteHit(damage, isKill, attack);
        // Equality makes this a single reward: the 50th kill gives it and later ones pass by.
        // Kills made without the trait are not counted.
        if (isKill && HasTrait(GrowsByKills) && ++_kills == Many)
            Strengthen({.Force = 0.5f});
    }

    // The two shares multiply: an ascended trap with BuildsUp that has waited 20 seconds has 1.5 *
    // (1 + 2) = 4.5.
    float ForceFactor() const override { return (1 + ByAscension()) * (1 + Tension()); }

private:
    float ByAscension() const { return IsAscensionUpgraded() ? 0.5f : 0; } // a share
    float Tension() const                                                  // likewise
    {
        constexpr float PerSecond = 0.1f, Longest = 50; // seconds that it has waited
        // Waiting pays up to 50 seconds, which gives a tension of 5, six times the plain force.
        return HasTrait(BuildsUp) ? PerSecond * std::min(_waitedTime, Longest) : 0;
    }

    // What makes it throw farther makes it throw higher, but less so. Only who has waited throws
    // by all of it.
    float Lift() const
    {
        constexpr float PerForce = 0.012f, Less = 0.7f;
        const float bonus = Bonus().Force;
        // A force bonus of 0.5 makes the height 1 + 0.7 * 0.5 = 1.35 times as great. With BuildsUp
        // and 20 seconds of waiting there is a further factor of 1 + 2 + 0.5 = 3.5.
        return PerForce * PlainForce(MasteryBonus("forceBonusPerLevel")) * (1 + Less * bonus) *
               (1 + EmpowerValue()) * (1 + Less * ByAscension()) *
               (HasTrait(BuildsUp) ? 1 + Tension() + bonus : 1);
    }

    float DamagePerForce() const
    {
        constexpr float ByCharm = 0.01f, ByRelic = 0.05f;
        // Zero without the charm and both relics, and then no unit is damaged by the throw. The
        // charm with two relics gives 0.01 + 0.1 = 0.11, so a force of 50 does 5.5.
        return (HasCharm(ForceHurts) ? ByCharm : 0) +
               ByRelic * static_cast<float>(RelicCount("Common_RammingPlate") +
                                            RelicCount("Uncommon_PurpleWhip"));
    }

    void Throw(Unit& unit, float force, float lift, int count)
    {
        constexpr int AFew = 3;
        constexpr float More = 0.5f, LimpTime = 3, ComboTime = 2; // a share, seconds
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        unit.Knockback(Forward(), force, lift, this);
        // The number is that of everyone in this throw, not of enemies alone. With three or fewer
        // nothing is shared, so the extra push is half of the full force.
        if (HasTrait(ThrowsAFewFarther) && count <= AFew)
            unit.Knockback(Forward(), force * More, lift, this);
        unit.ComboSources.Add(DamageSourceIndex(), 0);
        if (HasTrait(LongCombos))
            unit.ComboSources.Add(GameConstants::DamageSourceIndex_Trap_Spring_Trait, ComboTime);
        if (HasTrait(Limping))
            unit.AddSubbuff(SubbuffType::SpringSlow, LimpTime, source, true);
    }

    void ThrowBombs(float force, float lift)
    {
        constexpr float Beside = 0.06f, Spread = 5; // units, degrees
        Random& random = Battle::Random();
        // One bomb from each diagonal corner, four in all; the statistic below must be kept in
        // step with this list.
        for (Vec2 corner : {Vec2{-1, -1}, {-1, 1}, {1, -1}, {1, 1}})
            ::SpawnAt<Projectile_Grenade>(
                "Projectile_Grenade", Position() + corner * Beside,
                Battle::Instance()->ParentOfShots(),
                Projectile_Grenade::Throw{
                    .Direction = Forward().Turned(random.Range(-Spread, Spread)),
                    .Damage = _bombDamage * (1 + MasteryBonus("forceBonusPerLevel")),
                    .ForceH = force * random.Range(0.35f, 0.65f),
                    .ForceV = lift * random.Range(0.9f, 1.1f),
                    .Source = EffectSourceContext::FromTrap(this)});
        AddStat(UserStatProfile::Key_Spring_TraitBomb, 4);
    }

    void SlowAll(float seconds)
    {
        constexpr float Interval = 0.25f, Speed = 0.65f; // seconds, a share
        constexpr float Overlap = 0.05f; // seconds, so that nobody gets loose in between
        // The countdown moves only with passing time. It begins at zero, so the first call slows
        // at once; after that each slowing of 0.3 seconds is renewed about every 0.25.
        if (seconds <= 0 || (_untilSlowing -= seconds) > 0)
            return;
        _untilSlowing = Interval;
        const BuffProfile glue = {.Type = BuffType::Tar,
                                  .Duration = Interval + Overlap,
                                  .Effect = BuffEffectType::MoveSpeed,
                                  .Value = Speed};
        // Targets may also be things that are not units; those cannot be slowed and are skipped.
        for (HittableObject& target : FindTargets())
            if (Unit* unit = dynamic_cast<Unit*>(&target))
            {
                unit->AddBuff(glue, EffectSourceContext::FromTrap(this));
                unit->ComboSources.Add(DamageSourceIndex(), 0);
                Battle::NoteActivity(Battle::Activity::Traps);
            }
    }

    float _bombDamage = 10;
    int _kills = 0;
    float _waitedTime = 0, _untilSlowing = 0; // seconds
};
COMPONENT(Trap_Spring);
