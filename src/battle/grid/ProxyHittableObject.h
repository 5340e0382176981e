// Takes the blows for something that is no hittable object itself, as a barricade, a crate or a
// machine. It stands below its owner and tells it how much is left.
#pragma once

#include "battle/grid/HittableObject.h"

#include <limits>

class IProxyHittableObjectOwner
{
public:
    virtual void OnHPChanged(float currentHP, float lastHP) = 0;
    virtual Vec2 GetBasePosition() const = 0;
    virtual float GetMaxHP() const = 0;
    virtual bool CanBeDamaged() const { return true; }    // tombs rest until the first wave
    virtual bool CountsAsHeadway() const { return true; } // see HittableObject

protected:
    virtual ~IProxyHittableObjectOwner() = default;
};

class ProxyHittableObject : public HittableObject
{
public:
    void Init(IProxyHittableObjectOwner& owner); // when the owner starts; it must not move later

    IProxyHittableObjectOwner* Owner() const { return _owner.Get(); }
    Vec2 LastSourcePosition() const { return _lastSourcePosition; } // where it was hit last

    Vec2 GetChasePoint(Vec2 from) const override;
    bool CountsAsHeadway() const override { return !_owner || _owner->CountsAsHeadway(); }

    bool IsDamageImmune = false;
    float Armor = 0;                                          // taken off every blow
    float MaxDamageLimit = std::numeric_limits<float>::max(); // no blow counts for more

    static void Describe(Fields& field);

protected:
    void TakeDamage(const DamageInfo& damage) override;
    void OnHPChanged(float currentHP, float lastHP) override;

private:
    Ref<IProxyHittableObjectOwner> _owner;
    std::vector<Vec2> _chasePointOffsets; // units around it, where attackers stand
    Vec2 _lastSourcePosition;
};
