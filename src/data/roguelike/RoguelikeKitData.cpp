/*
 * Ties kits, their unlock conditions and the pool's stages to the keys of the data tables, and
 * works out what follows from those fields. A kit's condition is weighed against the player's
 * progress, both within the slot and beyond it. A pool entry holds only the ID of its stage and
 * asks DataManager for the stage whenever a name or description is wanted, so those answers depend
 * on the stages DataManager knows at that moment.
 */
#include "data/roguelike/RoguelikeKitData.h"

#include "data/DataManager.h"
#include "data/TextKeys.h"
#include "data/stages/StageData.h"
#include "engine/core/Fields.h"

#include <algorithm>

void RoguelikeKitUnlockCondition::Describe(Fields& field)
{
    field("roguelikeRunsCompleted", &RoguelikeKitUnlockCondition::RoguelikeRunsCompleted);
    field("ascensionLevel", &RoguelikeKitUnlockCondition::AscensionLevel);
    field("clearWithKit", &RoguelikeKitUnlockCondition::ClearWithKitIndex);
}

bool RoguelikeKitUnlockCondition::IsUnlocked(const PlayerProgress& progress) const
{
    // The larger of the two counts decides: with 2 runs in the slot and 5 by the other count, a
    // kit that asks for 4 runs is open. The ascension is treated alike.
    const int runs = std::max(progress.RunsCompletedInSlot(), progress.RunsCompleted());
    const int ascension = std::max(progress.BestRunAscensionInSlot(), progress.BestRunAscension());
    // All demands must hold together. A named kit counts if it was cleared in the slot or has at
    // least one won run.
    return runs >= RoguelikeRunsCompleted && ascension >= AscensionLevel &&
           (ClearWithKitIndex.empty() || progress.HasClearedKitInSlot(ClearWithKitIndex) ||
            progress.RunsWonWithKit(ClearWithKitIndex) > 0);
}

void RoguelikeKitData::Describe(Fields& field)
{
    field("index", &RoguelikeKitData::Index);
    field("startingGold", &RoguelikeKitData::StartingGold);
    field("startingLife", &RoguelikeKitData::StartingLife);
    field("deckSize", &RoguelikeKitData::DeckSize);
    field("traps", &RoguelikeKitData::TrapTypes);
    field("relics", &RoguelikeKitData::RelicIndices);
    field("consumables", &RoguelikeKitData::Consumables);
    field("charms", &RoguelikeKitData::Charms);
    field("heroUnit", &RoguelikeKitData::HeroUnit);
    field("animaTrack", &RoguelikeKitData::AnimaTrack);
    field("unlockCondition", &RoguelikeKitData::UnlockCondition);
}

// The index "Frost" gives "kit_frost".
std::string RoguelikeKitData::Icon() const { return "kit_" + InLowerCase(Index); }

void RoguelikeStagePoolData::Describe(Fields& field)
{
    field("stageID", &RoguelikeStagePoolData::StageUniqueID);
    field("baseDifficulty", &RoguelikeStagePoolData::BaseDifficulty);
    field("weight", &RoguelikeStagePoolData::SelectionWeight);
    field("minRuneCount", &RoguelikeStagePoolData::MinRuneCount);
    field("maxRuneCount", &RoguelikeStagePoolData::MaxRuneCount);
}

const StageData* RoguelikeStagePoolData::StageData() const
{
    return DataManager::GetStageData(StageUniqueID);
}
std::string RoguelikeStagePoolData::Name() const
{
    const auto* stage = StageData();
    // An ID that leads to no stage gives an empty text here, as in Desc, rather than a null
    // access.
    return stage ? stage->Name : "";
}
std::string RoguelikeStagePoolData::Desc() const
{
    const auto* stage = StageData();
    return stage ? stage->Desc : "";
}
