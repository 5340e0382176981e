// A consumable that acts at once. Its picture plays over the tile, but nothing lies there.
#pragma once

#include "battle/grid/TileBase.h"
#include "battle/traps/consumables/ConsumableTrap.h"

class InstantConsumable : public ConsumableTrap
{
public:
    bool UseOn(TileBase& tile, bool isPlayers) const override;

protected:
    virtual void Act(TileBase& tile) const = 0; // where it is usable
};
