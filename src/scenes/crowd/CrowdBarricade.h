// Stands in the way, and nothing more.
#pragma once

#include "battle/grid/TileOccupants.h"
#include "battle/grid/VisualObject.h"
#include "battle/pathfinding/RouteField.h"

class CrowdBarricade : public VisualObject, public ITileTrap, public IBarricade
{
public:
    TrapType GetType() const override { return TrapType::Barricade; }
    Object& GetTrapObject() const override { return GetObject(); }
    void SetParentCollider(Collider*) override {} // it hangs on no wall
};
