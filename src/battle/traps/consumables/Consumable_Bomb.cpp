/*
 * Sets off a blast at the trap's place when its skill action comes, sparing the player's units and
 * objects. Push and lift grow with the modified damage.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "engine/scene/Template.h"

// Bursts under the first who comes, and throws all around: the stronger, the farther.
class Consumable_Bomb : public ConsumableTrap
{
public:
    float Reach() const override
    {
        return ConsumableTrap::Reach() * Battle::Stats().Factor(StatType::ExplosionRange);
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        const float damage = ModifiedDamage();
        // The blast gets the plain reach, without the ExplosionRange factor that this class's
        // Reach() puts on top.
        Blast{.Range = ConsumableTrap::Reach(),
              .Damage = damage,
              .Source = EffectSourceContext::FromTrap(this),
              .SparesPlayerUnits = true,
              .SparesPlayerObjects = true,
              .LeastPush = damage * 1.8f + 100,
              .MostPush = damage * 2.2f + 150,
              .LeastLift = damage * 0.01f + 1,
              .MostLift = damage * 0.12f + 1.5f}
            .Burst(Position());
        EffectManager::SpawnFieldLight(Position(), 0.72f, {0.27f, 0.08f, 0.15f}, {{}, 0.3f});
    }
};
COMPONENT(Consumable_Bomb);
