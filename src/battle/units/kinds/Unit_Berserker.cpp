/*
 * Replaces the casting state with a run toward the target point that ends after 2.5 seconds of the
 * body's animation, and keeps a silenced unit out of battle.
 */
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// Whirls on along his way.
class Unit_Berserker : public Unit
{
protected:
    bool CheckBattle(bool force) override
    {
        return !Buffs().Total().IsSilenced && Unit::CheckBattle(force);
    }

    void Update_Casting() override
    {
        constexpr float Longest = 2.5f, SpeedShare = 0.7f; // seconds
        const Vec2 target = GetTargetPoint();
        // A zero point means no target; taking his position from it would send him toward the
        // origin.
        RunThrough(target == Vec2{} ? target : target - Position(), SpeedShare);
        if (Visual().BodyAnimator().PlayedTime() > Longest)
        {
            SetTarget(nullptr);
            Resume();
        }
    }
};
COMPONENT(Unit_Berserker);
