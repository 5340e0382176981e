/*
 * Puts mission objectives and the gold goal into sentences. The kind of objective picks a text
 * key, and the mission's named values fill its gaps; rune grades and equipped runes have helpers,
 * as their sentences vary with the number of entries. The profile only adjusts the wording and may
 * be missing.
 */
#include "battle/control/economy/BattleEconomy.h"
#include "battle/control/results/BattleMissions.h"
#include "data/levels/FieldData.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

#include <cmath>

namespace
{
std::string Text(std::string_view key) { return TextManager::GetLocalizedText(key); }

int Value(const StageMissionData& mission, std::string_view key)
{
    const float* value = mission.ObjectiveValues.Find(key);
    return value ? static_cast<int>(std::nearbyint(*value)) : 0;
}

// Whether a grade is named depends on its key being there, such as RareRuneCount, even if its
// value is 0. There are sentences for one grade and for two; any other number gives an empty text.
std::string DescribeGrades(const StageMissionData& mission)
{
    struct Grade
    {
        int Count;
        std::string Rarity;
    };
    std::vector<Grade> grades;
    for (RuneRarityType rarity : RuneGrades)
    {
        const std::string name(NameOf(rarity));
        if (mission.ObjectiveValues.Find(name + "RuneCount"))
            grades.push_back({Value(mission, name + "RuneCount"), Text("@UI_RuneRarity_" + name)});
    }
    if (grades.size() == 1)
        return TextManager::Format("@UI_Mission_Objective_RuneGrade_1", grades[0].Count,
                                   grades[0].Rarity);
    if (grades.size() == 2)
        return TextManager::Format("@UI_Mission_Objective_RuneGrade_2", grades[0].Count,
                                   grades[0].Rarity, grades[1].Count, grades[1].Rarity);
    return {};
}

std::string DescribeRunes(const StageMissionData& mission, bool hideLocked)
{
    const UserGameProfile* profile = UserProfile::GameProfile();
    std::string list;
    for (DifficultyType type : mission.ObjectiveDifficultyTypes)
    {
        // Count ends the list; whatever stands behind it is ignored.
        if (type == DifficultyType::Count)
            break;
        const std::string key = "@Difficulty_" + std::string(NameOf(type));
        // The first rune that isn't unlocked replaces the whole sentence, including the runes
        // already listed, and only that one is named. Without a profile all of them count as
        // known.
        if (profile && !profile->IsDifficultyRuneUnlocked(type))
            return hideLocked
                       ? std::string()
                       : "^CA89DC2FF" +
                             TextManager::Format(
                                 "@UI_Mission_Objective_DifficultyRuneEquip_UnlockRequirement",
                                 Text(key + "_Name"));
        AddToList(list, Text(key + "_ColorCode") + Text(key + "_Name") + "^R");
    }
    return TextManager::Format("@UI_Mission_Objective_DifficultyRuneEquip", list);
}
} // namespace

std::string GetMissionObjectiveDesc(const StageMissionData& mission, bool hideLocked)
{
    using enum StageMissionObjectiveType;
    // The enum's names are part of the text keys: RushAllWaves leads to
    // @UI_Mission_Objective_RushAllWaves. Renaming one means renaming its text.
    const std::string key = "@UI_Mission_Objective_" + std::string(NameOf(mission.ObjectiveType));
    const auto decoration = [&] {
        return Text("@UI_Decoration_" + mission.ObjectiveDecorationType);
    };
    // With a target of 10 and two ascensions applied the player reads 12.
    const auto minutes = [&] { // one more for each ascension
        const UserGameProfile* profile = UserProfile::GameProfile();
        return Value(mission, "TargetTimeInMinutes") +
               (profile ? profile->AppliedAscensionCount() : 0);
    };
    switch (mission.ObjectiveType)
    {
    case Default:
    case RushAllWaves:
    case DoNotLoseLife:
        return Text(key);
    case RuneGrade:
        return DescribeGrades(mission);
    case EXPMultiplier:
    {
        // Told as a surplus in percent: 1.5 becomes 50, and a missing value counts as 1 and so
        // becomes 0. It needs rounding, because 1.15 as a float comes out just below 15.
        const float* value = mission.ObjectiveValues.Find("EXPMultiplier");
        return TextManager::Format(key, std::lround(((value ? *value : 1) - 1) * 100));
    }
    case DestroyDecoration:
        return TextManager::Format(
            Value(mission, "IsHidden") > 0 ? "@UI_Mission_Objective_DestroyHiddenVault" : key,
            Value(mission, "DestroyCount"), decoration());
    case SaveDecoration:
        // The number to be saved is kept under DestroyCount, too.
        return TextManager::Format(key, Value(mission, "DestroyCount"), decoration());
    case ActivateSacrificialPit:
        return TextManager::Count(key, Value(mission, "ActivateCount"));
    case TotalEXP:
        return TextManager::Format(key, Format("{0:#,0}", Value(mission, "TargetEXP")));
    case DoNotUseTrap:
        return TextManager::Format(
            key, Text("@" + std::string(NameOf(mission.ObjectiveTrapType)) + "_Name"));
    case ReachWrathLevel:
        return TextManager::Format(key, Value(mission, "WrathLevelTarget"));
    case ClearStageInTime:
    case DestroyVaultInTime:
        return TextManager::Count(key, minutes());
    case DifficultyRuneEquip:
        return DescribeRunes(mission, hideLocked);
    }
    return {};
}

std::string GetGoldObjectiveDesc(const FieldData& level)
{
    constexpr int Minute = 60; // seconds
    // Only full minutes are told: 150 seconds give 2, and a level without a time gives 0.
    const int* seconds = level.VictoryParameters.Find("time");
    return TextManager::Format("@UI_Mission_Objective_Greed",
                               BattleEconomy::GoldToCollect(level, UserProfile::Instance()),
                               seconds ? *seconds / Minute : 0);
}
