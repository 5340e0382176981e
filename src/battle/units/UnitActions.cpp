// What creatures do: their states, whom they fight, their skills.
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/relics/Relic.h"
#include "battle/grid/Field.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/pathfinding/DynamicObstacleManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/skills/SkillEffect.h"
#include "battle/units/skills/SkillTargets.h"
#include "data/Creatures.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Body.h"

static constexpr int HeadingForEnemyBuildings = PathfindingManager::SPECIAL_BUILDING + 1; // a route

// The player's own stay at their posts. Only those whom his stronghold sends out march, from the
// first wave on and as long as the other one stands.
static bool HasPost(const Unit& unit)
{
    return unit.Side() == SideType::Player &&
           (unit.Route() != HeadingForEnemyBuildings || !Battle::IsRunning() ||
            Field::Instance()->BuildingTiles(1).empty());
}

// ---------------------------------------------------------------------------------------- a step

void Unit::Update()
{
    constexpr int Stretch = 8; // tiles nearer; machines that shake a crowd bring it some, too
    const float seconds = Time::Game.Delta;
    if (IsDead() || seconds <= 0)
        return;
    if (_stunTime > 0 && (_stunTime -= seconds) <= 0 && !IsInTheAir())
        Resume();
    if (CheckEndOfWay())
        return;

    Tile* tile = Field::Instance()->GetTile(Position());
    if (!tile)
        return Dead(UnitDeathReason::Fall);
    if (tile != _currentTile)
    {
        const bool wasNearPortal = _currentTile && _currentTile->IsNearFinishPoint();
        _currentTile = tile;
        if (_originSide == SideType::Enemy)
        {
            if (_type != UnitType::Critter)
                Battle::NoteActivity(Battle::Activity::Creatures);
            if (const int left =
                    Field::Instance()->Paths().WayLeft(_route, _isFlying, tile->GetCell());
                left <= _leastWay - Stretch && CountsAsHeadway())
            {
                _leastWay = left;
                Battle::NoteActivity(Battle::Activity::Headway);
            }
            if (tile->IsNearFinishPoint() && !wasNearPortal)
                for (const Ref<Relic>& relic : Battle::Relics())
                    if (relic && !IsDead())
                        relic->OnNearPortal(*this);
        }
    }
    if (!IsDead() && IsStuckInWall())
        Dead(UnitDeathReason::StuckInWall);
    if (!IsDead())
        UpdateHeight();
    if (!IsDead() && _state != UnitState::Casting)
        _skills.Update(seconds, _buffs.Total().AttackSpeed);
    if (!IsDead())
        Update_Buff();
    if (IsDead())
        return;
    if (_state != UnitState::Move && !IsInTheAir() && IsFear())
    {
        _target = nullptr;
        SetState(UnitState::Move);
    }

    UpdateTaunt();
    _velocity = {};
    switch (_state)
    {
    case UnitState::Move:
        Update_Move();
        break;
    case UnitState::Knockback:
        UpdateKnockback();
        break;
    case UnitState::Casting:
        Update_Casting();
        break;
    case UnitState::Idle:
        Update_Idle();
        break;
    case UnitState::Chase:
        Update_Chase();
        break;
    case UnitState::Battle:
        Update_Battle();
        break;
    case UnitState::Return:
        Update_Return();
        break;
    case UnitState::Wander:
        Update_Wander();
        break;
    default:
        break;
    }
    if (IsDead())
        return;

    if (_healthRegen > 0 && HP() < MaxHP())
        Heal(MaxHP() * _healthRegen * seconds);
    if (_damageResistanceTime > 0)
        _damageResistanceTime -= seconds;
    else
        _damageResistance = 0;
    // Who never moves, as statues, would hold others for ever in a narrow passage.
    if (IsPhasing() || _authoredSpeed <= 0)
        _steering.LeaveCrowd();
    else
        _steering.JoinCrowd(Position());
}

// --------------------------------------------------------------------------------------- states

bool Unit::SetState(UnitState state)
{
    if (IsDead() || (_state == UnitState::Uninterruptible && state != UnitState::Dead))
        return false;
    ForceState(state);
    return true;
}

