// Everything on the battlefield that can be hurt.
#pragma once

#include "battle/control/hits/EffectSourceContext.h"
#include "battle/grid/VisualObject.h"
#include "data/types/UnitTypes.h"
#include "engine/math/Color.h"

#include <algorithm>
#include <limits>

class Tile;

struct DamageInfo
{
    float Damage = 0;
    Vec2 HitPosition = {}; // (0, 0): unknown
    AttackType Type = AttackType::Physical;
    DamageType Kind = DamageType::Once;
    int DamageSourceIndex = -1;
    EffectSourceContext SourceContext = {};
};

class HittableObject : public VisualObject
{
public:
    static void Describe(Fields& field);

    SideType Side() const { return _side; }
    void SetSide(SideType side) { _side = side; }
    float MaxHP() const { return _maxHP; }
    float HP() const { return _hp; }
    float HPLeft() const { return std::max(_hp, 0.0f); } // a last blow may take more than there was
    void SetHP(float value);                             // no more than MaxHP, but perhaps below 0
    void SetMaxHP(float value) { _maxHP = value; }       // the present hit points stay
    void RestoreHP(float value) { _hp = std::min(value, _maxHP); } // nobody is told
    virtual bool IsDead() const { return _hp <= 0; }

    bool Damage(const DamageInfo& damage); // answers whether this very blow killed
    virtual Vec2 GetChasePoint(Vec2 /*from*/) const { return Position(); } // to attack it from
    virtual bool IsTargettable() const { return !IsDead() && !IsTargettingImmune; }
    bool IsTrapTarget() const { return _side == SideType::Enemy && IsTargettable(); }
    virtual bool IsUnit() const { return false; } // that walks or flies by itself
    // Whether a battle gets on when it is hurt. What is called or raised anew for ever holds it up.
    virtual bool CountsAsHeadway() const { return true; }
    // Whose hit points a blow on it takes: a part of somebody shares them with all others.
    virtual const HittableObject& Whole() const { return *this; }

    // It was flung against, or stands at, the face of a spiked wall, in every step.
    virtual void OnSpikesTouched(Tile& /*wall*/) {}

    bool BlockAllyProjectile = false; // shots of its own side don't pass it
    bool IsLife = true;               // a living creature
    bool IsLowPriorityTarget = false;
    bool IsTargettingImmune = false; // nobody aims at it
    bool IgnoreTrapSightCheck = false;

protected:
    // What a blow does to it. Whoever overrides this hands on what is left of it.
    virtual void TakeDamage(const DamageInfo& damage);
    void InitHP(float hp) { _maxHP = _hp = hp; } // nobody is told
    std::string HPText() const;                  // "75 / 150"

    // The place around it that is nearest to the point; its own without any.
    Vec2 NearestAround(const std::vector<Vec2>& offsets, Vec2 from) const;
    virtual void OnHPChanged(float /*currentHP*/, float /*lastHP*/) {}
    virtual void EmitDamageText(float amount, Vec2 hitPosition);

private:
    SideType _side = SideType::Enemy;
    float _maxHP = 10, _hp = 10;
    float _leastHP = std::numeric_limits<float>::max(); // that it ever had
    bool _emitDamageText = true, _emitDamageTextForDOT = false;
    Color _damageTextColor;
};
