#include "battle/effects/EffectManager.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// A golden handshake: he who takes it stands still, and whoever kills him meanwhile is paid more.
class Consumable_Midas : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override { return DurationText(Buff().Duration); }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        Unit* target = NearestTarget();
        if (!target)
            return;
        LayBuffOn(*target);
        target->ApplyStun(Buff().Duration, EffectSourceContext::FromTrap(this));
        EffectManager::CreateHexLightning(Position(), target->Position());
    }
};
COMPONENT(Consumable_Midas);
