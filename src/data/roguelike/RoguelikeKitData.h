// What a run begins with, and the stages it may lead through.
#pragma once

#include "data/PlayerProgress.h"

#include <climits>
#include <optional>
#include <string>
#include <vector>

class Fields;
struct StageData;

// The demands are joined by "and". The defaults ask for nothing, so a table may state just the
// ones that matter.
struct RoguelikeKitUnlockCondition
{
    int RoguelikeRunsCompleted = 0;
    int AscensionLevel = 0;
    std::string ClearWithKitIndex; // a kit; empty: any

    bool IsUnlocked(const PlayerProgress& progress) const;
    static void Describe(Fields& field);
};

struct RoguelikeKitData
{
    std::string Index;
    int StartingGold = 100, StartingLife = 20, DeckSize = 3;
    std::vector<TrapType> TrapTypes;
    std::vector<std::string> RelicIndices;
    std::vector<ConsumableTrapType> Consumables;
    std::vector<std::string> Charms; // "Spike_0"
    std::string HeroUnit;
    AnimaTrackType AnimaTrack = AnimaTrackType::Apprentice;
    // A kit may carry no condition at all; test for a value before calling IsUnlocked on it.
    std::optional<RoguelikeKitUnlockCondition> UnlockCondition;

    // Keys of texts, not the texts themselves: "Frost" gives "@UI_Kit_Frost_Name". The case of the
    // index is kept here, while Icon lowers it.
    std::string Name() const { return "@UI_Kit_" + Index + "_Name"; }
    std::string Desc() const { return "@UI_Kit_" + Index + "_Desc"; }
    std::string Icon() const;

    static void Describe(Fields& field);
};

struct RoguelikeStagePoolData
{
    std::string StageUniqueID;
    int BaseDifficulty = 1;
    float SelectionWeight = 1;
    int MinRuneCount = 0, MaxRuneCount = 3;

    // The leading :: is needed, as the method hides the type of the same name within this struct.
    // The result may be null.
    const ::StageData* StageData() const;
    std::string Name() const;
    std::string Desc() const;

    static void Describe(Fields& field);
};
