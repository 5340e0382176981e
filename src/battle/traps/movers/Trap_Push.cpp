/*
 * Shoves the units it finds in the direction it faces or, at the Press tier, crushes them between
 * two linked traps. Each action frame goes to Push or Squeeze by tier, and is then counted in
 * _pushes and passed on to Swell, so what a push gains is felt from the next one on. Push hands
 * enemies to Hurt when something solid is ahead or the KnuckleRing charm is there. Squeeze keeps
 * the units it has lifted in _held until Release sets them down, which loading and destruction do
 * as well.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID StunsAtWalls{1, 1}, CountsTwiceInCombos{1, 2}, TakesArmour{2, 1}, GetsWarm{2, 2},
    Punches{3, 1};
constexpr int KnuckleRing = 0, TallyStick = 1, LongMemory = 2; // charms
constexpr int Press = 5; // the tier at which two of them crush whoever is between
} // namespace

// Shoves whoever stands before it away from the wall. Only what they are shoved against hurts.
class Trap_Push : public Trap
{
public:
    bool IsFreeUpgradeAvailable() const override { return HasCharm(TallyStick) && TraitTier() < 2; }
    std::string GetFreeUpgradeDescription() const override
    {
        return ProgressText("@UI_Charm_FreeUpgrade_Kills", _kills, KillsPerFreeTrait);
    }
    std::string GetTopPanelStat1String() const override
    {
        return Trap::GetTopPanelStat1String() + "\n" + ForceText();
    }

protected:
    void OnSkillAction(const AnimationClip::Frame& frame) override
    {
        if (Tier() == Press)
            Squeeze(frame.Event);
        else
            Push();
        ++_pushes;
        Swell();
    }

    // Whatever cuts a squeeze short, nobody stays in the air.
    void Load() override
    {
        // Comes before the base loads, so that a new round never begins with units still impaled
        // from the last squeeze.
        Release();
        Trap::Load();
    }
    void OnDestroy() override { Release(); }

    void NoteHit(float damage, bool isKill, AttackType attack) override
    {
        Trap::NoteHit(damage, isKill, attack);
        // The order of the tests matters: a kill counts only while the free upgrade is available,
        // and the tally goes back to zero only once AddFreeTrait has succeeded. If it fails, the
        // tally stays full and the next kill tries again.
        if (isKill && IsFreeUpgradeAvailable() && ++_kills >= KillsPerFreeTrait && AddFreeTrait())
            _kills = 0;
    }

    bool IsThrowing() const override { return Tier() != Press && !HasTrait(Punches); }

    float ForceFactor() const override
    {
        constexpr float Ascension = 1.5f, Warmth = 0.1f;
        constexpr int PushesPerStep = 5;
        // Whole steps only, by integer division: 12 pushes make 2 steps and a factor of 1.2, or
        // 1.8 with the ascension upgrade.
        const int steps = HasTrait(GetsWarm) ? _pushes / PushesPerStep : 0;
        return (IsAscensionUpgraded() ? Ascension : 1) * (1 + Warmth * static_cast<float>(steps));
    }

private:
    void Push()
    {
        // More than four have to share what would throw four.
        constexpr float FullyPushed = 4;
        constexpr float Lift = 3;
        const Hits<Unit> targets = FindMovable();
        // At least one, so that the division below holds when nobody is there.
        const auto count = static_cast<float>(std::max(targets.Count(), 1));
        // Up to four units get the full force; eight get 4 / 8, half of it each.
        const float force = ModifiedForce() * std::min(1.0f, FullyPushed / count);
        const bool isAgainstWall = IsBlockedAhead();
        for (Unit& unit : targets)
        {
            // With Punches nobody is moved, but the force is still reckoned, as Hurt needs it for
            // the whips.
            if (!HasTrait(Punches))
                unit.Knockback(Forward(), force, Lift, this);
            if (unit.Side() == SideType::Enemy && (isAgainstWall || HasCharm(KnuckleRing)))
                Hurt(unit, force, isAgainstWall);
        }
    }

    void Hurt(Unit& unit, float force, bool isAgainstWall)
    {
        constexpr float MoreMemory = 5, WallStun = 1.5f, SkillStun = 0.7f; // seconds
        constexpr float DamagePerForce = 0.05f;                            // for each whip
        // The damage below may do away with the unit, so from then on it is reached through this
        // reference, which is tested first, and no longer through the parameter.
        const Ref<Unit> target = &unit;
        const float memory = HasCharm(LongMemory) ? MoreMemory : 0;
        if (HasTrait(CountsTwiceInCombos))
            unit.ComboSources.Add(GameConstants::DamageSourceIndex_Trap_Push_Trait, memory);
        if (HasCharm(LongMemory))
            unit.ComboSources.Add(DamageSourceIndex(), memory);
        // Armour is taken before the blow lands, not after it.
        if (HasTrait(TakesArmour))
            unit.DecreaseArmor(1);
        DamageUnit(unit, ModifiedDamage(), AttackType::Physical);
        if (const int whips = RelicCount("Uncommon_PurpleWhip");
            whips > 0 && target && !target->IsDead())
            DamageUnit(*target, force * DamagePerForce * static_cast<float>(whips),
                       AttackType::Physical);
        if (!target || target->IsDead())
            return;
        // The two stuns add up: with both, against a wall, it lasts 1.5 + 0.7 = 2.2 seconds. The
        // second needs no wall, so it also follows a hit that came by the charm.
        const float stun = (isAgainstWall && HasTrait(StunsAtWalls) ? WallStun : 0) +
                           (Battle::Stats().Has(StatType::PushWallStunProbability) ? SkillStun : 0);
        if (stun > 0)
            target->ApplyStun(stun, EffectSourceContext::FromTrap(this));
    }

    // Whether something solid stands behind the tile before it.
    bool IsBlockedAhead() const
    {
        const Cell step = StepOf(GetFacing());
        // Two steps from its own tile: the first is where the shoved units stand, the second is
        // what they would be pushed against. Where there is no tile, nothing counts as solid.
        const Tile* tile = Field::Instance()->GetTile(ParentTile().GetCell() + step + step);
        return tile && (tile->IsFilled() ||
                        (tile->InstalledDecoration() && tile->InstalledDecoration()->BlocksTile()));
    }

    // Two that are linked hold whoever is between them, crush him and let him go. One of them
    // leads; the other only moves along.
    void Squeeze(std::string_view event)
    {
        constexpr float Height = 0.15f;
        // Both traps run the same animation action, so without this test each victim would be
        // crushed twice.
        if (!IsLeader() || !LinkedTrap())
            return;
        const Vec2 own = ParentTile().Position(), other = LinkedTrap()->ParentTile().Position();
        const bool isAcross = StepOf(GetFacing()).Column != 0;
        for (HittableObject& target : FindTargets())
        {
            const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
            if (!unit)
                continue;
            if (event == "Squeeze")
            {
                const Vec2 middle = Lerp(own, other, 0.5f);
                // Only the axis along which the traps face each other is centred. With traps at X
                // 2 and 4, a unit goes to X 3 and keeps its Y.
                unit->SetPlace(isAcross ? Vec2{middle.X, unit->Position().Y}
                                        : Vec2{unit->Position().X, middle.Y});
                unit->SetImpale(true, Height);
                _held.push_back(unit);
                // Lifting does no damage. Any other event, "Release" included, falls through to
                // the blow below, so victims are hurt before they are let go.
                continue;
            }
            EffectManager::SpawnBlood(unit->Position(), {});
            DamageUnit(*unit, ModifiedDamage(), AttackType::Physical);
        }
        if (event == "Release")
            Release();
    }
    void Release()
    {
        // The list is emptied before anyone is set down, so a second call finds nothing to do.
        // Units that are gone by now are skipped.
        for (const Ref<Unit>& unit : std::exchange(_held, {}))
            if (unit)
                unit->SetImpale(false, 0);
    }

    // A relic makes every push stronger than the last, until it has to take a breath.
    void Swell()
    {
        constexpr float PerRelic = 0.2f, Most = 2;
        const float swelling =
            _swelling + PerRelic * static_cast<float>(RelicCount("Common_CrescendoPiston"));
        const float next = swelling < Most ? swelling : 0;
        // Strengthen gets the difference from the last swelling, not the whole. Three relics give
        // 0.6, 0.6 and 0.6; the next sum, 2.4, is past the limit, so 1.8 is taken back and it
        // starts from nothing.
        Strengthen(
            {.Force = next - std::exchange(_swelling, next)}); // which also counts the pushes
    }

    int _pushes = 0, _kills = 0;
    float _swelling = 0; // a share of its force
    std::vector<Ref<Unit>> _held;
};
COMPONENT(Trap_Push);
