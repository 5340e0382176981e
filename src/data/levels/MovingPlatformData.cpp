/*
 * Ties the members of a moving platform to the keys under which a level stores them.
 */
#include "data/levels/MovingPlatformData.h"

#include "engine/core/Fields.h"

void MovingPlatformData::Describe(Fields& field)
{
    field("row", &MovingPlatformData::Row);
    field("col", &MovingPlatformData::Col);
    field("routeH", &MovingPlatformData::RouteH);
    field("routeV", &MovingPlatformData::RouteV);
    field("isRouteLooped", &MovingPlatformData::IsRouteLooped);
    field("isManuallyActivated", &MovingPlatformData::IsManuallyActivated);
    field("stopAtFinalCheckpoint", &MovingPlatformData::StopAtFinalCheckpoint);
    field("moveSpeed", &MovingPlatformData::MoveSpeed);
    field("stopTime", &MovingPlatformData::StopTime);
    field("initialMoveDelay", &MovingPlatformData::InitialMoveDelay);
    field("terrain", &MovingPlatformData::Terrain);
    // This key and the next begin with a capital, unlike the others, and have to stay as the
    // levels spell them. The conditions are records of their own, whose keys
    // InGameEventData::Describe names.
    field("CoverObjectsBelow", &MovingPlatformData::CoverObjectsBelow);
    field("UncoverConditions", &MovingPlatformData::UncoverConditions);
    field("tileset", &MovingPlatformData::Tileset);
}
