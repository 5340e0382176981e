/*
 * A worm is steered here whose head does the thinking and whose segments trail behind. Waves start
 * its visits: Enter sets it at a place with a list of waypoints, and from the last visit it goes
 * over to hunting barricades. In each step the mode picks a target, Steer turns the head towards
 * it, the segments follow in order from front to back, and then all parts bite barricades and
 * throw units aside. Hit points belong to the head alone and are mirrored to the segments. It ends
 * either slain, and bursts, or by leaving the map, and then quietly.
 */
#include "battle/units/bosses/Unit_BossCentipede.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/Units.h"
#include "battle/units/bosses/Unit_BossCentipede_Segment.h"
#include "battle/units/kinds/siege/Siege.h"
#include "engine/audio/Sound.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Unit_BossCentipede, Unit_Boss, _numberOfBodySegments, _segmentSpacing,
          _maxSteeringAnglePerSecond, _targetReachedDistance);

// Places are told in halves of the map: (1, 1) is its middle.
static Vec2 OnMap(float x, float y)
{
    const Field& field = *Field::Instance();
    return Vec2{x * static_cast<float>(field.Width()), y * static_cast<float>(field.Height())} *
           TileHalfSize;
}

static constexpr Vec2 Down = {0, -1}, Left = {-1, 0}, Right = {1, 0};

void Unit_BossCentipede::Init(int route, int wave)
{
    constexpr float LoopSoundVolume = 0.7f;
    Unit_Boss::Init(route, wave);
    // Steer sets the position itself, so the body must not be moved by physics as well.
    GetBody().SetKinematic(true);
    IsStunImmune = IsRotationFixed = true;
    if (const SpawnManager* spawner = SpawnManager::Instance())
    {
        // Later waves reach it as a screen of the battle. The current one is passed on by hand,
        // because it may have begun before the worm was there to hear it. Without a spawner it
        // simply wanders.
        Battle::Instance()->AddScreen(*this);
        OnWaveStarted(spawner->CurrentWave(), spawner->IsEndlessMode());
    }
    else
        PickNewWanderTarget();
    _ambience = LoopingSound("worm_ambience", LoopSoundVolume);
}

// Each segment follows the one made before it, the first one the head. If one can't be made the
// chain ends there, since the next would have nothing to follow.
void Unit_BossCentipede::Start()
{
    VisualObject* last = this;
    for (int i = 0; i < _numberOfBodySegments; ++i)
    {
        const bool isTail = i == _numberOfBodySegments - 1;
        auto* segment = ::SpawnAt<Unit_BossCentipede_Segment>(
            isTail ? "Unit_BossCentipede_Tail" : "Unit_BossCentipede_Segment", Position(),
            GetObject(), this, last, i);
        if (!segment)
            return;
        _segments.emplace_back(segment);
        last = segment;
    }
}

// ------------------------------------------------------------------------------------- its visits

void Unit_BossCentipede::OnWaveStarted(int wave, bool)
{
    constexpr int First = 2, Second = 5, Last = 11; // waves
    if (IsDead())
        return;
    if (!std::exchange(_inited, true))
    {
        SetPlace(OnMap(4, 4));
        _forward = Down;
        _specialMode = SpecialMode::Stop;
        _movementTarget = Position();
        if (wave >= Last)
            BossAction3();
        else if (wave >= Second)
            BossAction2();
        else if (wave >= First)
            BossAction1();
    }
    else if (wave == First)
        BossAction1();
    else if (wave == Second && _reachedToWaypointGoal)
        BossAction2();
    else if (wave == Last && _reachedToWaypointGoal)
        BossAction3();
    else if (wave == Last)
    {
        EnterBarricadeHunt(); // from wherever it is
        GoToBarricade();
    }
}

// Needs at least one waypoint, as the first is read at once.
void Unit_BossCentipede::Enter(Vec2 place, Vec2 direction, std::vector<Vec2> wayPoints)
{
    Battle::Tell(&BattleScreen::OnBossShown, *this);
    // The head has to be in place before the segments bunch up: each takes the position of the one
    // ahead, so the new place is handed down the list from front to back.
    SetPlace(place);
    _forward = direction;
    for (const auto& segment : _segments)
        segment->BunchUp();
    _specialMode = SpecialMode::ToWayPoint;
    _reachedToWaypointGoal = false;
    _wayPoints = std::move(wayPoints);
    _wayPointCursor = 0;
    _movementTarget = _wayPoints.front();
    // Tiles exist only on the map, so a worm that starts outside breaks no wall.
    if (Field::Instance()->GetTile(place))
        EffectManager::SpawnWallFall(place); // it breaks out of the rock
}

