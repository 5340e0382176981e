/*
 * Describes kinds of land and their effects to the field reader, and answers questions about them:
 * which group a land belongs to, whether it does anything, and which text explains a value. Name
 * and Description go by the land's own type, while GroupName first passes through
 * GetTileGroupType, so that special land shares the name of its base land. The table of value
 * texts serves GetValueDescString alone.
 */
#include "data/world/WorldMapTileData.h"

#include "data/GameConstants.h"
#include "engine/core/Fields.h"
#include "engine/core/Format.h"

#include <algorithm>

namespace
{
// Which text tells of a value: the first beginning that fits.
constexpr std::pair<std::string_view, std::string_view> ValueTexts[] = {
    {"HPMultiplier", "ReducedHealth"},
    {"InstallCostMultiplier", "CheaperTraps"},
    {"Bounty", "HigherBounty"},
    {"EXPMultiplier", "HigherXP"},
    {"Armor", "ReducedArmor"},
    {"DamageMultiplier", "StrongTraps"},
    {"MoveSpeedMultiplier", "ReducedMoveSpeed"},
    {"MireStrengthMultiplier", "MireDuration"},
    {"MireDuration", "MireDuration"},
    {"PoisonDamageMultiplier", "PoisonDamage"},
    {"TrapDebuffDurationMultiplier", "TrapDebuffDuration"},
    {"MassMultiplier", "ReducedWeight"},
    {"PlayerHealthRegen", "PlayerHpRegen"},
    {"PlayerHPMultiplier", "PlayerHealth"},
    {"TrapForceMultiplier", "TrapForce"},
};
} // namespace

void AdditionalUnitData::Describe(Fields& field)
{
    field("unitType", &AdditionalUnitData::UnitType);
    field("count", &AdditionalUnitData::Count);
}

// These names include those of AdditionalUnitData, but the two structs are unrelated types, so a
// change to one list does not reach the other.
void GlobalAdditionalUnitData::Describe(Fields& field)
{
    field("unitType", &GlobalAdditionalUnitData::UnitType);
    field("count", &GlobalAdditionalUnitData::Count);
    field("tilesPerStep", &GlobalAdditionalUnitData::TilesPerStep);
    field("maxCount", &GlobalAdditionalUnitData::MaxCount);
    field("waveFrequency", &GlobalAdditionalUnitData::WaveFrequency);
}

void TerrainInteractionData::Describe(Fields& field)
{
    field("baseTile", &TerrainInteractionData::BaseTile);
    field("neighborTiles", &TerrainInteractionData::NeighborTiles);
    field("neighborCount", &TerrainInteractionData::NeighborCount);
    field("isolated", &TerrainInteractionData::Isolated);
    field("values", &TerrainInteractionData::Values);
    field("valueCapBonus", &TerrainInteractionData::ValueCapBonus);
    field("unitCapBonus", &TerrainInteractionData::UnitCapBonus);
}

// TileType is not among the fields; until it is set from elsewhere it stays Count, and the text
// keys are built from that.
void WorldMapTileData::Describe(Fields& field)
{
    field("cardRewardTable", &WorldMapTileData::CardRewardTable);
    field("randomRewardWeight", &WorldMapTileData::RandomRewardWeight);
    field("minRewardDifficulty", &WorldMapTileData::MinRewardDifficulty);
    field("textures", &WorldMapTileData::Textures);
    field("texturesBuilt", &WorldMapTileData::TexturesBuilt);
    field("cardArt", &WorldMapTileData::CardArt);
    field("additionalUnits", &WorldMapTileData::AdditionalUnits);
    field("values", &WorldMapTileData::Values);
    field("minGroupSize", &WorldMapTileData::MinGroupSize);
    field("maxGroupSize", &WorldMapTileData::MaxGroupSize);
    field("groupAdditionalUnits", &WorldMapTileData::GroupAdditionalUnits);
    field("groupValues", &WorldMapTileData::GroupValues);
    field("roguelikeGroupValues", &WorldMapTileData::RoguelikeGroupValues);
    field("globalValues", &WorldMapTileData::GlobalValues);
    field("globalValueCaps", &WorldMapTileData::GlobalValueCaps);
    field("globalStepTiles", &WorldMapTileData::GlobalStepTiles);
    field("globalAdditionalUnits", &WorldMapTileData::GlobalAdditionalUnits);
    field("interaction", &WorldMapTileData::Interaction);
}

// Maps special land to the land it is grouped with. The results map to themselves, so applying it
// twice changes nothing, and Empty and Count pass through as they are.
WorldMapTileType WorldMapTileData::GetTileGroupType(WorldMapTileType tileType)
{
    switch (tileType)
    {
    case WorldMapTileType::Meadow:
        return WorldMapTileType::Plains;
    case WorldMapTileType::MountainPeak:
        return WorldMapTileType::Mountain;
    case WorldMapTileType::Oasis:
        return WorldMapTileType::Desert;
    // Swamp is grouped here although GameConstants::SpecialTiles does not list it.
    case WorldMapTileType::Swamp:
        return WorldMapTileType::Forest;
    default:
        return tileType;
    }
}

std::string WorldMapTileData::Name() const { return Format("@World_{0}_Name", TileType); }
std::string WorldMapTileData::GroupName() const
{
    return Format("@World_{0}_TileGroup_Name", TileGroupType());
}
std::string WorldMapTileData::Description() const { return Format("@World_{0}_Desc", TileType); }

// Looks only at the land's own units and values and at the units passed in. Group, global and
// interaction effects do not count.
bool WorldMapTileData::HasEffect(const UnitList& worldUnits) const
{
    return !AdditionalUnits.empty() || !worldUnits.empty() ||
           std::ranges::any_of(Values, [](const auto& value) {
               // A bonus to the starting gold alone does not make an effect; any other key beside
               // it does, whatever its number.
               return value.Key != GameConstants::StartingGoldBonusKey;
           });
}

std::string WorldMapTileData::GetValueDescString(std::string_view valueKey)
{
    // Only the start of the key must fit, so "ArmorX" would find "ReducedArmor". For the same
    // reason "PlayerHPMultiplier" is not caught by the entry "HPMultiplier". If a new entry begins
    // like another, the longer one must stand first.
    for (const auto& [beginning, text] : ValueTexts)
        if (valueKey.starts_with(beginning))
            return Format("@UI_WorldMap_Land_{0}", text);
    return {};
}
