// How creatures move: their way, throws, falls and heights; and whose side they are on.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/buffs/BuffRule.h"
#include "battle/units/skills/SkillTargets.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/physics/Body.h"
#include "engine/physics/CircleCollider.h"

// ---------------------------------------------------------------------------------------- its way

void Unit::MoveTo(Vec2 direction)
{
    // Fear overrides the direction that was asked for. A zero vector means the route knows no way
    // to flee, and then the given direction stands.
    if (_currentTile && IsFear())
        if (const Vec2 away =
                Field::Instance()->Paths().GetFearMoveDirection(_route, _currentTile->GetCell());
            away != Vec2{})
            direction = away;
    SetPosition(_steering.Step(*this, Position(), direction, Time::Game.Delta));
    // What the walls left of the step, not what was wanted: pressed against a wall, it has no
    // velocity on that axis, though the steering pushes on.
    _velocity = _steering.Progress();
    if (!IsRotationFixed)
        _front = _steering.SmoothFront();
}

// Lends MoveTo another speed for one step and then restores the old one. Without a slot in the
// crowd, Step skips overlaps, separation and passing round fighters, so nobody diverts the run.
void Unit::RunThrough(Vec2 direction, float speedShare)
{
    const float speed = std::exchange(_currentSpeed, _currentSpeed * speedShare);
    _steering.LeaveCrowd();
    MoveTo(direction);
    _currentSpeed = speed;
}

void Unit::SetPlace(Vec2 place)
{
    SetPosition(place);
    // The slot was taken at the old place, and pushes worked out there must not act on the new
    // one.
    _steering.LeaveCrowd();
}

// Without a flow field the answer is no; it takes a cell marked Blocked to make it yes.
bool Unit::IsUnableToReachGoal() const
{
    return _flowField &&
           _flowField->GetRecentFlowVector(IsFlying(), Position()) == PathfindingLibrary::Blocked;
}

// Whoever was thrown onto a ferry steps off where it comes to the edge of the pit.
static Vec2 GroundBeside(Vec2 place)
{
    // Just inside the tile's edge, so the point tested still lies over the pit and not on the
    // neighbour.
    constexpr float Edge = PathfindingLibrary::TileHalfSize - 0.001f; // units from the middle
    const Field& field = *Field::Instance();
    const Tile& below = *field.GetTile(place);
    for (Facing facing : {Facing::Down, Facing::Left, Facing::Up, Facing::Right})
        if (const Tile* ground = field.GetTile(below.GetCell() + StepOf(facing));
            ground && ground->IsUnitPassable(false) &&
            field.IsCarried(below.Position() + DirectionVector(facing) * Edge))
            return ground->Position();
    return {};
}

// Tries in turn a lure, the flow field, the ground beside a ferry, and the field towards
// barricades. A zero vector stands for no target throughout.
Vec2 Unit::GetTargetPoint()
{
    constexpr float Reached = 0.1f; // units
    if (const UnitBuffs::Buff* lure = _buffs.Find(BuffType::Lure); lure && IsLured())
        if (const auto place = BuffRule::Of(BuffType::Lure).Attraction(*this, *lure))
        {
            if (Distance(*place, Position()) > Reached)
                return *place;
            // On arrival the lure ends, and the same call goes on to the ordinary target.
            _buffs.RunOut(BuffType::Lure);
        }
    const Vec2 target =
        _flowField ? _flowField->GetTargetPoint(IsFlying(), Position(), _noticeTime) : Vec2{};
    if (target != Vec2{})
        return target;
    if (_currentTile && _currentTile->IsHole && IsCarried())
        return GroundBeside(Position());
    // Where no way is left, whoever can break something goes for what stands in the way.
    FlowField* toBarricades =
        Field::Instance()->Paths().GetFlowField(PathfindingManager::SPECIAL_BARRICADE);
    return toBarricades && (_skills.HasBasic() || _data->SeeksBarricades)
               ? toBarricades->GetTargetPoint(false, Position(), 0)
               : target;
}

// At a portal, or at the end of a rail.
bool Unit::CheckEndOfWay()
{
    constexpr float Near = 0.17f; // units
    if (!_routeInfo || Side() != SideType::Enemy || !_currentTile)
        return false;
    // Routes numbered below SPECIAL_BISON end at a portal and must first be on or near a finish
    // tile; the others are judged by distance alone.
    const bool isPortal = _route < PathfindingManager::SPECIAL_BISON;
    if (isPortal && !_currentTile->IsFinishPoint() && !_currentTile->IsNearFinishPoint())
        return false;
    for (const IPathfindingTile* tile : _routeInfo->FinishPoints)
    {
        const Vec2 middle = PathfindingLibrary::CentreOf(Cell{tile->Col(), tile->Row()});
        if (Distance(middle, Position()) >= Near)
            continue;
        GameManager* manager = GameManager::Instance();
        if (isPortal && manager && manager->ClosesPortalTo(*this))
            ReturnToEntrance();
        else
            Dead(isPortal ? UnitDeathReason::EnterPortal : UnitDeathReason::ArrivedAtGoal);
        return true;
    }
    return false;
}

