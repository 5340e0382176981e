// What the player may do with a trap that stands: sell it, let it learn, send its creatures
// elsewhere. Its ring and the quick upgrade ask here.
#pragma once

#include "battle/control/GameManager.h"

#include <string>
#include <vector>

struct TrapChoice
{
    MEMBER_ENUM(Kind, Sell, Tier, Trait, RallyPoint);
    Kind What = Kind::Sell;
    int Tier = 0, Index = 0; // of the trait
};

namespace TrapChoices
{
std::vector<TrapChoice> For(const Trap& trap); // in the order of the ring
std::string IconOf(const Trap& trap, const TrapChoice& choice);
int PriceOf(const Trap& trap, const TrapChoice& choice); // for a sale: what one gets

bool IsUltimateLeft(TrapType type); // only some of a kind learn their last trait

// Its mastery, what it has learnt before and what others have learnt allow it; gold is another
// question.
bool IsAllowed(const Trap& trap, const TrapChoice& choice);
GameManager::WhyNot WhyNot(const Trap& trap, const TrapChoice& choice);
bool Take(Trap& trap, const TrapChoice& choice);
} // namespace TrapChoices
