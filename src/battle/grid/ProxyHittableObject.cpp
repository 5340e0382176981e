/*
 * Takes blows in place of its owner, cuts them down by limit and armour, and passes each change of
 * hit points on.
 */
#include "battle/grid/ProxyHittableObject.h"

#include "engine/scene/Template.h"

COMPONENT(ProxyHittableObject, HittableObject, IsDamageImmune, Armor, MaxDamageLimit,
          _chasePointOffsets);

void ProxyHittableObject::Init(IProxyHittableObjectOwner& owner)
{
    _owner = &owner;
    SetPosition(owner.GetBasePosition());
    InitHP(owner.GetMaxHP());

    // What is long lies across when it is turned by a quarter.
    constexpr float RightAngle = 0.1f; // the cosine, at most
    // The offsets are swapped in place, so a second Init on a turned object would swap them back.
    if (std::abs(Vec2{1, 0}.Turned(GetTransform().Rotation()).X) < RightAngle)
        for (Vec2& offset : _chasePointOffsets)
            std::swap(offset.X, offset.Y);
}

void ProxyHittableObject::OnHPChanged(float currentHP, float lastHP)
{
    if (_owner)
        _owner->OnHPChanged(currentHP, lastHP);
}

void ProxyHittableObject::TakeDamage(const DamageInfo& damage)
{
    if (IsDamageImmune || (_owner && !_owner->CanBeDamaged()))
        return;
    // Stored before the blow, so that the owner can already ask for it in OnHPChanged.
    _lastSourcePosition = damage.HitPosition;
    DamageInfo taken = damage;
    // The limit comes before the armour: 50 damage with limit 20 and armour 5 takes 15.
    taken.Damage = std::max(std::min(damage.Damage, MaxDamageLimit) - std::max(Armor, 0.f), 0.f);
    HittableObject::TakeDamage(taken);
}

Vec2 ProxyHittableObject::GetChasePoint(Vec2 from) const
{
    return NearestAround(_chasePointOffsets, from);
}
