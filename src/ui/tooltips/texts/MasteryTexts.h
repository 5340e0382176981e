// What a level of mastery does for a trap, number by number.
#pragma once

#include "data/types/TrapTypes.h"

#include <string>
#include <vector>

struct MasteryNumber
{
    std::string Label, Now, Next; // nothing is next at the last level
};

namespace MasteryTexts
{
std::vector<MasteryNumber> Of(TrapType type, int level); // with all levels that come on top

// How hard and how often it strikes; none of what only tells how much better it has become.
std::string InOneLine(TrapType type, int level);
} // namespace MasteryTexts
