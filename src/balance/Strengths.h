// What machines are worth to the bot. Their damage as authored says little: one fires twelve shells
// at a time, one sends demons, and some only help others.
#pragma once

#include "data/types/TrapTypes.h"

namespace Strengths
{
// For 100 gold, on a stage of this difficulty, of one that hurts by itself.
float Of(TrapType type, float difficulty);

// For 100 gold, of one that helps three kinds beside it. 0: it is no helper.
float OfHelp(TrapType type);
constexpr int MostHelpers = 3; // of each kind
} // namespace Strengths
