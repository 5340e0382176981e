// What numbers of the battle change, as lines that the player reads. Whoever names a stat asks
// here, so that it is called the same everywhere.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/StatTypes.h"

#include <string>
#include <string_view>
#include <vector>

struct DifficultyData;
struct WorldMapBuildingData;

namespace StatTexts
{
std::string GetPercentValue(float value); // "12.5"; neither sign nor "%"

// "Enemies are 20% faster". The name is that of a stat map's key.
std::string GetDifficultyModifierDesc(std::string_view statName, float value);
std::string GetDifficultyModifierDesc(StatType type, bool isMultiplier, float value);
// Of any key, those of one trap or creature included. The group is "GameStats" or "RuneEquipment".
std::string GameStatValueToString(std::string_view group, std::string_view key, float value);
std::string GetMapModifierDesc(std::string_view modName, float value);

// What a rune does at a level. One of a stage that was never won may say more.
std::string GetDifficultyRuneDesc(DifficultyType type, int level, bool isStageNew = false);
std::string GetDifficultyRuneDesc(const DifficultyData& rune, int level, bool isStageNew = false);

// What land or a building does to a stat, without a sign.
std::string GetLandValue(std::string_view key, float value);
// What a building does: in short on its card, in full beside the pointer. Its first number may be
// another one than it has by itself.
std::string GetBuildingDesc(const WorldMapBuildingData& building, bool isDetailed,
                            const std::string& number = {});

// What this level of ascension adds. In the campaign all levels of enemies are told together.
std::vector<std::string> GetAscensionRules(int level, bool isInRun);
} // namespace StatTexts