void Unit::ForceState(UnitState state)
{
    if (IsDead())
        return;
    if (state == UnitState::Dead)
        _lastThrow = _body->Velocity();
    if (_state == UnitState::Knockback && state != UnitState::Knockback)
    {
        if (state != UnitState::Dead && _isFalling)
            StopFalling();
        _body->SetVelocity({});
        _lastKnockbackTrap = nullptr;
    }
    if (_state == UnitState::Casting && state != UnitState::Casting)
        _skills.Drop();
    EnterState(state);

    // Who stands and fights is in the way of others, who go round him.
    auto* crowd = DynamicObstacleManager::Instance();
    const bool stands = _state == UnitState::Casting || _state == UnitState::Battle;
    if (crowd && stands && _obstacle < 0)
        _obstacle = crowd->AddObstacle(Position());
    else if (crowd && !stands && _obstacle >= 0)
    {
        crowd->RemoveObstacle(_obstacle);
        _obstacle = -1;
    }
}

void Unit::EnterState(UnitState state)
{
    constexpr float FirstFidget = 1, LatestFidget = 5, Steps = 0.75f, MostSteps = 1.5f; // seconds
    if (state == UnitState::Default)
        state = HasPost(*this) || _type == UnitType::Boss_Frog ? UnitState::Idle : UnitState::Move;
    _state = state;
    switch (state)
    {
    case UnitState::Move:
    case UnitState::Chase:
    case UnitState::Return:
        _visual->Play(UnitAnimation::Walk);
        _idleTime = 0;
        return;
    case UnitState::Idle:
        _idleTime = 0;
        _nextFidget = Battle::Random().Range(FirstFidget, LatestFidget);
        _isFidgeting = false;
        break;
    case UnitState::Impaled:
        _body->SetVelocity({});
        break;
    case UnitState::Battle:
        _steering.Stop();
        _idleTime = 0;
        return;
    case UnitState::Wander:
        _steering.Stop();
        _idleTime = 0;
        _wanderTime = Battle::Random().Range(Steps, MostSteps);
        return;
    case UnitState::Knockback:
    case UnitState::Stun:
    case UnitState::Blocked:
        break;
    default:
        return;
    }
    _steering.Stop();
    _visual->Play(UnitAnimation::Idle);
}

// ---------------------------------------------------------------------------------- whom it fights

std::string_view Unit::TargetsOfBattle() const
{
    return Side() == SideType::Player ? "NearestEnemyInRange" : "NearestEnemyInForwardRange";
}

bool Unit::CheckBattle(bool force)
{
    constexpr float Interval = 0.15f; // seconds
    if (!_skills.HasBasic() || IsFear() || IsLured())
        return false;
    // Minions fight from their posts, and wait until the battle has begun.
    if (HasPost(*this) &&
        (!Battle::IsRunning() || Distance(Position(), SpawnedPosition) > PostRadius))
        return false;
    if (!force && (_untilBattleCheck -= Time::Game.Delta) > 0)
        return false;
    _untilBattleCheck = Interval;

    const SkillTargets::Found found =
        Taunter() ? _taunter.Get()
                  : SkillTargets::Of(TargetsOfBattle()).Check({*this, 0, _sight, TargetLayers});
    if (!found.IsAny || (found.First && IsOutOfLeash(found.First->GetChasePoint(Position()))))
        return false;
    _target = found.First;
    return _state == UnitState::Chase || SetState(UnitState::Chase);
}

float Unit::Leash() const { return TileSize; }

bool Unit::IsOutOfLeash(Vec2 place) const
{
    const float leash = Leash();
    return HasPost(*this) && leash > 0 && Distance(SpawnedPosition, place) > leash;
}

void Unit::FaceTarget()
{
    // Not at the place from which he attacks it: he may have been pushed on past that.
    if (_target)
        _front = (_target->Position() - Position()).Normalized();
}

// ------------------------------------------------------------------------------ one for each state

void Unit::Update_Move()
{
    if (HasPost(*this) && !IsFear()) // the other stronghold has fallen, or a fright is over
        return Resume();
    if (!CheckBattle())
        UseSkillIfReady();
    if (_state != UnitState::Move && _state != UnitState::Chase)
        return;

    const Tile& tile = *_currentTile;
    if (tile.GetType() == TileType::SpikedWall)
        return MoveTo(tile.Direction == Facing::None ? Vec2{} : DirectionVector(tile.Direction));
    if (!tile.IsPassable() && tile.InstalledDecoration() &&
        tile.InstalledDecoration()->BlocksTile())
        return MoveTo(Position() - tile.Position());
    const Vec2 target = GetTargetPoint();
    if (target == Vec2{})
        SetState(UnitState::Wander);
    else
        MoveTo(target - Position());
}

