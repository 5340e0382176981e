/*
 * Carries thrown bodies through a step. SetVelocity and OnEnable list a moving body with its
 * Physics; Fly turns its velocity into a way, bends that at walls and puts the object at the end.
 * GoTo can then set it back to shares of this way, and FinishWay brings it to the end again,
 * unless it was halted or moved elsewhere in between. KeepsFlying tells whether it still belongs
 * in the list.
 */
#include "engine/physics/Body.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

#include <cassert>

COMPONENT(Body, Component, _mass, _damping, _isKinematic);

namespace
{
constexpr float ForceTime = 0.02f;    // seconds that a force acts
constexpr float SlowestSpeed = 1e-3f; // below it, things rest
constexpr int MostTurns = 4;          // at walls, in one step
} // namespace

void Body::SetVelocity(Vec2 velocity)
{
    _velocity = velocity;
    // A new velocity given while contacts are told ends the old way where the body stands.
    Halt();
    BeginToFly();
}

void Body::AddForce(Vec2 force)
{
    // With a mass of 2, a force of 100 becomes an impulse of 2 and adds 1 to the velocity.
    if (!_isKinematic)
        AddImpulse(force * ForceTime);
}

void Body::SetMass(float mass)
{
    assert(mass > 0);
    _mass = mass;
}

// ----------------------------------------------------------------------------------- switching

void Body::OnEnable()
{
    _physics = &Physics::Of(GetObject().GetWorld());
    _reached = 1;
    BeginToFly();
    for (Collider* collider : GetObject().GetAllInChildren<Collider>())
    {
        collider->Detach(); // from a body further up
        collider->Attach();
    }
}

void Body::OnDisable()
{
    if (std::exchange(_isFlying, false))
        std::erase(_physics->_flying, this);
    // Ends when the list is empty, so Detach has to take the collider out of _colliders.
    while (!_colliders.empty())
        _colliders.back()->Detach();
}

void Body::OnDestroy()
{
    for (Collider* collider : GetObject().GetAllInChildren<Collider>())
        collider->Attach();
}

// -------------------------------------------------------------------------------------- moving

void Body::BeginToFly()
{
    // The exchange stands last, so the flag is set just when the body is really listed, and it
    // can't be listed twice.
    if (_velocity != Vec2{} && IsOn() && !std::exchange(_isFlying, true))
        _physics->_flying.push_back(this);
}

bool Body::KeepsFlying()
{
    // Clears the flag but leaves the list alone: on false, the caller has to remove the body, or
    // BeginToFly would add it a second time.
    _isFlying = _velocity != Vec2{};
    if (!_isFlying)
        Halt();
    return _isFlying;
}

void Body::Fly(float seconds)
{
    Halt();
    if (_velocity == Vec2{})
        return;
    _way = StopAtWalls(Glide(seconds));
    GetTransform().SetPosition(Position() + _way);
    // Read back from the transform, since IsUnderway compares positions exactly.
    _place = _end = Position();
}

Vec2 Body::Glide(float seconds)
{
    if (_damping <= 0 || _isKinematic)
        return _velocity * seconds;
    const float kept = std::exp(-_damping * seconds);
    // The speed fades exponentially, and this is its sum over the step: velocity 10 with damping 2
    // for half a second keeps 0.37 and goes about 3.16 units.
    const Vec2 way = _velocity * ((1 - kept) / _damping);
    _velocity *= kept;
    if (_velocity.SquaredLength() < SlowestSpeed * SlowestSpeed)
        _velocity = {};
    return way;
}

Vec2 Body::StopAtWalls(Vec2 way)
{
    _isUnderway = true;
    Vec2 gone;
    for (int turn = 0; turn < MostTurns && way != Vec2{}; ++turn)
    {
        const auto wall = _isKinematic ? std::nullopt : _physics->FindObstacle(*this, gone, way);
        if (!wall)
            return gone + way;

        // What leads into the wall is lost or comes back; the rest glides along.
        _isUnderway = false;
        // Goes up to the wall, with the gap added along its normal. For a way of {3, -4}, a floor
        // at share 0.5 and no gap, {1.5, -2} is left; without bounce that becomes {1.5, 0}, with a
        // bounce of 1 {1.5, 2}.
        gone += way * wall->Share + wall->Normal * wall->Gap;
        way = way * (1 - wall->Share);
        const float turned = -(1 + wall->Bounce);
        way += wall->Normal * (turned * Dot(way, wall->Normal));
        // The minimum leaves a velocity alone that already leads away from the wall.
        _velocity += wall->Normal * (turned * std::min(0.f, Dot(_velocity, wall->Normal)));
    }
    // After the last turn, what remains of the way is dropped, so a narrow corner can't hold the
    // loop.
    return gone;
}

bool Body::IsUnderway() const { return _isUnderway && Position() == _place; }

bool Body::GoTo(float share)
{
    if (IsUnderway())
        PutAt(share);
    // Halted at 0.4, it still answers yes for 0.3 but no for 0.7.
    return share <= _reached;
}

void Body::FinishWay()
{
    // Nothing has set it back, so it already stands at the end.
    if (_reached == 1)
        return;
    if (IsOn() && IsUnderway())
        PutAt(1);
    _physics->ForgetWays(*this);
    _reached = 1;
}

void Body::PutAt(float share)
{
    // Reckoned back from the end, so a share of 1 lands exactly there.
    GetTransform().SetPosition(_end - _way * (1 - share));
    _place = Position();
    _reached = share;
}
