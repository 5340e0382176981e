/*
 * Turns a wanted direction into the place where one step ends. Step adds up the pushes from the
 * crowd, from walls and from groups of fighters, bends the velocity towards the wanted one within
 * a limit, and lets the field cut the way short at walls. The velocity lives on from step to step,
 * which is what makes turns gradual. JoinCrowd must come before Step for others to have an effect,
 * and LeaveCrowd ends that.
 */
#include "battle/units/UnitSteering.h"

#include "battle/grid/Field.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "engine/core/Fields.h"

void UnitSteering::Describe(Fields& field)
{
    field("factor", &UnitSteering::_factor);
    field("mostForce", &UnitSteering::_mostForce);
}

Vec2 UnitSteering::Step(const Unit& walker, Vec2 from, Vec2 direction, float seconds)
{
    constexpr float SeparationForce = 0.2f, WallForce = 0.3f, PassingForce = 0.5f;
    constexpr float PenetrationShare = 0.5f, LargePenetrationShare = 0.2f; // of an overlap
    const float speed = walker.MoveSpeed(), authored = walker.BaseMoveSpeed();
    _progress = {};
    if (speed <= 0 || authored <= 0)
    {
        Stop();
        return from;
    }

    const Field& field = *Field::Instance();
    const auto* crowd = DynamicObstacleManager::Instance();
    // Pushes grow with the present speed, so one that stands still gets none of them.
    const float share = _velocity.Length() / speed;
    Vec2 place = from, force;
    if (crowd && _slot >= 0)
    {
        // Overlaps shift the place directly and bypass the speed limit, but the shifted way still
        // goes through Walk and can't end in a wall.
        if (walker.IsPenetrationEnabled && !walker.IsFlying())
            place += crowd->GetPenetration(_slot) *
                     (walker.IsLargeUnit() ? LargePenetrationShare : PenetrationShare);
        if (walker.IsSeparationEnabled)
            force -= crowd->GetSeparation(_slot) * (share * SeparationForce);
    }
    // Between two calculations the last wall force stays in use.
    if ((_isWallForceDue = !_isWallForceDue))
        _wallForce = field.GetObstacleAvoidance(from, walker.IsFlying()) * (share * WallForce);
    force += _wallForce;
    if (crowd && _slot >= 0 && !walker.IsFlying() && share > 0 && _wallForce == Vec2{} &&
        walker.GetType() != UnitType::Ram)
        force += PassFighters(from) * (share * PassingForce);

    const Vec2 wanted = direction.Normalized() * speed;
    // From rest, a wanted speed of 1 gives 2.5 with the default factor. Turning right round at
    // speed 1 would give 5 and is cut to 4.
    const Vec2 steering = (force + (wanted - _velocity) * _factor).Limited(_mostForce);
    // At half the authored speed the same steering also acts at half the rate.
    _velocity = (_velocity + steering * (speed / authored * seconds)).Limited(speed);
    const Vec2 to = place + _velocity * seconds;
    const Vec2 reached = field.Walk(from, to, walker.IsFlying(),
                                    walker.PassesDoors ? Field::Doors::Open : Field::Doors::Closed);
    // An axis on which Walk stopped short counts as no progress at all. The velocity itself is
    // kept.
    _progress = {reached.X == to.X ? _velocity.X : 0, reached.Y == to.Y ? _velocity.Y : 0};
    return reached;
}

// Sideways, to where there is room; on both sides or none, away from the group's middle.
Vec2 UnitSteering::PassFighters(Vec2 place) const
{
    using Group = DynamicObstacleManager::Group;
    const Group* group = DynamicObstacleManager::Instance()->CheckCollide(place);
    if (!group)
        return {};
    const Field& field = *Field::Instance();
    const Vec2 way = _velocity.Normalized();
    // 1 along an axis and 0 on the diagonal, so the push fades out where its axis changes: a way
    // of (0.8, 0.6) gives 0.2.
    const float strength = std::abs(std::abs(way.X) - std::abs(way.Y));
    const auto choose = [&](Group::Side more, Group::Side less, float along, int shift,
                            bool isBeyondMiddle) {
        const bool isMoreFree = group->IsSpaceAvailable(field, more, along, shift);
        const bool isLessFree = group->IsSpaceAvailable(field, less, along, shift);
        const bool goesMore = isMoreFree == isLessFree ? isBeyondMiddle : isMoreFree;
        return goesMore ? strength : -strength;
    };
    if (std::abs(way.X) > std::abs(way.Y))
        return {0, choose(Group::Side::Up, Group::Side::Down, place.X, way.X > 0 ? 1 : -1,
                          group->Center().Y < place.Y)};
    return {choose(Group::Side::Right, Group::Side::Left, place.Y, way.Y > 0 ? 1 : -1,
                   group->Center().X < place.X),
            0};
}

Vec2 UnitSteering::SmoothFront()
{
    // Per call and not per second: after three calls, 78 percent of the new direction has come
    // through.
    constexpr float News = 0.4f;
    return _front = Lerp(_front, _velocity.Normalized(), News);
}

void UnitSteering::JoinCrowd(Vec2 place)
{
    constexpr float Radius = 0.06f; // units, for all alike
    if (auto* crowd = DynamicObstacleManager::Instance())
        _slot = crowd->AddUnitPosition(Radius, place);
}
