#include "battle/grid/Field.h"
#include "battle/units/Unit.h"
#include "engine/scene/Template.h"

// Goes straight for the walls that can be broken, as long as there are any.
class Unit_Digger : public Unit
{
protected:
    std::string_view TargetsOfBattle() const override { return "DestroyableWall"; }

    Vec2 GetTargetPoint() override
    {
        const PathfindingManager& paths = Field::Instance()->Paths();
        FlowField* digging = paths.GetFlowField(PathfindingManager::SPECIAL_DIGGER);
        const Vec2 wall = digging && digging->Enabled
                              ? digging->GetTargetPoint(IsFlying(), Position(), 0)
                              : Vec2{};
        Follow(wall != Vec2{} ? digging : paths.GetFlowField(Route()));
        return Unit::GetTargetPoint();
    }
};
COMPONENT(Unit_Digger);
