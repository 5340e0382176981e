/*
 * Kills a raised skeleton when its time, which runs only during the battle, is up.
 */
#include "battle/units/kinds/called/Unit_Skeleton.h"

#include "battle/control/Battle.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_Skeleton);

void Unit_Skeleton::Update()
{
    Unit::Update();
    if (_lifeLeft > 0 && Battle::IsRunning() && (_lifeLeft -= Time::Game.Delta) <= 0)
        Dead(UnitDeathReason::Damage);
}
