// The blood of many who died at once. More of it becomes a creature, on the way that most of them
// took.
#pragma once

#include "engine/core/OrderedMap.h"

class IBloodOrb
{
public:
    virtual void Gather(const OrderedMap<int, int>& deathsByRoute, float seconds) = 0;

protected:
    virtual ~IBloodOrb() = default;
};
