// The fisherman's hook: flies out on its line, bites the first one it touches, and yanks him
// towards the fisherman. Who stands beyond a pit seldom arrives.
#pragma once

#include "battle/traps/Projectile.h"

class Chain;
class Unit_Heroic_Fisherman;

class Projectile_Hook : public Projectile
{
public:
    static void Describe(Fields& field);
    void Init(Flight flight) override;
    using Projectile::SetLifeTime;

protected:
    void Update() override;
    void OnHitObject(HittableObject& target) override;
    bool OnHitWall(const Contact& wall) override;
    bool OnHitAllyObject(HittableObject& object) override;

private:
    MEMBER_ENUM(HookState, Extending, Attached, Retracting);

    Unit_Heroic_Fisherman* Owner() const;
    void Hold(Unit_Heroic_Fisherman& owner, float seconds);
    void Yank(Unit& unit, const Unit_Heroic_Fisherman& owner);
    void Clink();
    void Retract();

    Ref<Chain> _chain;
    float _ownDamage = 6;
    float _maxDistance = 1.4f; // units
    float _pullDelay = 0.57f;  // seconds in which it only holds
    float _returnSpeed = 10;   // units a second

    HookState _state = HookState::Extending;
    Ref<Unit> _attachedUnit;
    Vec2 _originPosition;
    float _age = 0, _attachedTime = 0; // seconds
};
