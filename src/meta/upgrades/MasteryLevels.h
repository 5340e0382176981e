// The levels at the moment when somebody began to shop, so that he can think better of it.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/core/OrderedMap.h"

#include <string>
#include <vector>

class MasteryLevels
{
public:
    struct Change
    {
        TrapType Type = TrapType::Count; // or a hero's skill
        std::string Skill = {};
        int From = 0, To = 0;

        std::string Name() const;
    };

    void SaveLevels();
    void RestoreLevels() const; // a run's levels stay as they are
    std::vector<Change> Changes() const;

private:
    OrderedMap<TrapType, int> _levels;
    OrderedMap<std::string, int> _heroSkills;
};
