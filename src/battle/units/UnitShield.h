// A part of a creature that takes blows and minds none.
#pragma once

#include "battle/grid/HittableObject.h"

class UnitShield : public HittableObject
{
public:
    bool IsTargettable() const override { return false; }

protected:
    void TakeDamage(const DamageInfo&) override {}
};
