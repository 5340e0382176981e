// How anything that can be owned is shown and told, wherever it stands.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"
#include "engine/sprites/SerializedSprite.h"

#include <string>

struct RuneItem;

struct ItemFace
{
    SerializedSprite Picture;
    std::string_view Rarity = "common"; // of its rim
    std::string Name, Text;             // in the player's language
    std::string For = {};               // the trap that it changes; empty: no single one
    std::string Flavor = {};            // what is said of it
    bool IsFlying = false;              // somebody whom no spikes reach
    bool IsOwned = false;               // a prize that he has already

    std::string Words() const; // for whom, the text, and what is said of it

    explicit operator bool() const { return !Name.empty(); } // none: the catalog doesn't know it

    static ItemFace Of(TrapType type);
    static ItemFace Of(ConsumableTrapType type);
    static ItemFace OfCharm(TrapType trap, int index);
    static ItemFace OfSigil(std::string_view key, bool tellsCost = false); // in sockets
    static ItemFace OfRelic(std::string_view key);
    static ItemFace OfRune(DifficultyType type, int level);
    static ItemFace Of(const RuneItem& item); // whatever it wraps

    static SerializedSprite HeadOf(UnitType type);
    static std::string_view RimOf(RuneRarityType rarity);
};
