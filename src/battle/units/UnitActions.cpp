// What creatures do: their states, their way, their skills.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/skills/SkillEffect.h"
#include "battle/units/skills/SkillTargets.h"
#include "engine/physics/Body.h"

void Unit::Update()
{
    const float seconds = Time::Game.Delta;
    if (IsDead() || seconds <= 0)
        return;
    _buffs.Update(*this, seconds);
    if (IsDead())
        return;
    if (_healthRegen > 0)
        Heal(_healthRegen * MaxHP() * seconds);
    if ((DamageSources._left -= seconds) <= 0)
        DamageSources._indices.clear();
    _skills.Update(seconds, _buffs.Total().AttackSpeed);
    UpdateFlight();
    if (_stunTime > 0)
        return UpdateStun();

    switch (_state)
    {
    case UnitState::Move:
        return Update_Move();
    case UnitState::Idle:
        return Update_Idle();
    case UnitState::Chase:
        return Update_Chase();
    case UnitState::Battle:
        return Update_Battle();
    case UnitState::Casting:
        return Update_Casting();
    case UnitState::Return:
        return Update_Return();
    case UnitState::Wander:
        return Update_Wander();
    default:
        break;
    }
}

bool Unit::SetState(UnitState state)
{
    if (IsDead() || (_state == UnitState::Uninterruptible && state != UnitState::Default))
        return false;
    if (state == UnitState::Default)
        state = _originSide == SideType::Enemy ? UnitState::Move : UnitState::Idle;
    if (_state == UnitState::Casting && state != UnitState::Casting)
        _skills.Drop();
    _state = state;
    return true;
}

void Unit::Resume() { SetState(UnitState::Default); }

void Unit::ForceChase(HittableObject& taunter)
{
    _taunter = _target = &taunter;
    SetState(UnitState::Chase);
}

void Unit::UpdateStun()
{
    _stunTime -= Time::Game.Delta;
    _visual->Play(UnitAnimation::Idle);
    _steering.JoinCrowd(*this, Position());
    if (_stunTime <= 0 && _state == UnitState::Stun)
        Resume();
}

// ---------------------------------------------------------------------------------------- its way

const RouteInfo* Unit::GetRouteInfo() const { return Field::Instance()->GetRouteInfo(_route); }

FlowField* Unit::GetFlowField() const { return Field::Instance()->Paths().GetFlowField(_route); }

// Where no way is left, it goes for what stands in the way.
Vec2 Unit::GetTargetPoint()
{
    const PathfindingManager& paths = Field::Instance()->Paths();
    FlowField* own = GetFlowField();
    const Vec2 target = own ? own->GetTargetPoint(IsFlying(), Position(), 0) : Vec2{};
    const bool hasWay = target.X >= TileSize || target.Y >= TileSize;
    FlowField* toBarricades = paths.GetFlowField(PathfindingManager::SPECIAL_BARRICADE);
    return hasWay || !toBarricades ? target : toBarricades->GetTargetPoint(false, Position(), 0);
}

void Unit::SetPlace(Vec2 place)
{
    SetPosition(place);
    Tile* tile = Field::Instance()->GetTile(place);
    if (tile == _currentTile)
        return;
    _currentTile = tile;
    if (_originSide == SideType::Enemy)
        Battle::NoteActivity(Battle::Activity::Creatures);
}

void Unit::MoveTo(Vec2 direction)
{
    const Vec2 place = _steering.Step(*this, Position(), direction, Time::Game.Delta);
    SetPlace(place);
    const Vec2 velocity = _steering.Velocity();
    if (velocity.SquaredLength() > 0)
        _front = velocity.Normalized();
    _visual->Face(_front);
    _visual->Play(UnitAnimation::Walk);
    _visual->SetWalkSpeed(_moveSpeed > 0 ? velocity.Length() / _moveSpeed : 0);
    if (!_isPhasing)
        _steering.JoinCrowd(*this, place);
}

void Unit::Update_Move()
{
    if (_currentTile && _currentTile->IsFinishPoint() && _originSide == SideType::Enemy)
        return EnterPortal();
    if (!CheckBattle())
        MoveTo(GetTargetPoint() - Position());
}

void Unit::EnterPortal()
{
    GameManager* manager = GameManager::Instance();
    if (manager && manager->ClosesPortalTo(*this))
        ReturnToEntrance();
    else
        Dead(UnitDeathReason::EnterPortal);
}

void Unit::ReturnToEntrance()
{
    if (const Tile* entrance = Field::Instance()->GetEntranceTileWithRouteIndex(_route))
        SetPlace(entrance->Position());
    _steering.Stop();
    Resume();
}

