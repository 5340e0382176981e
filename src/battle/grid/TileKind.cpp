/*
 * Reads the table of tile kinds once, on the first question, and answers with the closed, flat
 * defaults for a type that has no entry.
 */
#include "battle/grid/TileKind.h"

#include "data/Tables.h"

const TileKind& TileKind::Of(TileType type)
{
    static const auto kinds = Tables::Read<OrderedMap<TileType, TileKind>>("TileKinds");
    static const TileKind none;
    const TileKind* kind = kinds.Find(type);
    return kind ? *kind : none;
}

void TileKind::Describe(Fields& field)
{
    field("isPassable", &TileKind::IsPassable);
    field("isHole", &TileKind::IsHole);
    field("baseHeight", &TileKind::BaseHeight);
    field("maxHP", &TileKind::MaxHP);
}
