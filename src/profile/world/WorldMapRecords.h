// What lies on the board of a world map, in the player's hand, and in the shop beside it. Campaign
// and runs keep the same records.
#pragma once

#include "data/world/WorldMapTileItem.h"
#include "engine/math/Vector.h"

#include <memory>
#include <string>
#include <vector>

class Fields;
class Json;
class JsonWriter;
class Reading;

struct WorldMapTileInfo
{
    WorldMapTileType TileType = WorldMapTileType::Empty;
    int Row = 0, Col = 0;
    int VisualIndex = 0; // among the textures of its land
    WorldMapBuildingType Building = WorldMapBuildingType::Empty;

    Cell GridPos() const { return {Col, Row}; }
    // What only a newer game knows is kept for it, and not seen here; its place stays taken.
    bool IsLand() const { return IsKnownKind(TileType); }
    bool HasBuilding() const { return IsKnownKind(Building); }
    bool IsFree() const { return IsNoKind(Building); }

    static void Describe(Fields& field);
};

// A card is one thing, however equal another may be: whoever shows it holds the same one.
using WorldMapCard = std::shared_ptr<WorldMapTileItem>;
void Read(const Json& json, WorldMapCard& card, Reading& reading);
void Write(const WorldMapCard& card, JsonWriter& json);

struct ShopItem
{
    std::string ItemType;
    int RemainStocks = 0;

    static void Describe(Fields& field);
};
