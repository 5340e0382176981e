// Where the levels of battles come from: packed with the game, or drawn by players. Whatever comes
// out of here can be built. What cannot throws a LevelError that tells its maker why.
#pragma once

#include "battle/level/LevelCheck.h"

#include <filesystem>

struct StageData;

namespace LevelSource
{
// That is played there, by this player: drawn, or made by lot. A map's preview asks the same
// function as the battle. A run's labyrinth that was played follows from the seed that it had.
FieldData LevelOf(const StageData& stage, std::optional<int> seedInRun = {});

FieldData GetFieldData(const std::string& mapFileName); // as "OriginDepths"
FieldData GetFieldData(const std::filesystem::path& rootFolder, const std::string& mapName);

// In one of the two forms: rows of characters, or as the LDtk editor writes it.
FieldData ReadFieldData(const std::string& text);
FieldData ReadUnchecked(const std::string& text);           // it may be unfit to be built
FieldData ReadRoom(const std::string& text);                // of a level made by lot
std::string ReadOwnText(const std::filesystem::path& file); // a player's; only what can be a level

// All rooms that somebody has drawn for a kind of level made by lot, by their names and in the
// order of these. What can't be built is left out, with a line in the log.
OrderedMap<std::string, FieldData> GetRooms(const std::string& folder);

// Waves that somebody wrote down, beside the level or in it. What cannot be read counts as none,
// with a line in the log.
std::optional<StageWaveData> GetStageWaveData(const std::string& waveFileName);
std::optional<StageWaveData> ReadStageWaveData(const std::string& text);
std::optional<StageWaveData> ReadLDtkStageWaveData(const std::string& levelText);

// The text of a packed level; none if there is no such level.
std::optional<std::string> ReadText(const std::string& mapFileName);
} // namespace LevelSource
