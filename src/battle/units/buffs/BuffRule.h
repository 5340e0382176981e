// How one kind of buff differs from the others. A kind stands in Buff_Name.cpp and names itself:
//
//     BUFF_RULE(Frost); // behind the class Buff_Frost
#pragma once

#include "battle/grid/HittableObject.h"
#include "battle/units/UnitBuffs.h"

#include <optional>

class BuffRule
{
public:
    virtual ~BuffRule() = default;

    virtual float ChangeDuration(const Unit& /*owner*/, float seconds) const { return seconds; }
    virtual bool AlwaysStacks() const { return false; }
    // Whether one of the same tier makes room for a new one.
    virtual bool Yields(const Unit& /*owner*/, const UnitBuffs::Buff& /*known*/,
                        const EffectSourceContext& /*source*/) const
    {
        return true;
    }
    virtual AttackType TickAttack() const { return AttackType::Magic; }
    virtual void OnStep(Unit& /*owner*/, const UnitBuffs::Buff&, float /*seconds*/) const {}
    // Of a blow that the owner takes, when all else has been reckoned.
    virtual float ChangeDamage(const Unit& /*owner*/, const DamageInfo&, float damage) const
    {
        return damage;
    }
    // Of hit points, whole, however many they are.
    virtual bool AbsorbsLoss(Unit& /*owner*/, UnitBuffs::Buff&) const { return false; }
    // Where it draws the creature; none: it goes its way.
    virtual std::optional<Vec2> Attraction(Unit& /*owner*/, const UnitBuffs::Buff&) const
    {
        return {};
    }
    virtual void OnDead(Unit& /*owner*/, const UnitBuffs::Buff&) const {}

    // Whether a step holds one of the beats that come so often; each creature has its own.
    static bool IsBeat(const Unit& owner, float interval, float seconds);

    static const BuffRule& Of(BuffType type); // a plain one for who has none of his own
    static bool Register(BuffType type, const BuffRule& rule);
};

#define BUFF_RULE(Name)                                                                            \
    static const Buff_##Name Name##Rule;                                                           \
    [[maybe_unused]] static const bool Is##Name##Known =                                           \
        BuffRule::Register(BuffType::Name, Name##Rule)
