// What a card of the world map shows, whatever it holds.
#pragma once

#include "data/types/TrapTypes.h"
#include "data/world/WorldMapTileItem.h"
#include "engine/sprites/SerializedSprite.h"

struct WorldMapBuildingData;

struct CardFace
{
    SerializedSprite Picture;
    std::string_view Rarity = "common"; // of its rim
    std::string Kind, Title, Text;      // in the player's language
    std::string Flavor = {};            // what else is said of it, where there is room
    // The same in short, for a card in the hand; without a sign the text stands there, too.
    SerializedSprite Sign = {};
    std::string Does = {};
    TrapType Machine = TrapType::Count; // is shown at work, in place of the picture
    // Beside the picture of what is offered: where a trap is built, or which one a relic is for,
    // and what it costs or pays.
    SerializedSprite Ground = {};
    std::string Price = {};

    static CardFace Of(const WorldMapTileItem& card);
    static std::string TellPlaces(const WorldMapBuildingData& building); // empty: anywhere

    // Cards of one key lie on one stack: playing any of them comes to the same.
    static std::string StackKey(const WorldMapTileItem& card);
};
