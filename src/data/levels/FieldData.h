// A level: the ground, and everything that stands on it when a battle begins. All sources of levels
// make one of these, and the field is built from it.
//
// The ground is drawn as rows of characters, the top row first:
//     0 floor  1 wall  2 lava  3 portal ground  5 obstacle  6 rail  7 8 9 finish points
//     A ... F entrances  # floor that breaks  @ wall that breaks  + - buildings, ours and theirs
//     W { M } spiked walls that look down, left, up, right  S one that looks where it can
//     ^ V < > 4 doors; two beside each other are one wide door
#pragma once

#include "data/levels/DecorationData.h"
#include "data/levels/LevelRecords.h"
#include "data/levels/MovingPlatformData.h"
#include "engine/core/OrderedMap.h"

#include <optional>
#include <vector>

struct FieldData
{
    MEMBER_ENUM(SmoothingType, Normal, None);

    std::string Title;
    int StartGold = 0;

    // Each leads from an entrance to a finish point, perhaps over a checkpoint: {"A", "9"} or
    // {"A", "0", "9"}. Waves and spawners name them by their place here.
    std::vector<std::vector<std::string>> Routes;
    SmoothingType PathSmoothing = SmoothingType::Normal;

    std::vector<std::string> Field;
    std::string Tileset = "stone";

    // None: one for each finish point that a route names and no tile carries.
    std::optional<std::vector<InstallablePortalData>> InstallablePortals;

    // Drawn like the ground: '0' keeps the tileset, '1' takes the first of the additional ones.
    std::vector<std::string> AdditionalTilesets, AdditionalTilesetOverlayField;

    ::WeatherEffectType WeatherEffectType = ::WeatherEffectType::None;
    std::optional<std::vector<DecorationData>> Decorations; // none: no torches and clutter either
    std::vector<RailData> Rails;

    // What a tile costs in addition on the way to a checkpoint, drawn like the ground:
    // ! 2, @ 1000, # 2000, $ 3000, % 4000.
    static constexpr int MaxWeights = 5;
    OrderedMap<int, std::vector<std::string>> Weights;
    static int WeightOf(char sign);

    int FreeBarricadeCount = 0;
    std::vector<SacrificialPitData> SacrificialPitDatas;
    std::vector<PrebuiltTrapData> PrebuiltTrapDatas;
    std::vector<MovingPlatformData> MovingPlatformDatas;
    ::VictoryCondition VictoryCondition = ::VictoryCondition::Defense;
    OrderedMap<std::string, int> VictoryParameters; // "gold" to collect, "time" in seconds
    std::vector<ManualSpawnItem> ManualSpawnItems;
    int TheirStronghold = 0;                               // its hit points; 0: as many as usual
    std::optional<std::vector<UnitType>> AllowedUnitTypes; // none: they are drawn by lot
    int MaxWaveCount = 0;
    float DifficultyFactor = 0;
    int EnemyBaseLevel = 0;
    ::PitType PitType = ::PitType::BlueWater;
    std::string LDtkUID; // of the drawn level that this was read from

    int Width() const { return Field.empty() ? 0 : static_cast<int>(Field[0].size()); }
    int Height() const { return static_cast<int>(Field.size()); }
    bool Contains(int row, int col) const
    {
        return row >= 0 && row < Height() && col >= 0 && col < Width();
    }
    char At(int row, int col) const { return Field[Height() - 1 - row][col]; }

    // The first decoration there, if it is an obstacle that says which.
    const DecorationData* GetObstacleData(int row, int col) const;

    static void Describe(Fields& field);
};
