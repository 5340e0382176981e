/*
 * Pairs a card's members with short field names; IsHardMode has no entry, so reading fields leaves
 * it at whatever it was before.
 */
#include "data/world/WorldMapTileItem.h"

#include "engine/core/Fields.h"

void WorldMapTileItem::Describe(Fields& field)
{
    field("t", &WorldMapTileItem::TileType);
    field("b", &WorldMapTileItem::BuildingType);
    field("s", &WorldMapTileItem::StageUniqueID);
    field("c", &WorldMapTileItem::CardArtIndex);
    field("p", &WorldMapTileItem::SpellType);
    field("i", &WorldMapTileItem::IntValue);
    field("sv", &WorldMapTileItem::StringValue);
    field("exp", &WorldMapTileItem::ExpiresOnLoginDay);
}
