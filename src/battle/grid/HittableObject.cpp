/*
 * Keeps the hit points of whatever can be hurt: Damage lets TakeDamage work out the loss, SetHP
 * stores it and tells OnHPChanged, and subclasses override the steps that differ.
 */
#include "battle/grid/HittableObject.h"

#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "data/options/OptionManager.h"
#include "engine/core/Fields.h"
#include "engine/core/Format.h"

#include <algorithm>

void HittableObject::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("side", &HittableObject::_side);
    field("maxHP", &HittableObject::_maxHP);
    field("hp", &HittableObject::_hp);
    field("blockAllyProjectile", &HittableObject::BlockAllyProjectile);
    field("isLife", &HittableObject::IsLife);
    field("isLowPriorityTarget", &HittableObject::IsLowPriorityTarget);
    field("isTargettingImmune", &HittableObject::IsTargettingImmune);
    field("ignoreTrapSightCheck", &HittableObject::IgnoreTrapSightCheck);
    field("emitDamageText", &HittableObject::_emitDamageText);
    field("emitDamageTextForDOT", &HittableObject::_emitDamageTextForDOT);
    field("damageTextColor", &HittableObject::_damageTextColor);
}

// Headway is noted only at a new low, so healing and hurting by turns doesn't count as progress. A
// fall from 100 to 60 counts; after healing to 90, a fall to 70 doesn't, but one to 50 does.
// OnHPChanged comes last and finds the new value in place.
void HittableObject::SetHP(float value)
{
    const float last = _hp;
    _hp = std::min(value, _maxHP);
    if (_hp < std::min(last, _leastHP) && CountsAsHeadway())
    {
        _leastHP = _hp;
        Battle::NoteActivity(Battle::Activity::Headway);
    }
    if (_hp != last)
        OnHPChanged(_hp, last);
}

bool HittableObject::Damage(const DamageInfo& damage)
{
    // Keeps a kill from being reported twice.
    if (IsDead())
        return false;
    const Battle::Blow blow;
    TakeDamage(damage);
    return IsDead();
}

void HittableObject::TakeDamage(const DamageInfo& damage)
{
    // The text shows the whole blow, not just what was left to take: 30 damage on 10 hit points
    // leaves -20 and shows 30.
    SetHP(_hp - damage.Damage);
    if (damage.Damage > 0 && _emitDamageText &&
        (damage.Kind == DamageType::Once || _emitDamageTextForDOT) && OptionManager::ShowDamage())
        EmitDamageText(damage.Damage, damage.HitPosition);
}

std::string HittableObject::HPText() const
{
    // Fractions are cut off, so 0.6 left reads as 0.
    return Format("{0} / {1}", static_cast<int>(HPLeft()), static_cast<int>(_maxHP));
}

Vec2 HittableObject::NearestAround(const std::vector<Vec2>& offsets, Vec2 from) const
{
    const auto distance = [&](Vec2 offset) { return (Position() + offset - from).SquaredLength(); };
    const auto nearest =
        std::min_element(offsets.begin(), offsets.end(),
                         [&](Vec2 one, Vec2 other) { return distance(one) < distance(other); });
    return nearest == offsets.end() ? Position() : Position() + *nearest;
}

void HittableObject::EmitDamageText(float amount, Vec2 hitPosition)
{
    // Anything within 0.01 units of the origin counts as unknown.
    const bool isKnown = hitPosition.SquaredLength() > 0.0001f;
    EffectManager::SpawnDamageText(amount, isKnown ? hitPosition : Position(), _damageTextColor);
}
