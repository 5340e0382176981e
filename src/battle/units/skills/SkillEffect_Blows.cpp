// Blows, kicks and digging.
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"
#include "data/Creatures.h"
#include "engine/math/Looks.h"

// Strikes the targets one after another with the damage read once at the start. Attack() picks
// both the amount and the kind of damage, so a subclass changes the two together by overriding it.
class SkillEffect_PhysicalDamage : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo&, const Targets& targets) const override
    {
        const float damage = who.GetDamage(Attack());
        // The user is checked before each blow, so if it dies midway the remaining targets are
        // spared.
        for (const Ref<HittableObject>& target : targets)
            if (target && !who.IsDead())
            {
                HittableObject& struck = *target; // readable as long as this lasts
                // Read before the blow, so that the flash appears where the target stood when it
                // was struck.
                const Vec2 at = struck.Position();
                who.Strike(struck, damage, Attack());
                if (who.GetType() == UnitType::SkeletonWarrior ||
                    who.GetType() == UnitType::ArsenalSword)
                    EffectManager::SpawnSlashFlash(Lerp(at, who.Position(), 0.33f),
                                                   Looks::Random().Range(0, 359),
                                                   Looks::Random().Range(0.25f, 0.4f));
                // A yes from the user's own check ends the round, and later targets get nothing.
                if (who.CheckAttackTauntingObject(damage, struck))
                    break;
            }
        Battle::NoteActivity(Battle::Activity::Traps);
    }

protected:
    virtual AttackType Attack() const { return AttackType::Physical; }
};
SKILL_EFFECT(PhysicalDamage);

class SkillEffect_MagicDamage : public SkillEffect_PhysicalDamage
{
protected:
    AttackType Attack() const override { return AttackType::Magic; }
};
SKILL_EFFECT(MagicDamage);

// Plainer than PhysicalDamage: it goes through all targets without asking whether the user still
// lives, and without flash or taunt check.
class SkillEffect_Dig : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo&, const Targets& targets) const override
    {
        for (const Ref<HittableObject>& target : targets)
            if (target)
                who.Strike(*target, who.GetDamage(AttackType::Physical), AttackType::Physical);
        Battle::NoteActivity(Battle::Activity::Traps);
    }
};
SKILL_EFFECT(Dig);

// Doors and barricades are kicked down.
class SkillEffect_Kick : public SkillEffect_PhysicalDamage
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        constexpr int AnyKick = 2000; // kicks of all kinds are one source
        const auto source = EffectSourceContext::FromUnit(&who, AnyKick);
        for (const Ref<HittableObject>& target : targets)
        {
            if (!target)
                continue;
            if (!target->IsUnit())
            {
                // Things that are no units can't be knocked back, so each goes to the plain blow
                // as a list of one.
                SkillEffect_PhysicalDamage::Apply(who, skill, {target});
                continue;
            }
            // The cast is unchecked and relies on the IsUnit test above.
            Unit& kicked = static_cast<Unit&>(*target);
            // From the kicker to the kicked, so the unit flies away from its attacker.
            const Vec2 way = (kicked.Position() - who.Position()).Normalized();
            kicked.Knockback(way, skill.ForceH, skill.ForceV);
            kicked.Damage({.Damage = who.GetDamage(AttackType::Physical),
                           .HitPosition = kicked.Position(),
                           .DamageSourceIndex = AnyKick,
                           .SourceContext = source});
        }
    }
};
SKILL_EFFECT(Kick);
