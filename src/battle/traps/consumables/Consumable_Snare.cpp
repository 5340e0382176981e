/*
 * Strikes the nearest target once with modified physical damage when the skill's action comes,
 * spraying blood at the victim and leaving more at the trap; when nobody is near, nothing happens
 * at all.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Bites the nearest enemy, once and hard.
class Consumable_Snare : public ConsumableTrap
{
protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        Unit* target = NearestTarget();
        if (!target)
            return;
        EffectManager::SpawnBlood(target->Position(), {});
        EffectManager::SpawnBloodExplosion(Position(), {.Scale = 0.5f});
        EffectManager::SpawnBloodPool(Position(), 1.2f);
        DamageUnit(*target, ModifiedDamage(), AttackType::Physical);
    }
};
COMPONENT(Consumable_Snare);
