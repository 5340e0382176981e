#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// A black cat: for whoever sees it, every blow is worse for a while.
class Consumable_Curse : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override { return DurationText(Buff().Duration); }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        for (HittableObject& target : FindTargets())
            if (Unit* unit = dynamic_cast<Unit*>(&target))
                LayBuffOn(*unit);
        EffectManager::SpawnFearTotemEffect(Position());
        EffectManager::SpawnCurseTrapBones(Position(), 6);
    }
};
COMPONENT(Consumable_Curse);
