/*
 * Lists the fields of a stage's full record for reading and writing, and answers questions about
 * it: its table data, whether its waves can be used, and which rewards were taken. An absent
 * reward is told by a marker value, TrapType::Count for traps and charms and an empty index for
 * relics.
 */
#include "profile/run/RoguelikeStageInfo.h"

#include "data/DataManager.h"
#include "engine/core/Fields.h"

#include <algorithm>

void RoguelikeStageInfo::Describe(Fields& field)
{
    using Self = RoguelikeStageInfo;
    field("StageIndex", &Self::StageIndex);
    field("StageUniqueID", &Self::StageUniqueID);
    field("StageSeed", &Self::StageSeed);
    field("IsHardMode", &Self::IsHardMode);
    field("RuneCount", &Self::RuneCount);
    field("RewardRelicRarity", &Self::RewardRelicRarity);
    field("RewardRelicRarity2", &Self::RewardRelicRarity2);
    field("DifficultyRunes", &Self::DifficultyRunes);
    field("DifficultySoulFragments", &Self::DifficultySoulFragments);
    field("EXP", &Self::EXP);
    field("Gem", &Self::Gem);
    field("RewardSoulFragments", &Self::RewardSoulFragments);
    field("RewardRelicIndex", &Self::RewardRelicIndex);
    field("RewardRelicIndex2", &Self::RewardRelicIndex2);
    field("RewardTrap", &Self::RewardTrap);
    field("RewardCharmTrapType", &Self::RewardCharmTrapType);
    field("RewardCharmIndex", &Self::RewardCharmIndex);
    // The stored key differs from the member's name, so neither can be derived from the other.
    field("StageWaveData", &Self::Waves);
    field("InstalledCol", &Self::InstalledCol);
    field("InstalledRow", &Self::InstalledRow);
    field("IsDefeated", &Self::IsDefeated);
    field("DefeatWave", &Self::DefeatWave);
    field("DefeatedBy", &Self::DefeatedBy);
}

const StageData* RoguelikeStageInfo::StageData() const
{
    return DataManager::GetStageData(StageUniqueID);
}

bool RoguelikeStageInfo::HasWaves() const
{
    // The order matters: the list is looked into only once it is known to exist. Emptiness needs
    // its own test, as all_of is true for an empty list. One null wave makes the whole answer
    // false.
    return Waves.Waves && !Waves.Waves->empty() &&
           std::ranges::all_of(*Waves.Waves, [](const auto& wave) { return wave != nullptr; });
}

bool RoguelikeStageInfo::CheckRewarded(CheckType kind) const
{
    switch (kind)
    {
    case CheckType::Trap:
        return RewardTrap != TrapType::Count;
    case CheckType::Charm:
        return RewardCharmTrapType != TrapType::Count;
    case CheckType::Relic:
        return !RewardRelicIndex.empty();
    case CheckType::Relic2:
        return !RewardRelicIndex2.empty();
    }
    // Reached only by a value outside the four cases.
    return false;
}