void Unit::ReturnToEntrance()
{
    if (!_routeInfo || _routeInfo->StartingPoints.empty())
        return;
    EffectManager::SpawnTeleporterFlash(Position());
    SetPlace(Units::EntranceOf(*_routeInfo));
    // Otherwise the velocity it had at the portal would carry over into its first steps from the
    // entrance.
    _steering.Stop();
}

// Counts bad steps in a row. One good step sets the count back to 0, and the tenth bad one gives
// true, except for a boss.
bool Unit::IsStuckInWall()
{
    constexpr int MostSteps = 9;
    const Tile& tile = *_currentTile;
    if ((tile.IsUnitPassable(true) && !Field::Instance()->IsStopMovingWall(tile.GetCell())) ||
        tile.IsStuckIgnored(Position()))
        _stuckSteps = 0;
    else
        return ++_stuckSteps > MostSteps && !IsBossUnit();
    return false;
}

// ------------------------------------------------------------------------------ thrown and pulled

void Unit::Knockback(Vec2 direction, float forceH, float forceV, Trap* trap, bool ignoreResistance)
{
    constexpr float LeastForce = 1.5f, Fastest = 7; // units a second
    if (IsDead() || _isFalling || _state == UnitState::Impaled ||
        _state == UnitState::Uninterruptible)
        return;
    // Noted before the resistance is weighed, so a push too weak to throw it still counts as the
    // last one.
    if (trap)
        _lastKnockbackTrap = trap;
    if (!ignoreResistance)
    {
        // Forces of 2 and 1 with a share of 0.5 leave 1.5 together, just enough to throw; with a
        // share of 0.4 they leave 1.2 and nothing happens.
        const float share = AddCrowdControl() * (1 - _forceResistance);
        forceH *= share;
        forceV *= share;
        if (forceH + forceV < LeastForce)
            return;
    }
    SetState(UnitState::Knockback);
    _body->AddForce(direction * (forceH * GameConstants::MoveMultiplier));
    // Limits the whole velocity and not this push alone, so throws in quick succession can't add
    // up beyond it.
    _body->SetVelocity(_body->Velocity().Limited(Fastest));
    _throwSpeed = _body->Velocity().Length();
    _zVelocity = forceV * GameConstants::MoveMultiplier / _body->Mass();
}

// Where nothing hurts him, somebody could hang between several machines for ever.
void Unit::Pull(Vec2 force, Trap* trap, float farthest)
{
    constexpr float SpeedPerForce = 0.006f; // of a body of mass 1; units a second
    constexpr float Patience = 20;          // seconds of pulling that he bears unhurt
    if (IsDead() || _isFalling || _state == UnitState::Impaled)
        return;
    if (trap)
        _lastKnockbackTrap = trap;
    // Every call adds a frame's time, so two machines pulling at once use up the patience twice as
    // fast. After that the trap is still noted, but nothing moves.
    if ((_pulledTime += Time::Game.Delta) > Patience)
        return;
    // A force of 100 on a mass of 1 makes 0.6 units a second, or 0.012 in a step of 0.02 seconds.
    // The mass divides it, and farthest caps the single step.
    const Vec2 way = (force * (SpeedPerForce / _body->Mass() * Time::Game.Delta)).Limited(farthest);
    SetPosition(Field::Instance()->Walk(Position(), Position() + way, IsFlying()));
}

// A throw ends when it slides no longer and is on the ground.
void Unit::UpdateKnockback()
{
    constexpr float Resting = 0.05f; // units a second
    if (_isFalling)
        return UpdateFall();
    // Whoever is carried stands at 0, however deep the tile beneath may be.
    const float ground = IsCarried() ? 0 : _currentTile->BaseHeight();
    // A flyer counts as landed at any height, so for it only the sliding has to end.
    const bool isLanded = IsFlying() || _height <= std::max(ground, _baseHeight);
    _throwSpeed = _body->Velocity().Length();
    if (isLanded && _throwSpeed < Resting)
        SetState(_stunTime > 0 ? UnitState::Stun : UnitState::Default);
}

// ---------------------------------------------------------------------------------------- heights

void Unit::SetHeight(float height)
{
    constexpr float Highest = 2; // units above its own
    if (IsDead())
        return;
    _height = height;
    // Measured from its own altitude: a walker at -1 rises to 1 at most, a flyer at 0.5 to 2.5.
    // Losing the upward speed there lets gravity bring it down at once.
    if (_height > _baseHeight + Highest)
    {
        _height = _baseHeight + Highest;
        _zVelocity = 0;
    }
}

// For 0 or less the altitude becomes -1, below ordinary ground, so the tile holds a walker up and
// a pit can let it sink. Its height isn't set then; UpdateHeight lets it drop.
void Unit::SetAltitude(float height)
{
    constexpr float OnTheGround = -1;
    _baseHeight = height > 0 ? height : OnTheGround;
    if (height > 0)
        SetHeight(height);
}

// Once it falls, a ferry passing over the pit no longer catches it.
bool Unit::IsCarried() const { return !_isFalling && Field::Instance()->IsCarried(Position()); }

