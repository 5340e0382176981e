// A wisp of a lure. It floats from cell to cell towards the nearest entrance, follows the first
// enemy who comes close, and casts its trap's spell on him.
#pragma once

#include "battle/grid/VisualObject.h"
#include "battle/units/UnitBuffs.h"

class Trap_Lure;
class Unit;

class Projectile_Lure : public VisualObject
{
public:
    MEMBER_ENUM(State, Idle, Move, Wander, Follow);

    static void Describe(Fields& field);
    void Init(Trap_Lure& trap, BuffProfile spell);
    State CurrentState() const { return _state; }
    void ProcessHit(); // it has caught up with him, and ends

protected:
    void Update() override;

private:
    void FindWay();
    void Walk();
    void Follow();

    float _moveSpeed = 1;    // units a second
    float _hitRadius = 0.1f; // units

    Ref<Trap_Lure> _trap;
    BuffProfile _spell;
    State _state = State::Idle;
    Ref<Unit> _target;
    Vec2 _direction;
    std::vector<Cell> _path; // that is left; the present cell first
};
