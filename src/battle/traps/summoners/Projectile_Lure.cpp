/*
 * Drives a wisp through a small state machine, one step an update. At rest it asks
 * Trap_Lure::WayOut for a path, then walks it until an enemy comes near, then chases him and hands
 * over the spell. The states only choose _direction, and the end of Update does the moving.
 */
#include "battle/traps/summoners/Projectile_Lure.h"

#include "battle/grid/Field.h"
#include "battle/traps/summoners/Trap_Lure.h"
#include "battle/units/Units.h"
#include "engine/scene/Template.h"

COMPONENT(Projectile_Lure, VisualObject, _moveSpeed, _hitRadius);

void Projectile_Lure::Init(Trap_Lure& trap, BuffProfile spell)
{
    _trap = &trap;
    _spell = std::move(spell);
    SetPosition(Position());
}

void Projectile_Lure::Update()
{
    if (!_trap)
        return GetObject().Destroy();
    if (_state == State::Idle)
        FindWay();
    else if (_state == State::Move)
        Walk();
    else if (_state == State::Follow)
        Follow();
    if (IsLiving() && _state != State::Idle)
        SetPosition(Position() + _direction * (_moveSpeed * Time::Game.Delta));
}

// Where there is no entrance, or no way to it, it goes out.
void Projectile_Lure::FindWay()
{
    _path = Trap_Lure::WayOut(Position());
    if (_path.size() < 2)
        return GetObject().Destroy();
    _state = State::Move;
}

void Projectile_Lure::Walk()
{
    constexpr float Near = 0.08f, Sight = 0.32f; // units
    // The present cell is at index 0, so it steers for index 1 and drops the front once it is
    // within 0.08 units of that centre. Index 1 exists here: FindWay demands two cells, and a
    // shorter rest sends it back to Idle.
    if (Distance(Position(), PathfindingLibrary::CentreOf(_path[1])) < Near)
        _path.erase(_path.begin());
    _target = Units::Nearest(Position(), Sight, SideType::Enemy);
    if (_target)
        _state = State::Follow;
    else if (_path.size() < 2)
        _state = State::Idle;
    else
        _direction = (PathfindingLibrary::CentreOf(_path[1]) - Position()).Normalized();
}

// Whoever falls meanwhile is forgotten: it flies on as it did, and looks around anew.
void Projectile_Lure::Follow()
{
    if (!_target || !_target->IsTargettable())
    {
        // Idle and not Move, because the chase has led it off the old path; the next update seeks
        // a new one from here.
        _target = nullptr;
        _state = State::Idle;
        return;
    }
    _direction = (_target->Position() - Position()).Normalized();
    if (Distance(_target->Position(), Position()) < _hitRadius)
        ProcessHit();
}

void Projectile_Lure::ProcessHit()
{
    if (_target && _target->IsTargettable())
        _target->AddBuff(_spell, EffectSourceContext::FromTrap(_trap.Get()));
    GetObject().Destroy();
}
