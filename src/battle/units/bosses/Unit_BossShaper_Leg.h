// A finger of the hand: a foot that stays where it stands until its next step, and two bones from
// there to the body. It can break, and whatever hits it hits the hand as well.
#pragma once

#include "battle/grid/HittableObject.h"

class SegmentVisualHandler;
class Unit_BossShaper;

class Unit_BossShaper_Leg : public HittableObject
{
public:
    static void Describe(Fields& field);
    void Init(Unit_BossShaper* parent, float hp, Vec2 anchorOffset);

    bool TryStartStep(Vec2 target, float speed); // units a second
    bool IsStepping() const { return _isStepping; }
    bool IsAnchored = true;      // the foot rests on the ground
    float SinceLastStep() const; // seconds
    void PlaceFoot(Vec2 place) { SetPosition(place); }
    void UpdateIK(Vec2 body);

    Vec2 AnchorOffset() const { return _anchorOffset; } // from a body that looks to the right
    void SetAnchorOffset(Vec2 offset) { _anchorOffset = offset; }

    const HittableObject& Whole() const override;
    void ShowPool(float hp, float maxHP); // the hand's, which blows lower
    bool IsDestroyed() const { return _isDestroyed; }
    void ShowDeathEffect() const;

    bool IsDead() const override;
    bool IsTargettable() const override;

protected:
    void Update() override;
    void TakeDamage(const DamageInfo& damage) override;

private:
    void Land();
    void Stamp();
    void Break();

    Ref<Object> _foot, _upper, _lower, _knee;
    Ref<SegmentVisualHandler> _visualHandler;
    float _upperLength = 0.3f, _lowerLength = 0.4f; // units

    Ref<Unit_BossShaper> _parent;
    float _hp = 1; // its own, which only say when it breaks
    bool _isDestroyed = false;
    Vec2 _anchorOffset;

    bool _isStepping = false;
    Vec2 _from, _to, _lift;
    float _stepTime = 0, _stepDuration = 0; // seconds
    float _fromTurn = 0, _toTurn = 0;       // degrees
    double _lastStepTime = -999;            // game time
};
