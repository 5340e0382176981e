// What a gift of the day brings, and the card that holds it until it is played.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/world/WorldMapTileItem.h"

#include <optional>

struct BonusCard
{
    enum class Kind { Gold = 0, Reload = 1, FreeTrap = 2, ShopGold = 4 }; // numbers of saved cards

    Kind Brings = Kind::Gold;
    int Amount = 0;                  // of a trap, always one
    TrapType Trap = TrapType::Count; // the free one

    static std::optional<BonusCard> Of(const WorldMapTileItem& card); // none: it brings nothing
    WorldMapTileItem Card() const;
};
