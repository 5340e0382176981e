/*
 * A trap that strikes the targets and corpses in its range when its clip's event comes.
 * OnSkillAction counts the units first, because two of the bonuses depend on how few there are,
 * then strikes the targets one by one and the corpses last. DrawNearer merely sets _pullTime, at
 * the strike and again when the attack is over; Update does the pulling until that time has run
 * out.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitCorpse.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "profile/parts/UserStatProfile.h"

namespace
{
constexpr TraitID PersonalAttention{1, 1}, WarmWelcome{2, 0}, SlopingFloor{2, 1}, DoubleTake{3, 0};
constexpr int File = 0, Carpet = 2; // charms
} // namespace

// Spikes shoot up through whoever stands on them.
class Trap_Spike : public Trap
{
protected:
    void Update() override
    {
        Trap::Update();
        if (_pullTime <= 0)
            return;
        _pullTime -= Time::Game.Delta;
        // The targets are looked up again at each step, so those who walk in meanwhile are drawn
        // to the middle too. Targets that aren't units stay where they are.
        for (HittableObject& target : FindTargets())
            if (Unit* unit = dynamic_cast<Unit*>(&target))
                unit->Pull((Position() - unit->Position()).Normalized() * ModifiedForce(), this);
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr int Few = 5;
        DrawNearer();
        const Hits<HittableObject> targets = FindTargets();
        int count = 0;
        // Only units count towards the limits, falling ones included, though the loop below passes
        // over those.
        for (const HittableObject& target : targets)
            count += target.IsUnit();
        // Drawn once for the whole strike, so that the buffs of all survivors carry the same
        // number.
        const int activation = Battle::NextActivation();
        const bool isPersonal = HasTrait(PersonalAttention) && count <= Few;
        const float alone =
            count <= 1 ? static_cast<float>(RelicCount("Common_PerforatingTip")) : 0;
        for (HittableObject& target : targets)
        {
            Unit* unit = dynamic_cast<Unit*>(&target);
            if (unit && unit->IsFalling())
                continue;
            const Vec2 place = target.Position();
            float factor = isPersonal ? 2 : 1;
            if (unit && HasTrait(WarmWelcome) && unit->HP() >= unit->MaxHP())
                factor += 1;
            // Comes before the blow, so that the point of armour is already gone when the damage
            // arrives.
            if (unit && IsAscensionUpgraded())
                unit->DecreaseArmor(1);
            // The relic's points are added before the factor. A single unhurt unit, with both
            // traits, one relic and a damage of 10, takes (10 + 1) * 3 = 33.
            const bool isKilled =
                DamageUnit(target, (ModifiedDamage() + alone) * factor, AttackType::SpikeTrap);
            if (unit && !isKilled && !unit->IsDead())
                AddHitBuffs(*unit, activation);
            if (isPersonal)
                EffectManager::SpawnBloodExplosion(place, {.Scale = 0.5f});
            EffectManager::SpawnBlood(place, {.Count = Looks::Random().Within(2, 5)});
        }
        const int corpses = StrikeCorpses();
        if (!targets.IsEmpty() || corpses > 0)
            EffectManager::SpawnSpikeTrapSpikes(Position(), HasTrait(DoubleTake));
        EffectManager::SpawnFieldLight(Position(), 0.5f, {0.1f, 0, 0.1f}, {{}, 0.2f});
    }
    void OnAttackOver() override { DrawNearer(); }

    float DamageBonus() const override
    {
        constexpr float PerNeighbour = 0.4f;
        // Three neighbours give 1.2.
        return HasCharm(Carpet) ? PerNeighbour * static_cast<float>(Traps::NeighborCount(*this))
                                : 0;
    }
    float FlatDamageBonus() const override
    {
        return HasCharm(File) ? static_cast<float>(TraitTier()) : 0;
    }
    std::string ClipOf(std::string_view name) const override
    {
        const bool isTwice = name == "Attack" && HasTrait(DoubleTake);
        // The bare name is compared, and the suffix goes behind whatever the base makes of it.
        return Trap::ClipOf(name) + (isTwice ? "_Twice" : "");
    }

private:
    void DrawNearer()
    {
        constexpr float Time = 0.4f; // seconds
        if (HasTrait(SlopingFloor))
            _pullTime = Time;
    }

    int StrikeCorpses()
    {
        int count = 0;
        const Rect area = Range().Hit.Moved(Position());
        for (UnitCorpse& corpse :
             Hits<UnitCorpse>(Physics::InBox(area.Min, area.Max, MaskOf(Layer::Corpse))))
        {
            // Corpses take the plain damage, without the factor and the relic's points that the
            // targets get.
            corpse.Damage({.Damage = ModifiedDamage(),
                           .HitPosition = Position(),
                           .Type = AttackType::SpikeTrap});
            ++count;
        }
        AddStat(UserStatProfile::Key_Spike_DestroyedCorpse, count);
        return count;
    }

    float _pullTime = 0; // seconds
};
COMPONENT(Trap_Spike);
