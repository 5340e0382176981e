// The levels at the moment when somebody began to shop, so that he can think better of it.
#pragma once

#include "data/TrapTypes.h"
#include "engine/core/OrderedMap.h"

#include <vector>

class MasteryLevels
{
public:
    struct Change
    {
        TrapType Type = TrapType::Count;
        int From = 0, To = 0;
    };

    void SaveLevels();
    void RestoreLevels() const; // a run's levels stay as they are
    std::vector<Change> Changes() const;

private:
    OrderedMap<TrapType, int> _levels;
};
