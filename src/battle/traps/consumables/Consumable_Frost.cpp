/*
 * Hands the trap's place and reach to the shared frost routine, with a fixed time that the top
 * panel shows as well; mastery doesn't lengthen it.
 */
#include "battle/control/GameUtilities.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "engine/scene/Template.h"

// Freezes whoever stands near it.
class Consumable_Frost : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override { return DurationText(FrostTime); }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        GameUtilities::Frost(Position(), Reach(), FrostTime, EffectSourceContext::FromTrap(this));
    }

private:
    static constexpr float FrostTime = 3.5f; // seconds
};
COMPONENT(Consumable_Frost);
