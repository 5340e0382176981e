#include "data/world/WorldMapBuildingData.h"

#include "engine/core/Fields.h"

#include <algorithm>
#include <fmt/format.h>

void WorldMapBuildingData::AdditionalUnitData::Describe(Fields& field)
{
    field("unitType", &AdditionalUnitData::UnitType);
    field("count", &AdditionalUnitData::Count);
    field("maxCount", &AdditionalUnitData::MaxCount);
    field("targetTile", &AdditionalUnitData::TargetTile);
}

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
    return fmt::format("@Building_{}_Name", NameOf(BuildingType));
}
std::string WorldMapBuildingData::Description() const
{
    return fmt::format("@Building_{}_Desc", NameOf(BuildingType));
}
std::string WorldMapBuildingData::FlavorText() const
{
    return fmt::format("@Building_{}_FlavorText", NameOf(BuildingType));
}
std::string WorldMapBuildingData::DescriptionDetailed() const
{
    return fmt::format("@Building_{}_Desc_Detailed", NameOf(BuildingType));
}

bool WorldMapBuildingData::CheckAllowedTiles(WorldMapTileType tile) const
{
    return AllowedTiles.empty() || std::ranges::find(AllowedTiles, tile) != AllowedTiles.end();
}

int WorldMapBuildingData::GetAdjacentBonusTilesCount(
    std::span<const WorldMapTileType> ownAndNeighbours) const
{
    return static_cast<int>(std::ranges::count_if(ownAndNeighbours, [&](WorldMapTileType tile) {
        return std::ranges::find(AdjacentBonusTiles, tile) != AdjacentBonusTiles.end();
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

std::string WorldMapSpellData::Name() const
{
    switch (SpellType)
    {
    case WorldMapSpellType::Unlock:
        return fmt::format("@Spell_{}_{}_Name", NameOf(SpellType), StringValue);
    case WorldMapSpellType::Story:
        return fmt::format("@Spell_{}_{}_Name", NameOf(SpellType), IntValue);
    default:
        return fmt::format("@Spell_{}_Name", NameOf(SpellType));
    }
}
std::string WorldMapSpellData::Description() const
{
    return fmt::format("@Spell_{}_Desc", NameOf(SpellType));
}
std::string WorldMapSpellData::FlavorText() const
{
    return fmt::format("@Spell_{}_FlavorText", NameOf(SpellType));
}
