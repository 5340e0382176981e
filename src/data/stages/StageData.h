// One playable battle: a stage of the campaign, one made from a map token, or a player's own map.
#pragma once

#include "data/attic/RandomStageInfo.h"
#include "engine/math/Random.h"
#include "engine/math/Vector.h"

#include <climits>

// What a stage's difficulty and seed depend on, beside the stage.
struct StageCircumstances
{
    bool IsRoguelikeMode = false;
    int QuietHornCount = 0;        // relics of that kind in the run
    int RoguelikeStageSeed = 0;    // of the run's current stage, or else of its next
    int ClearCount = 0;            // of this stage in the campaign
    int AppliedAscensionCount = 0; // of the campaign
};

struct StageData
{
    static constexpr int NotPlaced = INT_MIN; // on the board
    static constexpr int NotSeeded = -1;      // the stage is played on an authored level

    std::string UniqueID, Name, Desc;
    std::string DescInRun;           // empty: the same as in the campaign
    std::string Level;               // below levels/, or the file of a player's own map
    float BaseDifficultyFactor = 0;  // most ask DifficultyFactor()
    std::vector<float> IconPosition; // x and y, for stages without a place on the board
    std::string Prerequisite;        // the stage that opens this one, or "Hidden"
    std::string SpecialRequirement;  // of a secret stage
    bool Released = false;
    int BaseEXP = 0, GemBonus = 0;
    std::string Wave; // authored waves, if any
    int FreeBarricadeCount = 0;
    bool IsMainLevel = false;
    std::string StageIconName;
    int GridRow = NotPlaced, GridCol = NotPlaced;
    bool ForceVisible = false;
    int BaseRandomSeed = NotSeeded; // most ask RandomSeed()
    bool IsLabyrinth = false;
    bool IsRoguelikeExpansionMode = false; // its dungeon grows during the battle
    OrderedMap<std::string, float> MapMods;

    std::string RootFolder; // of a player's own map
    bool IsCreatedMap = false;
    bool AlreadyDisplayed = false; // the map screens have shown it
    bool IsGeneratedByToken = false;

    StageData() = default;
    explicit StageData(const RandomStageInfo& info);

    bool IsCustomMap() const { return !RootFolder.empty(); }
    bool MustBeFound() const { return Prerequisite == "Hidden"; }
    Vec2 Position() const; // on the stage map

    float DifficultyFactor(const StageCircumstances& circumstances) const;
    int RandomSeed(const StageCircumstances& circumstances) const;

    // The same stage draws the same on every attempt; each purpose has an offset of its own.
    Random GetRandomGenerator(int seedOffset, const StageCircumstances& circumstances) const;

    // By which lists of stages are sorted: "12-2" for the level L12B_Gate, "X" without a number.
    std::string OrderKey() const;
    int OrderIndex() const;

    const std::string& DescOf(bool isInRun) const
    {
        return isInRun && !DescInRun.empty() ? DescInRun : Desc;
    }

    static void Describe(Fields& field);
};
