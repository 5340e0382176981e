/*
 * Forces the idle state before each ordinary update and gives idling nothing to do, so another
 * state lasts until the next update at most.
 */
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Stands there and takes it.
class Unit_Dummy : public Unit
{
protected:
    void Update() override
    {
        if (State() != UnitState::Idle)
            SetState(UnitState::Idle);
        Unit::Update();
    }
    void Update_Idle() override {}
};
COMPONENT(Unit_Dummy);

class Unit_PetrifiedUnit : public Unit_Dummy
{};
COMPONENT(Unit_PetrifiedUnit);