void Unit::Update_Idle()
{
    _visual->Play(UnitAnimation::Idle);
    if (!CheckBattle())
        _steering.JoinCrowd(*this, Position());
}

void Unit::Update_Chase()
{
    if (!_target || _target->IsDead())
        return Resume();
    if (UnitSkillInfo* skill = _skills.Pick(*this))
        return UseSkill(*skill);
    MoveTo(_target->GetChasePoint(Position()) - Position());
}

void Unit::Update_Battle()
{
    if (!_target || _target->IsDead())
        return Resume();
    if (UnitSkillInfo* skill = _skills.Pick(*this))
        return UseSkill(*skill);
    _visual->Play(UnitAnimation::Idle);
    _steering.JoinCrowd(*this, Position());
}

void Unit::Update_Return()
{
    constexpr float Near = 0.1f; // units
    if (Distance(Position(), SpawnedPosition) < Near)
        return Resume();
    if (!CheckBattle())
        MoveTo(SpawnedPosition - Position());
}

// ------------------------------------------------------------------------------------- its skills

LayerMask Unit::TargetsOfBattle() const
{
    return MaskOf(Layer::GroundUnit, Layer::FlyingUnit, Layer::Object);
}

bool Unit::CheckBattle()
{
    constexpr float Interval = 0.2f; // seconds
    if ((_checkBattleTimer -= Time::Game.Delta) > 0)
        return false;
    _checkBattleTimer = Interval;
    UnitSkillInfo* skill = _skills.Pick(*this);
    if (skill)
        UseSkill(*skill);
    return skill;
}

void Unit::UseSkill(UnitSkillInfo& skill)
{
    SetState(UnitState::Casting);
    if (!IsDead())
        OnSkillBegin(skill);
    if (_visual->Has(skill.Animation))
    {
        _visual->Play(skill.Animation);
        return;
    }
    // Without its clip a skill takes effect at once.
    const UnitSkillInfo used = skill;
    ProcessSkillEffect(used);
    if (!IsDead())
        Resume();
}

void Unit::Update_Casting() { _steering.JoinCrowd(*this, Position()); }

void Unit::ProcessSkillEffect(const UnitSkillInfo& skill)
{
    const SkillTargets& who = SkillTargets::Of(skill.Targets);
    const LayerMask layers = TargetsOfBattle();
    const auto targets = who.Find({*this, skill.MinimumRange, skill.MaximumRange, layers});
    if (targets.empty())
        return;
    _skills.Use();
    if (Side() == SideType::Player)
        Battle::NoteActivity(Battle::Activity::Traps);
    SkillEffect::Of(skill.Effect).Apply(*this, skill, targets);
}

// ------------------------------------------------------------------------------- thrown and pulled

void Unit::Knockback(Vec2 direction, float forceH, float forceV, Trap* trap, bool ignoreResistance)
{
    if (IsDead())
        return;
    const float share = ignoreResistance ? 1 : 1 - _forceResistance;
    _lastKnockbackTrap = trap;
    _body->AddForce(direction.Normalized() * (forceH * share));
    _zVelocity += forceV * share / _body->Mass();
    SetState(UnitState::Knockback);
}

void Unit::Pull(Vec2 force, Trap* trap)
{
    _lastKnockbackTrap = trap;
    const Vec2 way = force * (Time::Game.Delta * Time::Game.Delta / _body->Mass());
    SetPlace(Field::Instance()->Walk(Position(), Position() + way, IsFlying()));
}

void Unit::UpdateFlight()
{
    constexpr float LeastSpeed = 0.25f; // units a second
    if (_state != UnitState::Knockback && _height <= 0)
        return;
    SetPlace(Position());
    _zVelocity += GameConstants::Gravity * Time::Game.Delta;
    _height = std::max(_height + _zVelocity * Time::Game.Delta, 0.0f);
    if (_height == 0)
        _zVelocity = 0;
    _visual->SetHeight(_height);
    if (_height > 0)
        return;
    if (_currentTile && _currentTile->IsHole && !IsFlying())
        return Fall();
    if (_state == UnitState::Knockback && _body->Velocity().Length() < LeastSpeed)
    {
        _body->SetVelocity({});
        _steering.Stop();
        Resume();
    }
}

void Unit::Fall()
{
    _isFalling = true;
    const EffectSourceContext source = _lastKnockbackTrap
                                           ? EffectSourceContext::FromTrap(_lastKnockbackTrap.Get())
                                           : EffectSourceContext{};
    Dead(UnitDeathReason::Fall, source);
}

void Unit::SetImpale(bool isImpaled, float height)
{
    _height = height;
    SetState(isImpaled ? UnitState::Impaled : UnitState::Default);
}
