// What the player may build on a tile, and which ways it may look there. The ring, the belt and the
// preview ask here.
#pragma once

#include "data/types/Directions.h"
#include "data/types/TrapTypes.h"

#include <string_view>
#include <vector>

class TileBase;
struct TrapData;

namespace TrapOffers
{
// Of the deck and what is free, in that order.
std::vector<TrapType> On(const TileBase& tile, std::vector<TrapType> deck);
bool Fits(const TrapData& trap, const TileBase& tile);
bool LooksLikeWall(const TileBase& tile);                              // and is none
std::string_view WhyNotOn(const TrapData& trap, const TileBase& tile); // for one that doesn't fit
bool IsUnlocked(TrapType type); // or lent by this stage, or given away

// Which ways it may be turned there, or which way round it may go; none: it has no such choice.
std::vector<Facing> Turns(const TrapData& trap, const TileBase& tile);
} // namespace TrapOffers
