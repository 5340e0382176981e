// A part of the worm's body, which follows the one before it. What hits it hits the worm.
#pragma once

#include "battle/grid/HittableObject.h"

class SegmentVisualHandler;
class Unit_BossCentipede;

class Unit_BossCentipede_Segment : public HittableObject
{
public:
    static void Describe(Fields& field);
    void Init(Unit_BossCentipede* head, VisualObject* targetToFollow, int index);

    // How far it has come depends on how fast the head can go.
    void Follow(float spacing, float speedRatio);
    void BunchUp(); // on the one that it follows
    void ShowHP(float hp, float maxHP);
    void Blink();
    void Burst(); // one after the other

    const HittableObject& Whole() const override;
    bool IsDead() const override;
    bool IsTargettable() const override;

protected:
    void TakeDamage(const DamageInfo& damage) override;

private:
    void March(float way);
    Routine Coroutine_Burst();

    Ref<Unit_BossCentipede> _head;
    Ref<VisualObject> _targetToFollow;
    Ref<SegmentVisualHandler> _visualHandler;
    Ref<Object> _leftBoot, _rightBoot;
    int _index = 0;
    Vec2 _place;        // where it stays while the head, below which it stands, goes on
    float _marched = 0; // units
    float _untilDust = 0, _untilGrinding = 0;
};
