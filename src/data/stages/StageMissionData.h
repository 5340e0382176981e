// What may be achieved on a stage beside winning it, and what that brings.
#pragma once

#include "data/types/ProgressTypes.h"
#include "data/types/TrapTypes.h"
#include "engine/core/OrderedMap.h"

class Fields;

ENUM(StageMissionObjectiveType, Default, RuneGrade, EXPMultiplier, DestroyDecoration,
     ActivateSacrificialPit, TotalEXP, DoNotUseTrap, ReachWrathLevel, RushAllWaves,
     ClearStageInTime, SaveDecoration, DoNotLoseLife, DestroyVaultInTime, DifficultyRuneEquip);

ENUM(StageMissionRewardType, TrapPermanentUpgrade, Gem, SkillPoint, Item, HiddenRoute, ItemQuantity,
     ItemRarity, GoldMultiplier, ConsumableMastery, WorldMapTile, WorldMapBuilding, ShopGold,
     WorldMapSpell, Random, Count);

// The fields for the various types of reward stand side by side. TrapType starts as Spike, so its
// value alone does not tell that a trap was meant; look at RewardType first. The leading ::
// reaches the type, which the member of the same name hides.
struct StageMissionRewardData
{
    StageMissionRewardType RewardType = StageMissionRewardType::TrapPermanentUpgrade;
    ::TrapType TrapType = ::TrapType::Spike;
    RuneItemActionType ItemType = RuneItemActionType::Difficulty;
    std::string StringValue;
    int IntValue = 0;
    int FloatValue = 0; // a whole number, whatever its name says

    static void Describe(Fields& field);
};

struct StageMissionData
{
    StageMissionObjectiveType ObjectiveType = StageMissionObjectiveType::Default;
    // Numbers by name, so that each type of objective can have its own. ObjectiveValue reads one
    // as a whole number; read the map itself where fractions matter.
    OrderedMap<std::string, float> ObjectiveValues;
    TrapType ObjectiveTrapType = TrapType::Spike;
    std::vector<DifficultyType> ObjectiveDifficultyTypes;
    // Stays empty where no decoration is meant; SpeaksOf compares it exactly, upper and lower case
    // included.
    std::string ObjectiveDecorationType;
    bool GenerateRandomRewards = false;
    std::vector<StageMissionRewardData> Rewards;

    int ObjectiveValue(std::string_view key) const; // rounded; 0: there is none

    static void Describe(Fields& field);
};

// The missions of one stage, tied to it by ID alone. FixedRewards belong to the group and not to
// one of its missions.
struct StageMissionDataGroup
{
    std::string UniqueID; // of the stage
    std::vector<StageMissionData> Datas;
    std::vector<StageMissionRewardData> FixedRewards;
    int TileCardRewardCount = 2;

    bool SpeaksOf(std::string_view decoration) const; // its type

    static void Describe(Fields& field);
};
