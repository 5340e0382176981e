// What can be thrown.
#pragma once

#include "engine/scene/Object.h"

class Collider;
class Physics;

// Moves its object, and makes contacts for all colliders on it and below. It may as well be moved
// by its own code: then it is never pushed or stopped, but still touches what it meets on its way.
// Thrown, it stops at what its layer meets, or bounces; triggers and kinematic bodies go through.
// Switched off, it isn't simulated: its colliders are nowhere. Ended, they stay where they are.
class Body : public Component
{
public:
    // Written further away in one step, it has jumped and touches nothing in between.
    static constexpr float LongestWalk = 0.64f; // units

    static void Describe(Fields& field);

    Vec2 Velocity() const { return _velocity; } // units per second
    void SetVelocity(Vec2 velocity);
    void AddImpulse(Vec2 impulse) { SetVelocity(_velocity + impulse / _mass); }
    // Given once, it acts for one fiftieth of a second, whatever the step. What lasts is given in
    // every step, multiplied by its length.
    void AddForce(Vec2 force);

    float Mass() const { return _mass; }
    void SetMass(float mass);
    // Share of the speed lost in a second, as it begins. A throw ends after velocity / damping.
    float Damping() const { return _damping; }
    void SetDamping(float damping) { _damping = damping; }
    void SetKinematic(bool isKinematic) { _isKinematic = isKinematic; }

    // It goes no further in this step, and keeps its speed.
    void Halt() { _isUnderway = false; }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    friend class Collider;
    friend class Physics;

    void BeginToFly();
    bool KeepsFlying();
    void Fly(float seconds);
    Vec2 Glide(float seconds); // how far it comes, while damping slows it down
    Vec2 StopAtWalls(Vec2 way);
    // While contacts are told, it stands where each came about, unless it left its way before. Then
    // the later ones don't happen: the answer is no.
    bool GoTo(float share);
    void FinishWay();
    bool IsUnderway() const;
    void PutAt(float share);

    Vec2 _velocity;
    float _mass = 1, _damping = 0;
    bool _isKinematic = false; // keeps its speed, whatever comes

    std::vector<Collider*> _colliders; // those in the grid
    Physics* _physics = nullptr;       // while it is on
    Vec2 _way, _end;                   // of its flight in this step
    Vec2 _place;                       // where it was put last, while contacts are told
    float _reached = 1;                // share of the way
    bool _isUnderway = false;          // flies on after a contact
    bool _isFlying = false;            // listed as such
};