// Where no way is known, it walks on for a moment, stands and looks around.
void Unit::Update_Wander()
{
    constexpr float FirstLook = 0.15f, LatestFirstLook = 0.3f, Look = 1.25f, LatestLook = 1.5f;
    constexpr float LeastTurn = 20, MostTurn = 40; // degrees
    if (GetTargetPoint() != Vec2{})
        return Resume();
    if (_wanderTime > 0 && !IsCarried()) // nobody walks off a ferry into the pit
    {
        _wanderTime -= Time::Game.Delta;
        MoveTo(_front);
        if (_wanderTime <= 0)
        {
            _visual->Play(UnitAnimation::Idle);
            _idleTime = Battle::Random().Range(FirstLook, LatestFirstLook);
        }
    }
    else if ((_idleTime -= Time::Game.Delta) <= 0)
    {
        _idleTime = Battle::Random().Range(Look, LatestLook);
        _front = _front.Turned(Battle::Random().Range(LeastTurn, MostTurn) *
                               static_cast<float>(_panicSign));
        _panicSign = -_panicSign;
    }
}

void Unit::Update_Casting() { FaceTarget(); }

void Unit::ChangeLook(int look)
{
    Visual().SetLook(look);
    if (_state == UnitState::Casting)
        Resume();
}

void Unit::Update_Idle()
{
    constexpr float Patience = 1;                  // seconds away from its post
    constexpr float LeastTurn = 15, MostTurn = 40; // degrees
    constexpr float Pause = 3, LongestPause = 8, TurnSpeed = 8, Done = 0.01f;
    if (IsStun())
        return;
    if (Side() == SideType::Player && !HasPost(*this)) // now he sets out
        return Resume();
    _idleTime += Time::Game.Delta;
    if (_nextFidget < _idleTime)
    {
        Random& chance = Battle::Random(); // he sees, strikes and calls others where he looks
        _isFidgeting = true;
        _fidgetFront =
            _front.Turned(chance.Range(LeastTurn, MostTurn) * static_cast<float>(chance.Sign()));
        _nextFidget += chance.Range(Pause, LongestPause);
        _visual->Play(UnitAnimation::Walk);
    }
    if (_isFidgeting)
    {
        _front = Lerp(_front, _fidgetFront, std::min(Time::Game.Delta * TurnSpeed, 1.0f));
        if (Distance(_front, _fidgetFront) < Done)
        {
            _visual->Play(UnitAnimation::Idle);
            _isFidgeting = false;
        }
    }
    if (_idleTime >= Patience && Distance(Position(), SpawnedPosition) > PostRadius)
        SetState(UnitState::Return);
    else if (!CheckBattle())
        UseSkillIfReady();
}

void Unit::Update_Return()
{
    constexpr float Near = 0.06f; // units
    // Perhaps it was thrown over a pit, which lies between now. Soldiers hold what they have won.
    if (IsTiredOfWaiting() || _route == HeadingForEnemyBuildings)
        SpawnedPosition = Position();
    if (Distance(Position(), SpawnedPosition) < Near)
        SetState(UnitState::Idle);
    else
        MoveTo(SpawnedPosition - Position());
}

void Unit::Update_Chase()
{
    if (!_target || _target->IsDead())
        return GiveUpTarget();
    const Vec2 place = _target->GetChasePoint(Position());
    CheckBattle();
    if (IsOutOfLeash(place))
        return GiveUpTarget();
    if (UseSkillIfReady())
        return;
    if (Distance(Position(), place) < _skills.LongestRange())
    {
        _visual->Play(UnitAnimation::Idle);
        SetState(UnitState::Battle);
    }
    else
    {
        MoveTo(place - Position());
        if (IsTiredOfWaiting())
            GiveUpTarget();
    }
}

void Unit::Update_Battle()
{
    if (!_target || _target->IsDead())
        return GiveUpTarget();
    if (Distance(Position(), _target->GetChasePoint(Position())) > _skills.LongestRange() &&
        !CheckBattle(true))
        return Resume();
    if (IsTiredOfStriking())
        return GiveUpTarget();
    FaceTarget();
    if (!UseSkillIfReady() && IsTiredOfWaiting())
        GiveUpTarget();
}

void Unit::GiveUpTarget()
{
    _target = nullptr;
    Resume();
}

// Ways in which a fight would never end, and the battle with it. Whoever tires of it walks on for a
// while before he looks for another one.
static constexpr float Endurance = 10, Walk = 3; // seconds; no basic skill takes longer to reload

