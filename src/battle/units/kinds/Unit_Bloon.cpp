#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Keeps to the floor where there is some, but no pit stops it.
class Unit_Bloon : public Unit
{
protected:
    Vec2 GetTargetPoint() override
    {
        FlowField* flow = GetFlowField();
        if (!flow)
            return {};
        Vec2 target;
        if (CurrentTile()->IsUnitPassable(false))
            target = flow->GetTargetPoint(false, Position(), 0);
        return target == Vec2{} ? flow->GetTargetPoint(true, Position(), 0) : target;
    }
};
COMPONENT(Unit_Bloon);
