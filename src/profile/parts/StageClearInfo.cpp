/*
 * Lists the members of a stage's record with the keys they have in a stored slot, so that the same
 * list can serve wherever the record is described by Fields.
 */
#include "profile/parts/StageClearInfo.h"

#include "engine/core/Fields.h"

void StageClearInfo::Describe(Fields& field)
{
    field("gem", &StageClearInfo::Gem);
    field("maxEXP", &StageClearInfo::MaxEXP);
    field("maxEXPMultiplier", &StageClearInfo::MaxEXPMultiplier);
    field("clearMaxEXPMultiplier", &StageClearInfo::ClearMaxEXPMultiplier);
    field("clearRuneCount", &StageClearInfo::ClearRuneCount);
    field("clearRunesHistory", &StageClearInfo::ClearRunesHistory);
    field("clearRunes", &StageClearInfo::ClearRunes);
    field("clearMaxRuneEXPMultiplier", &StageClearInfo::ClearMaxRuneEXPMultiplier);
    field("gemWithRune", &StageClearInfo::GemWithRune);
    field("maxEndlessEXP", &StageClearInfo::MaxEndlessEXP);
    field("maxEndlessEXPMultiplier", &StageClearInfo::MaxEndlessEXPMultiplier);
    // One number holds several things. Mission 1, cleared and rewarded, takes the bits 4 and 8,
    // thus 12; the count of fixed rewards starts at bit 16. A new layout would misread stored
    // records.
    field("missionState", &StageClearInfo::MissionState);
    field("clearCount", &StageClearInfo::ClearCount);
    field("tierBonus", &StageClearInfo::TierBonus);
    field("installedRow", &StageClearInfo::InstalledRow);
    field("installedCol", &StageClearInfo::InstalledCol);
    field("maxTotalKillCount", &StageClearInfo::MaxTotalKillCount);
    field("maxEarnedGold", &StageClearInfo::MaxEarnedGold);
    field("maxCombo", &StageClearInfo::MaxCombo);
    // This key lacks the Total of its member; stored slots have it in this form.
    field("maxDamageDealt", &StageClearInfo::MaxTotalDamageDealt);
    field("shopGold", &StageClearInfo::ShopGold);
    field("firstCleared", &StageClearInfo::FirstCleared);
    field("firstMissionState", &StageClearInfo::FirstMissionState);
}
