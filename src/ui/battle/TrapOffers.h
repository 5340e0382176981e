// What the player may build on a tile, which ways it may look there, and what it costs him now. The
// ring, the belt and the preview ask here.
#pragma once

#include "data/Directions.h"
#include "data/TrapTypes.h"

#include <vector>

class TileBase;
struct TrapData;

namespace TrapOffers
{
// Of the deck and what is free, in that order.
std::vector<TrapType> On(const TileBase& tile, std::vector<TrapType> deck);
bool Fits(const TrapData& trap, const TileBase& tile);
bool IsUnlocked(TrapType type); // or lent by this stage, or given away

// Which ways it may be turned there, or which way round it may go; none: it has no such choice.
std::vector<Facing> Turns(const TrapData& trap, const TileBase& tile);

int PriceOf(TrapType type); // 0 as long as the battle gives some away
bool IsAffordable(TrapType type);
bool IsLimitReached(TrapType type); // no more of them may stand
} // namespace TrapOffers