// He can't get at his target, as a wall hides it or a pit lies between.
bool Unit::IsTiredOfWaiting()
{
    if ((_idleTime += Time::Game.Delta) <= Endurance)
        return false;
    _untilBattleCheck = Walk;
    return true;
}

// Guards leave no post for somebody who strikes from beyond their reach, and heal there or are
// called anew; and a corner may catch every shot at a door. So it counts whether he comes closer to
// his end, or breaks something.
bool Unit::IsTiredOfStriking()
{
    if (Side() != SideType::Enemy)
        return false;
    if (HP() < _leastOwnHP)
    {
        _leastOwnHP = HP();
        _unansweredTime = 0;
    }
    if ((_unansweredTime += Time::Game.Delta) < Endurance)
        return false;
    _unansweredTime = 0;
    _struckThing = nullptr;
    _untilBattleCheck = Walk;
    return true;
}

bool Unit::ForceChase(HittableObject& taunter)
{
    if (!_skills.HasBasic() || Taunter() || _tauntedTime >= Endurance)
        return false;
    _taunter = _target = &taunter;
    return true;
}

const HittableObject* Unit::Taunter() const
{
    return _taunter && !_taunter->IsDead() ? _taunter.Get() : nullptr;
}

bool Unit::CheckAttackTauntingObject(float damage, const HittableObject& target)
{
    if (_taunter.Get() != &target)
        return false;
    const auto* proxy = dynamic_cast<const ProxyHittableObject*>(&target);
    auto* trap = proxy ? dynamic_cast<Trap*>(proxy->Owner()) : nullptr;
    return Damage({.Damage = damage * 2,
                   .HitPosition = Position(),
                   .DamageSourceIndex = trap ? trap->DamageSourceIndex() : -1});
}

// Perhaps no way leads there, or it mends as fast as he strikes.
void Unit::UpdateTaunt()
{
    if (!Taunter() || (_tauntedTime += Time::Game.Delta) < Endurance)
        return;
    if (_target == _taunter)
        _target = nullptr;
    _taunter = nullptr;
    _untilBattleCheck = Walk;
}

// ------------------------------------------------------------------------------------- its skills

UnitSkillInfo* Unit::CheckSkill() { return _skills.Pick(*this); }

bool Unit::UseSkillIfReady()
{
    UnitSkillInfo* skill = CheckSkill();
    if (skill)
        UseSkill(*skill);
    return skill;
}

void Unit::OnSkillBegin(const UnitSkillInfo&)
{
    constexpr float Chance = 20; // percent
    if (Looks::Random().Next(100) < Chance)
        Sound::Play("attack_generic", Position(), 0.5f);
}

void Unit::UseSkill(UnitSkillInfo& skill)
{
    OnSkillBegin(skill);
    if (IsDead())
        return;
    _skills.Use(skill);
    if (skill.ClearTargetBeforeUse)
        _target = nullptr;
    FaceTarget();
    // Without its clip a skill takes effect at once.
    if (skill.Animation == UnitAnimation::Count || !_visual->Has(skill.Animation))
    {
        ProcessSkillEffect(skill);
        _skills.Drop();
        return;
    }
    if (SetState(UnitState::Casting))
    {
        _skills.PickAnyway(skill);
        _visual->Play(skill.Animation);
    }
}

void Unit::OnSkillComplete()
{
    _skills.Drop();
    SetState(_skills.HasBasic() && _target ? UnitState::Battle : UnitState::Default);
}

void Unit::ProcessSkillEffect(const UnitSkillInfo& skill)
{
    const auto targets = SkillTargets::Of(skill.Targets)
                             .Find({*this, skill.MinimumRange, skill.MaximumRange, TargetLayers});
    const auto living = [&] {
        return std::count_if(targets.begin(), targets.end(),
                             [](const auto& target) { return target && !target->IsDead(); });
    };
    const auto before = living();
    SkillEffect::Of(skill.Effect).Apply(*this, skill, targets);
    if (IsDead())
        return;
    if (Side() == SideType::Player && living() < before)
    {
        const float heal =
            MaxHP() * static_cast<float>(Battle::Stats().Whole(StatType::PlayerHealByKill));
        if (heal > 0)
            Heal(heal);
    }
    Sound::Play(_skillSoundName, Position());
    if (!skill.IsBasic)
        _target = nullptr;
}
