// A beam that its machine holds on somebody. It ends at the first enemy, wall or thing on its way,
// and hurts in short ticks. The higher its level, the more.
#pragma once

#include "battle/grid/VisualObject.h"

class Animator;
class HittableObject;
class TiledSprite;
class Trap;
class Unit;

class Beam_Continuous : public VisualObject
{
public:
    static constexpr float TickTime = 0.2f; // seconds

    static void Describe(Fields& field);
    void Init(Trap& trap, Vec2 direction);

    Vec2 Direction() const { return _direction; }
    int Level() const { return _level; } // from 0
    void SetLevel(int level);
    static float LevelFactor(int level); // of its damage

    // Whom it is held on, as he was before the tick, which may have killed him.
    struct Held
    {
        Ref<Unit> Who;
        Vec2 Place, Velocity;
        bool IsHurt = false, IsKilled = false;
    };
    Held Aim(Vec2 from, Vec2 direction, float damage); // in every step; the damage is for a second
    void SwitchOff();                                  // it fades and ends

private:
    Held Hold(Unit& unit, float damage);
    bool Tick(HittableObject& target, float damage); // whether it killed
    void Show(float length);
    void Smoke(float seconds);
    Routine Coroutine_ChangeWidth(float width, float duration, bool isLast);

    Ref<TiledSprite> _core, _coil; // the second one comes with the highest level
    Ref<Animator> _hit;
    float _longest = 9.6f; // units

    Ref<Trap> _trap;
    Vec2 _direction = {1, 0};
    int _level = 0;
    Ref<Unit> _lastHeld;
    float _gatheredTime = 0, _untilSmoke = 0; // seconds
    float _length = 0, _width = 0;
    bool _isOff = false;
};
