// A build that the player keeps, to change back to with one click.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/core/OrderedMap.h"

#include <optional>
#include <string>
#include <vector>

class Fields;

struct GamePresetData
{
    int SlotIndex = 0;
    std::string Name;
    std::vector<TrapType> TrapDeck; // Count: an empty place
    std::vector<ConsumableTrapType> ConsumableDeck;
    OrderedMap<TrapType, int> UpgradeLevel;
    OrderedMap<TrapType, std::vector<int>> TraitSelections; // one for each tier
    OrderedMap<TrapType, int> ActiveCharms;
    std::vector<int> ConsumableMasteryLevel; // for each place of the deck
    std::vector<std::string> EquippedSigils;
    UnitType HeroUnit = NoUnit; // none

    static std::optional<GamePresetData> CreateFromCurrentProfile(); // none: no slot is open
    static void Describe(Fields& field);
};