void Unit_BossCentipede::Roar(float shake) const
{
    EffectManager::ShakeCamera(shake, 0.006f);
    Announce();
}

// Across the upper half.
void Unit_BossCentipede::BossAction1()
{
    Enter(OnMap(1.5f, 1.85f), Down, {OnMap(1, 1.25f), OnMap(0.5f, 3.5f)});
    Roar(0.3f);
}

// Down through the middle.
void Unit_BossCentipede::BossAction2()
{
    Enter(OnMap(0.15f, 1.5f), Right, {OnMap(0.9f, 1.05f), OnMap(0.95f, 0.5f), OnMap(1, -2.5f)});
    Roar(0.3f);
}

// At a run, and it stays.
void Unit_BossCentipede::BossAction3()
{
    constexpr float Delay = 1, Haste = 5; // seconds; speeds on top of its own
    Enter(OnMap(2.35f, 1.25f), Left, {OnMap(0.5f, 1.35f)});
    _cameraShakeTimer = Delay;
    _haste = Haste;
    Roar(0.15f);
}

void Unit_BossCentipede::UpdateVisit()
{
    constexpr float Slowing = 2.5f; // speeds a second
    if (_cameraShakeTimer > 0)
    {
        if ((_cameraShakeTimer -= Time::Game.Delta) <= 0)
            EffectManager::ShakeCamera(0.5f, 0.018f);
    }
    else if (_haste > 0 && (_haste -= Slowing * Time::Game.Delta) <= 0)
    {
        _haste = 0;
        // Begins the hunt even if no barricade stands, so that the boss music plays in either
        // case; GoToBarricade then decides between attack and search.
        EnterBarricadeHunt();
        GoToBarricade();
    }
}

// ---------------------------------------------------------------------------------- where it goes

void Unit_BossCentipede::PickNewWanderTarget()
{
    switch (_specialMode)
    {
    case SpecialMode::ToWayPoint:
        if (_wayPointCursor + 1 < _wayPoints.size())
            ++_wayPointCursor;
        else
            _reachedToWaypointGoal = true;
        _movementTarget = _wayPoints[_wayPointCursor];
        break;
    case SpecialMode::AttackBarricade:
        GoToBarricade();
        break;
    case SpecialMode::SearchBarricade:
    case SpecialMode::Wander:
        _movementTarget = GetRandomPos();
        break;
    case SpecialMode::HideInEdge:
        // Has left the map. The flag is set before Dead, because OnDead reads it to tell leaving
        // from being slain, and it keeps Dead from being called twice.
        if (!std::exchange(_targetMissing, true))
            Dead(UnitDeathReason::Skill);
        break;
    case SpecialMode::Stop:
        _movementTarget = Position();
        break;
    }
}

// From 0.4 to 1.6 in halves of the map, so it stays clear of the edges.
Vec2 Unit_BossCentipede::GetRandomPos() const
{
    constexpr float Middle = 0.6f; // of the map
    Random& chance = Battle::Random();
    return OnMap(1 + chance.Range(-Middle, Middle), 1 + chance.Range(-Middle, Middle));
}

// May be called again and again while a hunt goes on; the music starts at the first call only.
void Unit_BossCentipede::EnterBarricadeHunt()
{
    _specialMode = SpecialMode::AttackBarricade;
    if (!std::exchange(_bossBGMPlayed, true))
        PlayMusicOf(GetType());
}

// Takes any barricade by chance, not the nearest. When there is none, mode and movement target
// stay as they are, so a worm that is searching or leaving goes on with it.
bool Unit_BossCentipede::FindBarricade()
{
    std::vector<Ref<Trap>> all = Traps::Of(TrapType::Barricade);
    std::erase_if(all, [](const Ref<Trap>& barricade) { return !barricade; });
    _targetBarricade = Battle::Random().Item(all);
    if (!_targetBarricade)
        return false;
    EnterBarricadeHunt();
    _movementTarget = _targetBarricade->Position();
    return true;
}

