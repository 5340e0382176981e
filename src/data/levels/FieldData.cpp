/*
 * Describes the layout of a map for reading and writing, and answers two questions about it: what
 * weight a sign stands for, and which obstacle is on a tile.
 */
#include "data/levels/FieldData.h"

#include "engine/core/Fields.h"

int FieldData::WeightOf(char sign)
{
    // The two lists go together by position: '#' is at 2 and so weighs 2000. A new sign needs its
    // weight at the same place, or the lookup would run past the end. A sign that is not listed
    // weighs 0.
    constexpr std::string_view Signs = "!@#$%";
    constexpr int Weights[] = {2, 1000, 2000, 3000, 4000};
    const auto at = Signs.find(sign);
    return at == Signs.npos ? 0 : Weights[at];
}

// The first decoration on the tile decides. If it is something else, or an obstacle without a
// type, the answer is null and later ones are not looked at. The pointer leads into Decorations,
// so it holds only while that list is unchanged.
const DecorationData* FieldData::GetObstacleData(int row, int col) const
{
    if (Decorations)
        for (const DecorationData& decoration : *Decorations)
            if (decoration.Row == row && decoration.Col == col)
                return decoration.Type == "Obstacle" && !decoration.ObstacleType.empty()
                           ? &decoration
                           : nullptr;
    return nullptr;
}

void FieldData::Describe(Fields& field)
{
    field("title", &FieldData::Title);
    field("startGold", &FieldData::StartGold);
    // Some keys differ from their members, as this one does from Routes, and the pits, traps and
    // platforms further down do from theirs. Maps follow the key, so a member can be renamed
    // freely but a key cannot.
    field("route", &FieldData::Routes);
    field("pathSmoothing", &FieldData::PathSmoothing);
    field("field", &FieldData::Field);
    field("tileset", &FieldData::Tileset);
    field("installablePortals", &FieldData::InstallablePortals);
    field("additionalTilesets", &FieldData::AdditionalTilesets);
    field("additionalTilesetOverlayField", &FieldData::AdditionalTilesetOverlayField);
    field("weatherEffectType", &FieldData::WeatherEffectType);
    field("decorations", &FieldData::Decorations);
    field("rails", &FieldData::Rails);
    field("weights", &FieldData::Weights);
    field("freeBarricadeCount", &FieldData::FreeBarricadeCount);
    field("sacrificialPits", &FieldData::SacrificialPitDatas);
    field("prebuiltTraps", &FieldData::PrebuiltTrapDatas);
    field("movingPlatforms", &FieldData::MovingPlatformDatas);
    field("victoryCondition", &FieldData::VictoryCondition);
    field("victoryParameters", &FieldData::VictoryParameters);
    field("manualSpawnItems", &FieldData::ManualSpawnItems);
    field("theirStronghold", &FieldData::TheirStronghold);
    field("allowedUnitTypes", &FieldData::AllowedUnitTypes);
    field("maxWaveCount", &FieldData::MaxWaveCount);
    field("difficultyFactor", &FieldData::DifficultyFactor);
    field("enemyBaseLevel", &FieldData::EnemyBaseLevel);
    field("pitType", &FieldData::PitType);
}
