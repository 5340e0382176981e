/*
 * Strikes one unit at a time and weighs the trap's damage against his HP: a stronger one is only
 * hurt, a weaker one dies by the hex and a critter or demon is summoned in his place. Curse
 * answers who stands there afterwards, and the jumping routine searches onwards from him. The
 * check before an attack refuses bosses and critters, but the strike itself passes over critters
 * only, so a boss in reach can be hit once another target has set it off.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/called/Unit_Critter.h"
#include "data/Creatures.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

namespace
{
constexpr TraitID Learns{1, 2}, Explodes{2, 1}, Freezes{2, 2}, MakesDemons{3, 0}, JumpsOn{3, 1};
} // namespace

// Stares at somebody until he is something small and hopping. Whoever is too strong for that is
// only hurt.
class Trap_Hex : public Trap
{
protected:
    // It doesn't begin with bosses, nor with those whom it has changed.
    bool IsUnitInSight() const override
    {
        for (HittableObject& target : FindTargets())
            if (const Unit* unit = dynamic_cast<Unit*>(&target); unit && IsWorthIt(*unit))
                return true;
        return false;
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float Front = -0.11f; // of its four lashes, units
        constexpr int Jumps = 2;
        for (HittableObject& target : FindTargets())
        {
            Unit* unit = dynamic_cast<Unit*>(&target);
            if (!unit || unit->GetType() == UnitType::Critter)
                continue;
            // Read before Curse, for the unit may be gone afterwards and the lashes still need a
            // point to end at.
            const Vec2 place = unit->Position();
            Unit* left = Curse(*unit);
            for (float x : {0.11f, -0.11f, 0.04f, -0.04f})
                EffectManager::CreateHexLightning(Position() + Turned({x, Front}), place);
            if (HasTrait(JumpsOn) && left)
                StartRoutine(Coroutine_JumpOn(left, Jumps));
            return;
        }
    }

private:
    static bool IsWorthIt(const Unit& unit)
    {
        return unit.IsTrapTarget() && !unit.IsBossUnit() && unit.GetType() != UnitType::Critter;
    }

    // Answers who stands there now.
    Unit* Curse(Unit& unit)
    {
        const Vec2 place = unit.Position();
        // Held as a Ref because damage or death may remove him; it is asked again after Dead,
        // where the plain reference could no longer be relied on.
        const Ref<Unit> target = &unit;
        const float damage = ModifiedDamage();
        EffectManager::SpawnSmoke(
            place, {Looks::Random().Within(5, 6), 0.1f, 2, 0.2f, 0.8f, 0.2f, 0.15f, 0.04f});
        // Equal is enough: with 40 damage a unit at 50 HP is hurt, one at 40 HP is changed.
        if (damage < unit.HP())
        {
            DamageUnit(unit, damage, AttackType::Physical);
            return target.Get();
        }
        const EffectSourceContext source = EffectSourceContext::FromTrap(this);
        unit.ComboSources.Add(DamageSourceIndex(), 0);
        unit.Dead(UnitDeathReason::Hex, source);
        if (target && !target->IsDead()) // he has only changed his shape
            return target.Get();
        // Neither a wounded unit nor one that changed his shape gets this far, so only real deaths
        // add the point. The damage was read earlier, so the burst of this replacement doesn't
        // include it.
        if (HasTrait(Learns))
            Strengthen({.FlatDamage = 1});
        return Replace(place, damage);
    }

    Unit* Replace(Vec2 place, float damage)
    {
        constexpr float StrengthPerLevel = 0.25f, ShareOfBurst = 0.02f;
        Unit* made =
            SpawnMinion(HasTrait(MakesDemons) ? UnitType::Demon : UnitType::Critter, place);
        if (!made)
            return nullptr;
        if (HasTrait(MakesDemons))
        {
            // At mastery level 2 this is 1 + 0.25 * 2 = 1.5, for health and damage alike.
            const float strength = 1 + StrengthPerLevel * static_cast<float>(MasteryLevel());
            made->IncreaseMaxHP(strength);
            made->IncreaseDamage(strength);
        }
        else if (auto* critter = dynamic_cast<Unit_Critter*>(made))
        {
            // Explodes is asked first, so a critter gets one of the two at most. A damage of 50
            // gives a burst of 50 * 0.02 = 1.
            if (HasTrait(Explodes))
                critter->SetToExplode(damage * ShareOfBurst);
            else if (HasTrait(Freezes))
                critter->SetFrost();
        }
        return made;
    }

    // From whoever stands where it struck last. He who has survived may be struck again.
    Routine Coroutine_JumpOn(Ref<Unit> from, int jumps)
    {
        constexpr float Pause = 0.2f, Reach = 0.8f; // seconds, units
        for (; jumps > 0; --jumps)
        {
            co_await GameSeconds(Pause);
            if (!from)
                co_return;
            const Vec2 place = from->Position();
            Unit* next = Units::Nearest(place, Reach, IsWorthIt, TargetLayers());
            if (!next)
                co_return;
            EffectManager::CreateHexLightning(place, next->Position());
            // A null answer ends the chain at the check after the next pause. With two jumps, one
            // attack strikes three times at most.
            from = Curse(*next);
        }
    }
};
COMPONENT(Trap_Hex);