void Unit_BossCentipede::GoToBarricade()
{
    if (FindBarricade())
        return;
    _specialMode = SpecialMode::SearchBarricade;
    _movementTarget = GetRandomPos();
}

// Across the middle, so that it is seen to leave.
void Unit_BossCentipede::HideBeyondEdge()
{
    const Vec2 middle = OnMap(1, 1), here = Position();
    _specialMode = SpecialMode::HideInEdge;
    _movementTarget = OnMap(here.X <= middle.X ? 2 : -1, here.Y <= middle.Y ? 2 : -1);
}

void Unit_BossCentipede::UpdateMode()
{
    constexpr float Patience = 1; // seconds
    // Decides by the mode at the start of the step, so one that is changed below gets its own turn
    // in the next step. PickNewWanderTarget, however, reads the new mode: a worm called back
    // beside a barricade attacks it and doesn't vanish.
    const SpecialMode mode = _specialMode;
    if (mode == SpecialMode::HideInEdge)
        FindBarricade(); // a new one calls it back
    else if (mode == SpecialMode::SearchBarricade)
    {
        if ((_barricadeWaitTimer += Time::Game.Delta) > Patience)
        {
            _barricadeWaitTimer = 0;
            HideBeyondEdge();
        }
        else
            FindBarricade();
    }
    else if (mode == SpecialMode::AttackBarricade && !_targetBarricade)
        PickNewWanderTarget();

    // In an attack, being near isn't the end of it: the worm keeps to the same barricade until
    // that is gone.
    if (mode != SpecialMode::AttackBarricade &&
        Distance(Position(), _movementTarget) < _targetReachedDistance)
        PickNewWanderTarget();
}

// Haste is not in it, and slowing doesn't take it below 1, so a slowed worm still turns as nimbly
// as before.
float Unit_BossCentipede::MovementSpeedRatio() const
{
    return BaseMoveSpeed() > 0 ? std::max(MoveSpeed() / BaseMoveSpeed(), 1.0f) : 1;
}

void Unit_BossCentipede::Steer()
{
    const float seconds = Time::Game.Delta;
    const Vec2 way = (_movementTarget - Position()).Normalized();
    // Exactly on the target there is no direction to turn to, and it keeps the old one.
    if (way != Vec2{})
    {
        const float most = _maxSteeringAnglePerSecond * MovementSpeedRatio() * seconds;
        // The shorter way round: from 170 to -170 degrees the difference is -340, which becomes
        // 20.
        const float turn = std::remainder(way.Angle() - _forward.Angle(), 360.0f);
        _forward = _forward.Turned(std::clamp(turn, -most, most)).Normalized();
    }
    // It moves where it looks, not straight to the target, and doesn't stop on arrival. Haste
    // speeds up the way but not the turning, so at a run its curves are wider.
    SetPosition(Position() + _forward * (MoveSpeed() * (_haste + 1) * seconds));
}

// ------------------------------------------------------------------------------------------ a step

void Unit_BossCentipede::Update()
{
    constexpr float BetweenBites = 0.5f, BiteShare = 0.5f, Reach = 0.1f; // seconds; units
    if (IsDead() || Time::Game.Delta <= 0)
        return;
    UpdateVisit();
    EmitDust();
    UpdateMode();
    if (IsDead())
        return;
    if (_specialMode != SpecialMode::Stop)
        Steer();
    SetFront(_forward);
    if ((_untilGrinding -= Time::Game.Delta) < 0)
    {
        _untilGrinding = BetweenBites;
        // Half the damage every half second: with 100 physical damage, 50 a bite and about 100 a
        // second.
        Siege::Grind(*this, Position(), Reach, GetDamage(AttackType::Physical) * BiteShare,
                     Siege::What::Barricades);
    }
    // The body doesn't fall behind while the head runs. What it bites may burst and end it.
    for (const auto& segment : _segments)
        if (!IsDead())
            segment->Follow(_segmentSpacing, MovementSpeedRatio() * (_haste + 1));
    if (IsDead())
        return;
    CheckForUnitCollisions();
    Update_Buff();
}

