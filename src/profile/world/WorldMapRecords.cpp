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
    card = std::make_shared<WorldMapTileItem>();
    Read(json, *card, reading);
}
void Write(const WorldMapCard& card, JsonWriter& json) { Write(*card, json); }

WorldMapCard Duplicate(const WorldMapTileItem& card)
{
    auto copy = std::make_shared<WorldMapTileItem>(card);
    copy->IsHardMode = false;
    return copy;
}

bool RemoveLastTileAt(std::vector<WorldMapTileInfo>& tiles, int row, int col)
{
    for (auto tile = tiles.end(); tile != tiles.begin();)
        if (--tile; tile->Row == row && tile->Col == col)
        {
            tiles.erase(tile);
            return true;
        }
    return false;
}

bool RemoveCard(std::vector<WorldMapCard>& cards, const WorldMapCard& card)
{
    return card && std::erase(cards, card) > 0;
}

void ShopItem::Describe(Fields& field)
{
    field("t", &ShopItem::ItemType);
    field("s", &ShopItem::RemainStocks);
}
