// What is said of a trap that can be built, of one that stands, and of what it may learn.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/tooltips/texts/TooltipText.h"

class Trap;
struct TrapData;
struct TrapTraitData;

namespace TrapTooltip
{
TooltipText Of(TrapType type); // on the belt and in lists, with the price that is paid now
TooltipText Of(ConsumableTrapType type);
std::string OfPlace(const TrapData& trap); // where it is built, and whom it misses
bool MissesFliers(const TrapData& trap);
int PriceOf(TrapType type);             // in the battle at hand, or to begin one with
std::string OfChoice(TrapType type);    // the same, and the price: one may have it
std::string OfAscension(TrapType type); // what it has learnt by one; empty: nothing

// Choices of a trap that stands, with what is missing for them.
TooltipText OfTrait(const Trap& trap, int tier, int index);
TooltipText OfTier(const Trap& trap, int tier);
TooltipText OfSale(const Trap& trap);
TooltipText OfEmpowerment(const Trap& trap);
TooltipText OfRallyPoint();

TooltipText OfTrait(const TrapTraitData& trait); // where it is chosen for battles to come
} // namespace TrapTooltip
