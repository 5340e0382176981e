// A friendly sculptor who walks like anybody else and pats barricades apart. He can't be killed:
// what would end him lets out what has shaped him, a hand that walks on its fingers. Only these can
// be hurt, and what hurts one of them hurts the hand. Now and then it stops and hatches a brood.
#pragma once

#include "battle/units/bosses/Unit_Boss.h"
#include "data/Creatures.h"

class Unit_BossShaper_Leg;

class Unit_BossShaper : public Unit_Boss
{
public:
    static void Describe(Fields& field);
    void Init(int route, int wave) override;
    void Knockback(Vec2 direction, float forceH, float forceV, Trap* trap,
                   bool ignoreResistance) override;

    bool IsPentapod() const { return _isPentapod; }
    bool HumanDeathPlaying() const { return _humanDeathPlaying; }

    // Told by its legs.
    void OnLegDamaged(const DamageInfo& damage);
    void OnLegDestroyed();
    bool CanLoseLeg() const;
    const std::vector<Ref<Unit_BossShaper_Leg>>& Legs() const { return _legs; }

    // Where the feet of so many legs stand around the body.
    static std::vector<Vec2> GenerateAnchorOffsets(int count, float radius);
    // Which new place each leg takes, so that they go as little as possible.
    static std::vector<int> FindOptimalAnchorAssignment(const std::vector<Vec2>& currentOffsets,
                                                        const std::vector<Vec2>& newOffsets);

protected:
    void Update() override;
    void LateUpdate() override;
    void TakeDamage(const DamageInfo& damage) override;
    void Update_Casting() override;
    void UseSkill(UnitSkillInfo& skill) override;
    void OnSkillComplete() override {} // he goes on until his target is gone
    bool Survives(UnitDeathReason reason) override;
    void OnDead(UnitDeathReason reason) override;

private:
    enum class PentapodState {
        SpawningLegs,
        MovingToWanderPoint,
        LookAround,
        Spawning,
        FrozenAfterSpawning,
        PostSpawnLookAround
    };

    void BeginHumanDeathSequence();
    void BecomePentapod();
    Routine TwitchyEyeballRoutine();

    // The hand.
    Routine SpawnLegsSequentially();
    void UpdatePentapod();
    void UpdateHeading();
    void UpdateWalk();
    void UpdateSpawning();
    void LookAround();
    void Enter(PentapodState state, float seconds);
    void MoveToBody(Vec2 place);
    void HeadTo(Vec2 place);
    void StepLegs();
    void ReassignLegAnchors();
    void SpawnSingleMinion();
    Vec2 AnchorOf(const Unit_BossShaper_Leg& leg) const;
    Vec2 GetValidRandomWanderPoint() const;
    std::vector<Unit_BossShaper_Leg*> StandingLegs() const;
    // None: there is no free ground.
    static Tile* FindNearestAvailableTile(Vec2 centre, float radius,
                                          const std::vector<const Tile*>& occupied);

    // As authored
    int _legCount = 5, _maxSimultaneousSteps = 2;
    float _pentapodBodyHPMultiplier = 10, _legHPMultiplier = 0.2f;
    float _pentapodMoveSpeed = 1, _stepSpeed = 0.6f; // units a second
    float _legAnchorRadius = 0.6f, _stepSearchRadius = 0.7f, _minBodyFootDistance = 0.5f; // units
    float _stepThresholdEnter = 0.1f, _stepThresholdExit = 0.2f;
    float _legStepCooldown = 0.3f;                         // seconds
    float _rotationSpeed = 40, _rotationSmoothTime = 0.5f; // degrees a second; seconds
    UnitType _summonUnitType = UnitType::Warrior;
    Ref<Object> _eyeball;

    bool _isPentapod = false, _humanDeathPlaying = false;
    float _untilGrinding = 0; // seconds
    std::vector<Ref<Unit_BossShaper_Leg>> _legs;
    int _destroyedFeetCount = 0;

    PentapodState _pentapodState = PentapodState::SpawningLegs;
    float _stateTimer = 0, _lookAroundSubTimer = 0; // seconds
    int _spawnedInBurst = 0;
    Vec2 _movementTarget;
    float _stuckTimer = 0, _prevDistToTarget = 0;
    float _gaitSlowing = 1, _gaitSlowingStart = 1, _gaitSlowingTimer = 0; // factor; seconds
    float _heading = -90, _targetHeading = -90, _rotationVelocity = 0;    // degrees from the right
};
