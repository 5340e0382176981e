/*
 * Describes buildings and spell cards of the world map to the field reader, builds the text keys
 * for them, and answers which land suits a building. The keys come from BuildingType or SpellType,
 * which neither Describe lists, so these must be set apart from the described fields before a text
 * is asked for.
 */
#include "data/world/WorldMapBuildingData.h"

#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/core/Format.h"

#include <algorithm>

void WorldMapBuildingData::AdditionalUnitData::Describe(Fields& field)
{
    field("unitType", &AdditionalUnitData::UnitType);
    field("count", &AdditionalUnitData::Count);
    field("maxCount", &AdditionalUnitData::MaxCount);
    field("targetTile", &AdditionalUnitData::TargetTile);
}

// Each entry of additionalUnits is a record of its own, with the names given in
// AdditionalUnitData::Describe.
void WorldMapBuildingData::Describe(Fields& field)
{
    field("textures", &WorldMapBuildingData::Textures);
    field("thumbnail", &WorldMapBuildingData::Thumbnail);
    field("additionalUnits", &WorldMapBuildingData::AdditionalUnits);
    field("values", &WorldMapBuildingData::Values);
    field("randomRewardWeight", &WorldMapBuildingData::RandomRewardWeight);
    field("minRewardDifficulty", &WorldMapBuildingData::MinRewardDifficulty);
    field("allowedTiles", &WorldMapBuildingData::AllowedTiles);
    field("adjacentBonusTiles", &WorldMapBuildingData::AdjacentBonusTiles);
    field("adjacentBonusValues", &WorldMapBuildingData::AdjacentBonusValues);
}

std::string WorldMapBuildingData::Name() const
{
    return Format("@Building_{0}_Name", BuildingType);
}
std::string WorldMapBuildingData::Description() const
{
    return Format("@Building_{0}_Desc", BuildingType);
}
std::string WorldMapBuildingData::FlavorText() const
{
    return Format("@Building_{0}_FlavorText", BuildingType);
}
std::string WorldMapBuildingData::DescriptionDetailed() const
{
    return Format("@Building_{0}_Desc_Detailed", BuildingType);
}

// An empty list means no restriction, not that all land is forbidden.
bool WorldMapBuildingData::CheckAllowedTiles(WorldMapTileType tile) const
{
    return AllowedTiles.empty() || Contains(AllowedTiles, tile);
}

// The caller must put the building's own land into the span. Repeats count each time: with Forest
// as bonus land, Forest, River, Forest gives 2. Kinds are compared as they are, so Meadow does not
// pass for Plains.
int WorldMapBuildingData::GetAdjacentBonusTilesCount(
    std::span<const WorldMapTileType> ownAndNeighbours) const
{
    return static_cast<int>(std::ranges::count_if(ownAndNeighbours, [&](WorldMapTileType tile) {
        return Contains(AdjacentBonusTiles, tile);
    }));
}

void WorldMapSpellData::Describe(Fields& field)
{
    field("textures", &WorldMapSpellData::Textures);
    field("thumbnail", &WorldMapSpellData::Thumbnail);
    field("targetType", &WorldMapSpellData::TargetType);
    field("intValue", &WorldMapSpellData::IntValue);
    field("stringValue", &WorldMapSpellData::StringValue);
}

// Unlock and Story cards share one type among many cards, so a second part tells them apart: a
// Story with IntValue 3 ends in "_3_Name". Description and FlavorText make no such difference.
std::string WorldMapSpellData::Name() const
{
    switch (SpellType)
    {
    case WorldMapSpellType::Unlock:
        return Format("@Spell_{0}_{1}_Name", SpellType, StringValue);
    case WorldMapSpellType::Story:
        return Format("@Spell_{0}_{1}_Name", SpellType, IntValue);
    default:
        return Format("@Spell_{0}_Name", SpellType);
    }
}
std::string WorldMapSpellData::Description() const { return Format("@Spell_{0}_Desc", SpellType); }
std::string WorldMapSpellData::FlavorText() const
{
    return Format("@Spell_{0}_FlavorText", SpellType);
}
