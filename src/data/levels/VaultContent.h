// What breaking a vault unlocks, taken from the name that the level gives it:
//     "Bomb"                                     a consumable
//     a sigil's name
//     "Stage_RuinedPassages"                     a hidden stage
//     "Spike_1", "Charm_Spike_1"                 a charm of a trap
#pragma once

#include "data/types/TrapTypes.h"

#include <string>

struct DecorationData;

struct VaultContent
{
    enum class Kind { Nothing, Consumable, Sigil, Stage, Charm };

    explicit VaultContent(const DecorationData& vault);

    Kind What = Kind::Nothing;
    ConsumableTrapType Consumable = ConsumableTrapType::Count;
    std::string Name; // of the sigil or the stage
    TrapType Trap = TrapType::Count;
    int CharmIndex = 0;
};
