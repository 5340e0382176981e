// Draws a record: the heavier, the likelier.
#pragma once

#include "engine/math/Random.h"

// The first owns the bottom of the range. Where nothing weighs anything, all are alike; none of
// none.
template <class T>
const T* PickByWeight(const std::vector<const T*>& records, float T::*weight, Random& random)
{
    float total = 0;
    for (const T* record : records)
        total += record->*weight;
    if (total <= 0)
        return random.Item(records);
    float left = static_cast<float>(total * random.NextDouble());
    for (const T* record : records)
        if ((left -= record->*weight) <= 0)
            return record;
    return records.back();
}