void Unit_BossCentipede::LateUpdate()
{
    // Looking down is -90 degrees and gives 0 here: unturned, the picture faces down.
    Visual().Body().GetTransform().SetLocalRotation(_forward.Angle() + 90);
}

void Unit_BossCentipede::EmitDust()
{
    constexpr float Interval = 0.2f, Width = 0.1f; // seconds; units
    if ((_untilDust -= Time::Game.Delta) > 0 || _specialMode == SpecialMode::Stop)
        return;
    _untilDust = Interval;
    for (float side : {-Width, Width})
        EffectManager::SpawnSmallSmoke(Position() + _forward.Turned(90) * side, 1, 1);
}

// ------------------------------------------------------------------------------------ what it does

void Unit_BossCentipede::CheckForUnitCollisions()
{
    if (_specialMode == SpecialMode::Stop)
        return;
    // Those whose second is over can be hit again, and those that are gone needn't be remembered.
    std::erase_if(_hitCooldowns,
                  [](const Hit& hit) { return !hit.Who || hit.Until <= Time::Game.Now; });
    ProcessCollisionOnObject(Position());
    for (const auto& segment : _segments)
        if (!IsDead()) // whom it throws may take it along
            ProcessCollisionOnObject(segment->Position());
}

// One list serves head and segments, so a unit that several parts touch is hit once a second, not
// once by each. No side is asked for here; the head itself is left out.
void Unit_BossCentipede::ProcessCollisionOnObject(Vec2 part)
{
    constexpr double HitCooldown = 1; // second, for the whole worm
    constexpr float Reach = 0.2f, ForceH = 80, ForceV = 2;
    for (Unit& unit : Units::Within(part, Reach))
    {
        const bool isKnown = std::any_of(_hitCooldowns.begin(), _hitCooldowns.end(),
                                         [&](const Hit& hit) { return hit.Who.Get() == &unit; });
        if (&unit == this || isKnown)
            continue;
        // Noted before the blow, so that the unit already counts as hit while its damage is dealt.
        _hitCooldowns.push_back({&unit, Time::Game.Now + HitCooldown});
        unit.Knockback((unit.Position() - part).Normalized(), ForceH, ForceV);
        unit.Damage({.Damage = GetDamage(AttackType::Physical),
                     .HitPosition = part,
                     .DamageSourceIndex = DamageSourceIndex()});
    }
}

void Unit_BossCentipede::OnContactBegins(Collider& own, const Contact& contact)
{
    if (&own.GetObject() == &GetObject()) // its body follows through what the head has broken
        Siege::BreakDoor(*this, contact);
}

// One part on the map is enough, so the tail can still be aimed at when the head is already
// outside.
bool Unit_BossCentipede::IsTargettable() const
{
    const auto isOnMap = [](Vec2 place) { return Field::Instance()->GetTile(place) != nullptr; };
    return Unit_Boss::IsTargettable() &&
           (isOnMap(Position()) ||
            std::any_of(_segments.begin(), _segments.end(),
                        [&](const auto& one) { return one && isOnMap(one->Position()); }));
}

// Begins with the head, so there is an answer even without segments.
Vec2 Unit_BossCentipede::GetChasePoint(Vec2 from) const
{
    Vec2 nearest = Position();
    for (const auto& segment : _segments)
        if (segment && Distance(segment->Position(), from) < Distance(nearest, from))
            nearest = segment->Position();
    return nearest;
}

void Unit_BossCentipede::OnHPChanged(float currentHP, float lastHP)
{
    Unit_Boss::OnHPChanged(currentHP, lastHP);
    for (const auto& segment : _segments)
        if (segment)
        {
            // Healing is shown too; the blinking is for losses that it survives.
            segment->ShowHP(HP(), MaxHP());
            if (currentHP < lastHP && !IsDead())
                segment->Blink();
        }
}

void Unit_BossCentipede::OnDead(UnitDeathReason reason)
{
    Unit_Boss::OnDead(reason);
    // It left and wasn't slain: no bursting, no sound and no achievement.
    if (_targetMissing)
        return;
    for (const auto& segment : _segments)
        segment->Burst();
    Sound::Play("worm_death", Position());
    Battle::Tell(&BattleScreen::OnAchieved, AchievementType::DefeatWorm);
}
