/*
 * Gives the unit a shield by level and, when it is used up, a change of look, a quarter-second
 * hold with a transition clip, and a speed factor of 1.5. Derived classes can replace the shield's
 * size and the answer to its loss.
 */
#include "battle/units/kinds/Unit_Warrior.h"

#include "battle/effects/EffectManager.h"
#include "battle/units/UnitVisual.h"
#include "data/units/EnemyData.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_Warrior);

void Unit_Warrior::Init(int route, int wave)
{
    Unit::Init(route, wave);
    if (const int perLevel = Data().StatBonusPerLevel.SpecialStat_Int; perLevel > 0)
        SetShield(ShieldAtLevel(perLevel));
}

void Unit_Warrior::OnShieldChanged()
{
    // The changed look marks the break as done, so later calls end here.
    if (Shield() > 0 || Visual().Look() != 0 || IsDead())
        return;
    Visual().SetLook(1);
    EffectManager::SpawnWarriorShield(Position());
    OnShieldBroken();
    StartRoutine(Coroutine_BreakShield());
}

void Unit_Warrior::OnShieldBroken()
{
    constexpr float Faster = 1.5f;
    IncreaseMoveSpeed(Faster);
}

Routine Unit_Warrior::Coroutine_BreakShield()
{
    constexpr float Seconds = 0.25f;
    HoldFor(Seconds);
    Visual().PlayClip("Transition");
    co_await GameSeconds(Seconds);
}