void Unit::UpdateHeight()
{
    constexpr float FastestFall = -1; // units a second
    const bool isCarried = IsCarried(), isOverHole = _currentTile->IsHole && !isCarried;
    const float ground = isCarried ? 0 : _currentTile->BaseHeight();
    // At rest there is nothing to do, but over an open hole nobody is at rest. While impaled, the
    // height belongs to whoever called SetImpale.
    if (_state == UnitState::Impaled ||
        (_zVelocity == 0 && _height == std::max(ground, _baseHeight) && !isOverHole))
        return;
    const float seconds = Time::Game.Delta;
    _zVelocity = std::max(_zVelocity + GameConstants::Gravity * seconds, FastestFall);
    float height = _height + _zVelocity * seconds;
    if (height <= _baseHeight)
    {
        height = _baseHeight;
        _zVelocity = 0;
    }
    // Comes after the test against its own altitude, so the higher of the two floors holds it.
    // Over a hole the floor means death, and the return skips everything below.
    if (height <= ground)
    {
        height = ground;
        _zVelocity = 0;
        if (isOverHole)
            return Dead(UnitDeathReason::Fall);
        if (_isFalling) // a bridge has come below it
            StopFalling();
    }
    // Below 0 it is in the pit: from here on it tumbles and can't walk or be thrown out.
    if (height < 0 && !_isFalling)
        StartFalling();
    SetHeight(height);
}

void Unit::StartFalling()
{
    // Kept aside and written back after the change of state, so it stays known which trap threw it
    // in.
    const Ref<Trap> trap = _lastKnockbackTrap;
    if (_state != UnitState::Knockback)
        ForceState(UnitState::Knockback);
    _lastKnockbackTrap = trap;
    _isFalling = true;
    // Makes UpdateFall pick a spin in its first step.
    _spinLeft = 0;
    _body->SetVelocity({});
    GetObject().SetLayer(Layer::Fallen);
    _visual->SetFalling(true);
    if (!_data->FallSound.empty())
        Sound::Play(_data->FallSound, Position());
}

// Leaves the state at Knockback; with the body at rest, UpdateKnockback then ends it like any
// other throw.
void Unit::StopFalling()
{
    _isFalling = false;
    GetObject().SetLayer(_layer);
    _visual->SetFalling(false);
}

// It tumbles, now this way, now that.
void Unit::UpdateFall()
{
    constexpr float MostTurn = 360, Shortest = 0.2f, Longest = 0.5f; // degrees; seconds
    if (_spinLeft <= 0)
    {
        // Each spin is kept for 0.2 to 0.5 seconds, so one stretch turns it by 180 degrees at
        // most. UnitVisual shows the front as a rotation during a fall.
        _spinLeft = Battle::Random().Range(Shortest, Longest);
        _spin = Battle::Random().Range(-MostTurn, MostTurn);
    }
    _spinLeft -= Time::Game.Delta;
    _front = _front.Turned(_spin * Time::Game.Delta);
}

void Unit::SetFlying(bool isFlying)
{
    _isFlying = isFlying;
    // Remembered even during a fall, when the object stays on the Fallen layer; StopFalling
    // applies it later.
    _layer = isFlying ? Layer::FlyingUnit : Layer::GroundUnit;
    if (!_isFalling)
        GetObject().SetLayer(_layer);
    ApplyPuppet(); // in the air nobody is one
}

// May be called again while it is impaled, which moves it to the new height without a change of
// state. Releasing goes over to Knockback, so that it drops and lands as after a throw.
void Unit::SetImpale(bool isImpaled, float height)
{
    if (IsDead() || (!isImpaled && _state != UnitState::Impaled))
        return;
    if (isImpaled)
        SetHeight(height);
    if (isImpaled != (_state == UnitState::Impaled))
        SetState(isImpaled ? UnitState::Impaled : UnitState::Knockback);
}

// ---------------------------------------------------------------------------------------- puppets

void Unit::SetPuppetCount(int count)
{
    _puppetCount = count;
    ApplyPuppet();
}

// Works out the side afresh from the count and the buffs, so one source may end while another
// still holds it. Call it whenever one of these or CanBePuppet changes.
void Unit::ApplyPuppet()
{
    SetPuppet(CanBePuppet() && (_puppetCount > 0 || _buffs.Total().IsPuppet));
}

void Unit::SetPuppet(bool isPuppet)
{
    // Only a real change goes further; otherwise each call would drop its target and enter it
    // among the units again.
    if (IsDead() || isPuppet == IsPuppet())
        return;
    if (isPuppet)
    {
        SetSide(SkillTargets::OpponentOf(_originSide));
        SpawnedPosition = Position(); // its new post
    }
    else
        SetSide(_originSide);
    if (_collider)
        _collider->SetEnemySide(!isPuppet && _originSide == SideType::Enemy);
    Units::Instance()->Join(*this);
    // Both were chosen for the side it has just left.
    _target = _taunter = nullptr;
    if (!IsHeld())
        Resume();
}
