/*
 * Lays the template's buff on every unit among the trap's targets, not just the nearest, and marks
 * each with an emote. The buff's duration is also what the top panel shows.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Bad news: whoever is near enough to read it runs away.
class Consumable_Fear : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override { return DurationText(Buff().Duration); }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        constexpr float EmoteTime = 1.2f; // seconds
        // Targets may be other hittable objects, which carry no buffs; the cast passes them over.
        for (HittableObject& target : FindTargets())
            if (Unit* unit = dynamic_cast<Unit*>(&target))
            {
                LayBuffOn(*unit);
                EffectManager::SpawnEmoteOnUnit(*unit, "emote_fear", EmoteTime);
            }
        EffectManager::SpawnFearTotemEffect(Position());
    }
};
COMPONENT(Consumable_Fear);
