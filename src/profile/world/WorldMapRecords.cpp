/*
 * Names the short keys under which map tiles and shop items are stored, and reads and writes cards
 * through their shared pointers.
 */
#include "profile/world/WorldMapRecords.h"

#include "engine/core/Fields.h"

void WorldMapTileInfo::Describe(Fields& field)
{
    field("t", &WorldMapTileInfo::TileType);
    field("r", &WorldMapTileInfo::Row);
    field("c", &WorldMapTileInfo::Col);
    field("vi", &WorldMapTileInfo::VisualIndex);
    field("b", &WorldMapTileInfo::Building);
}

void Read(const Json& json, WorldMapCard& card, Reading& reading)
{
    // Each card read gets an object of its own, so equal cards stay distinct.
    card = std::make_shared<WorldMapTileItem>();
    Read(json, *card, reading);
}
void Write(const WorldMapCard& card, JsonWriter& json) { Write(*card, json); }

void ShopItem::Describe(Fields& field)
{
    field("t", &ShopItem::ItemType);
    field("s", &ShopItem::RemainStocks);
}
