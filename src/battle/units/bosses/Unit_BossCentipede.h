// The worm. It walks no road: twice it crosses the lair just to look, the third time it comes to
// eat barricades, and leaves when there are none. Between its visits it waits beyond the walls.
// This is its head; the segments trail it, and each of them can be hit.
#pragma once

#include "battle/BattleScreen.h"
#include "battle/units/bosses/Unit_Boss.h"
#include "engine/audio/SoundLoop.h"
#include "engine/physics/ContactListener.h"

class Unit_BossCentipede_Segment;

class Unit_BossCentipede : public Unit_Boss, public BattleScreen, public ContactListener
{
public:
    static void Describe(Fields& field);
    void Init(int route, int wave) override;

    void OnWaveStarted(int wave, bool isEndless) override;
    // Too heavy for that.
    void Knockback(Vec2, float, float, Trap*, bool) override {}
    Vec2 GetChasePoint(Vec2 from) const override; // its nearest part
    bool IsTargettable() const override;          // not while all of it is beyond the map

    enum class SpecialMode {
        ToWayPoint,
        AttackBarricade,
        SearchBarricade,
        HideInEdge,
        Stop, // somewhere beyond the map
        Wander
    };
    SpecialMode Mode() const { return _specialMode; }
    const std::vector<Ref<Unit_BossCentipede_Segment>>& Segments() const { return _segments; }

protected:
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnHPChanged(float currentHP, float lastHP) override;
    void OnDead(UnitDeathReason reason) override;
    void OnContactBegins(Collider& own, const Contact& contact) override;
    Vec2 GetTargetPoint() override { return _movementTarget; }

private:
    // Its visits.
    void BossAction1();
    void BossAction2();
    void BossAction3();
    void Enter(Vec2 place, Vec2 direction, std::vector<Vec2> wayPoints);
    void Roar(float shake) const;

    // Where it goes.
    void PickNewWanderTarget();
    void EnterBarricadeHunt();
    bool FindBarricade(); // and hunts it
    void GoToBarricade(); // or looks around for one
    void HideBeyondEdge();
    Vec2 GetRandomPos() const;
    void UpdateVisit();
    void UpdateMode();
    void Steer();

    float MovementSpeedRatio() const; // to the speed with which it came; at least 1
    void CheckForUnitCollisions();
    void ProcessCollisionOnObject(Vec2 part);
    void EmitDust();

    int _numberOfBodySegments = 12; // with its tail
    float _segmentSpacing = 0.16f;  // units
    float _maxSteeringAnglePerSecond = 90, _targetReachedDistance = 1;

    Vec2 _movementTarget, _forward = {0, -1};
    std::vector<Vec2> _wayPoints;
    std::size_t _wayPointCursor = 0;
    Ref<Trap> _targetBarricade;
    std::vector<Ref<Unit_BossCentipede_Segment>> _segments;
    struct Hit
    {
        Ref<Unit> Who;
        double Until; // game time
    };
    std::vector<Hit> _hitCooldowns;
    float _untilDust = 0, _untilGrinding = 0, _barricadeWaitTimer = 0; // seconds
    float _cameraShakeTimer = 0, _haste = 0; // of the last visit: seconds; more speeds
    bool _inited = false, _targetMissing = false, _reachedToWaypointGoal = false;
    bool _bossBGMPlayed = false;
    SpecialMode _specialMode = SpecialMode::Wander;
    LoopingSound _ambience;
};
