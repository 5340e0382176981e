#include "battle/units/UnitSteering.h"

#include "battle/grid/Field.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/units/Unit.h"

Vec2 UnitSteering::Step(const Unit& walker, Vec2 from, Vec2 direction, float seconds)
{
    constexpr float PenetrationShare = 0.5f; // of an overlap that is given way to in one step
    constexpr float SeparationForce = 0.2f, AvoidanceForce = 0.3f;
    const Field& field = *Field::Instance();
    const float speed = walker.MoveSpeed();
    const float share = speed > 0 ? _velocity.Length() / speed : 0;
    Vec2 force = field.GetObstacleAvoidance(from, walker.IsFlying()) * (share * AvoidanceForce);
    Vec2 place = from;
    if (const auto* crowd = DynamicObstacleManager::Instance(); crowd && !walker.IsPhasing())
    {
        force -= crowd->GetSeparation(_slot) * (share * SeparationForce);
        place += crowd->GetPenetration(_slot) * PenetrationShare;
    }
    const Vec2 wanted = direction.Normalized() * speed;
    _velocity += (force + (wanted - _velocity) * Steering).Limited(LongestSteering) * seconds;
    _velocity = _velocity.Limited(speed);
    return field.Walk(from, place + _velocity * seconds, walker.IsFlying());
}

void UnitSteering::JoinCrowd(const Unit& walker, Vec2 place)
{
    if (auto* crowd = DynamicObstacleManager::Instance())
        _slot = crowd->AddUnitPosition(walker.BodyRadius(), place);
}
