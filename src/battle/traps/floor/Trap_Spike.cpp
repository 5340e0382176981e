#include "battle/traps/Trap.h"
#include "engine/scene/Template.h"

// Spikes shoot up through whoever stands on them.
class Trap_Spike : public Trap
{
public:
    static void Describe(Fields& field) { Trap::Describe(field); }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        for (HittableObject& target : FindTargets())
            DamageUnit(target, ModifiedDamage(), AttackType::SpikeTrap);
    }
};
COMPONENT(Trap_Spike);
