/*
 * Steers a walker along the flow field of its route, while obstacles and the rest of the crowd
 * push it aside. Init gives it route, flight and speed; Update then turns the forces into a
 * velocity, passes the step through the field's Walk and reports the new place to the crowd. The
 * slot returned by that report is what the next frame's questions to the crowd are asked with.
 */
#include "scenes/crowd/CrowdWalker.h"

#include "battle/grid/Field.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(CrowdWalker);

namespace
{
constexpr float CrowdRadius = 0.06f;     // units
constexpr float PenetrationShare = 0.5f; // of an overlap that is given way to in one step
constexpr float SeparationForce = 0.2f, AvoidanceForce = 0.3f;
} // namespace

void CrowdWalker::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("steering", &CrowdWalker::_steering);
    field("longestSteering", &CrowdWalker::_longestSteering);
    field("noticeTime", &CrowdWalker::_noticeTime);
}

void CrowdWalker::Init(int routeIndex, bool isFlying, float speed)
{
    _routeIndex = routeIndex;
    _isFlying = isFlying;
    _speed = speed;
}

// Where no way is left, it goes for what stands in the way.
Vec2 CrowdWalker::TargetPoint() const
{
    PathfindingManager& paths = Field::Instance()->Paths();
    const Vec2 target =
        paths.GetFlowField(_routeIndex)->GetTargetPoint(_isFlying, Position(), _noticeTime);
    // A target below one tile size on both axes counts as no way at all. The walker then heads for
    // the barricades, if they have a flow field, and a flyer asks there as a ground walker does.
    const bool hasWay =
        target.X >= PathfindingLibrary::TileSize || target.Y >= PathfindingLibrary::TileSize;
    FlowField* toBarricades = paths.GetFlowField(PathfindingManager::SPECIAL_BARRICADE);
    return hasWay || !toBarricades ? target : toBarricades->GetTargetPoint(false, Position(), 0);
}

void CrowdWalker::Update()
{
    const Field& field = *Field::Instance();
    const float seconds = Time::Game.Delta;
    Vec2 place = Position();
    if (const Tile* tile = field.GetTile(place); tile && tile->IsFinishPoint())
    {
        GetObject().Destroy();
        return;
    }

    auto* crowd = DynamicObstacleManager::Instance();
    // Scales both pushes, so a walker at rest feels neither. It divides by the speed, which must
    // therefore not be zero.
    const float share = _velocity.Length() / _speed;
    Vec2 force = field.GetObstacleAvoidance(place, _isFlying) * (share * AvoidanceForce);
    if (crowd && seconds > 0)
    {
        force -= crowd->GetSeparation(_crowdSlot) * (share * SeparationForce);
        // Shifts the place itself and not the velocity. The walk below still starts from
        // Position(), so this shift goes through Walk too.
        if (!_isFlying)
            place += crowd->GetPenetration(_crowdSlot) * PenetrationShare;
    }
    const Vec2 wanted = (TargetPoint() - place).Normalized() * _speed;
    // The velocity nears the wanted one by degrees: from rest, with a speed of 0.5 and a steering
    // of 2.5, the pull is 1.25, under the limit of 4, and 0.02 s adds 0.025.
    _velocity += (force + (wanted - _velocity) * _steering).Limited(_longestSteering) * seconds;
    _velocity = _velocity.Limited(_speed);
    place = field.Walk(Position(), place + _velocity * seconds, _isFlying);
    SetPosition(place);
    Face();
    if (crowd)
        _crowdSlot = crowd->AddUnitPosition(CrowdRadius, place);
}

void CrowdWalker::Face()
{
    // Below this sideways speed the sprite keeps its side, so that a walker going nearly straight
    // up or down does not flip to and fro.
    if (MainSprite() && std::abs(_velocity.X) > 0.05f)
        MainSprite()->SetFlippedX(_velocity.X < 0);
}
