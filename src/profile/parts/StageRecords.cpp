/*
 * Books the results of battles and answers what they have brought: best stars and EXP, shop gold,
 * and what the runes have learnt. A victory enters through SetStageClearInfo or
 * SetCustomStageClearInfo, and both pass its runes to SetClearRunes. NextShopGold foretells the
 * shop gold for runes with the same function that pays it. Around a battle, the runes chosen for a
 * stage are fixed, then used, and freed again by ClearUsedDifficultyRunes; those that have no item
 * in the inventory are passed over.
 */
#include "profile/parts/StageRecords.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "data/utilities/Counting.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Contains.h"
#include "engine/core/Log.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>
#include <filesystem>

namespace
{
// The best stars, and by how many they grew.
int RaiseGem(StageClearInfo& info, int gem)
{
    // Stars never go down. From 2 to 3 the gain is 1; a later result of 1 gains 0 and leaves the
    // 3.
    const int gain = std::max(0, gem - info.Gem);
    info.Gem += gain;
    return gain;
}

void NoteRuneCount(StageClearInfo& info, const StageRecords::Result& result)
{
    info.ClearRuneCount = std::max(info.ClearRuneCount, result.ClearRuneCount);
    if (result.ClearRuneCount > 0)
        info.GemWithRune = std::max(info.GemWithRune, result.Gem);
}

// The more runes were active, the more each new one brings. An endless battle pays only the one
// that made it so.
int ShopGoldForRunes(const StageRecords::Runes& runes, const StageClearInfo* before, bool isEndless)
{
    int count = 0, newCount = 0;
    for (const auto& [type, level] : runes)
        if (type != DifficultyType::Breeze && level > 0 &&
            (!isEndless || type == DifficultyType::Infinity))
        {
            ++count;
            // Without a record every rune is new. Otherwise one is new as long as the history has
            // no level above 0 for it.
            newCount += !before || ValueIn(before->ClearRunesHistory, type) <= 0;
        }
    // Each active rune after the first adds the bonus percentage, but only new runes are paid.
    // With three active and two of them new, two payments are raised by twice the percentage. With
    // none active the share falls below 1, but is multiplied by 0.
    const float share =
        static_cast<float>((count - 1) * GameConstants::ShopGoldPerRuneBonusPercentagePerRune) *
            0.01f +
        1;
    return Round(share * static_cast<float>(newCount * GameConstants::ShopGoldPerRune));
}

// Slots travel to other machines, so it is named by its last folder alone.
std::string FileOf(const StageData& map)
{
    // A RootFolder of maps/Tower with the Level one.json gives Tower/one.json, with forward
    // slashes on each platform.
    return (std::filesystem::path(map.RootFolder).filename() / map.Level).generic_string();
}
} // namespace

// The inventory starts with all its places, each empty. AddRuneItem fills them and never adds one.
StageRecords::StageRecords() : RuneDifficultyInventory(RuneInventorySize) {}

// ---------------------------------------------------------------------------------------- results

StageRecords::Reward StageRecords::SetStageClearInfo(std::string_view stageID, const Result& result)
{
    // This must come before the record is fetched below, as that creates it, and the stage would
    // then no longer look new.
    if (!StageClearInfo.Contains(stageID) && stageID == GameConstants::Stage_L1)
        SetStageInstallInfo(stageID, 0, 0); // the first stage stands on the board from the start
    ::StageClearInfo& info = StageClearInfo[stageID];

    Reward reward;
    reward.Gem = RaiseGem(info, result.Gem);

    // Only what exceeds the former best is paid: after 500, a result of 650 brings 150. Endless
    // battles have a best of their own, so neither kind lowers the reward of the other.
    auto& best = result.IsEndless ? info.MaxEndlessEXP : info.MaxEXP;
    if (result.EXP > best)
    {
        reward.EXP = result.EXP - best;
        best = result.EXP;
        (result.IsEndless ? info.MaxEndlessEXPMultiplier : info.MaxEXPMultiplier) =
            result.EXPMultiplier;
    }
    info.ShopGold = result.BonusShopGold + SetClearRunes(stageID, info, result);
    reward.ShopGold = info.ShopGold;
    // An endless victory can raise the stars but not ClearCount. So IsStageCleared, which looks at
    // the stars, can be true while the IsCleared of the record is false.
    if (!result.IsEndless)
    {
        ++info.ClearCount;
        info.ClearMaxEXPMultiplier = std::max(info.ClearMaxEXPMultiplier, result.EXPMultiplier);
    }
    NoteRuneCount(info, result);
    for (std::size_t mission = 0; mission < result.MissionClearState.size(); ++mission)
        if (result.MissionClearState[mission])
            info.SetMissionClear(static_cast<int>(mission));
    // Added at each victory, not kept as a best; a negative bonus takes nothing away.
    info.TierBonus += std::max(0, Slot().Bonuses.PermanentTierBonus);

    const StageData* stage = DataManager::GetStageData(stageID);
    // A labyrinth pays its whole EXP each time, in place of the gain over the best. The best was
    // still noted above.
    if (stage && stage->IsLabyrinth)
        reward.EXP = result.EXP;
    return reward;
}

StageRecords::Reward StageRecords::SetCustomStageClearInfo(std::string_view mapID,
                                                           const Result& result)
{
    ::StageClearInfo& info = CustomStageClearInfo[mapID];
    if (mapID == GameConstants::Stage_Created)
    {
        // The record is emptied before the stars are compared, so each win on such a map brings
        // all its stars anew. The file is noted because RecordOf must tell which map the record
        // belongs to.
        info = {}; // each attempt at a map that is still being made counts for itself
        if (UserProfile::SelectedStageData)
            WonCreatedMap = FileOf(*UserProfile::SelectedStageData);
    }
    // Unlike on campaign stages, the whole EXP is paid each time; of the stars, only the gain
    // counts.
    Reward reward{result.EXP, RaiseGem(info, result.Gem)};
    info.ShopGold = result.BonusShopGold + SetClearRunes(mapID, info, result);
    auto& best = result.IsEndless ? info.MaxEndlessEXP : info.MaxEXP;
    best = std::max(best, result.EXP);
    NoteRuneCount(info, result);
    // A created map pays no shop gold. SetClearRunes has run all the same, so the runes have
    // learnt and the best set is kept.
    if (UserProfile::SelectedStageData && UserProfile::SelectedStageData->IsCreatedMap)
        info.ShopGold = 0;
    reward.ShopGold = info.ShopGold;
    return reward;
}

// Lets the runes of a victory learn, keeps the best set, and answers the shop gold for new ones.
int StageRecords::SetClearRunes(std::string_view stageID, ::StageClearInfo& info,
                                const Result& result)
{
    if (!result.ClearRunes)
        return 0;
    const Runes& runes = *result.ClearRunes;

    constexpr int LeastEXP = 2;
    const int exp = Round(static_cast<float>(result.EXP) * GameConstants::RuneExpGainRate);
    float multiplier = 1;
    for (const auto& [type, level] : runes)
        if (RuneItem* rune = GetDifficultyRuneItem(type))
        {
            // Too small a share changes neither EXP nor PreviousEXP. Otherwise PreviousEXP keeps
            // the state before this victory, at least 1 while the rune can still learn. A rune
            // with no further level gets two equal values, so no gain shows.
            if (exp >= LeastEXP)
            {
                const bool isLearning = rune->GetNeedExpForNextLevel(rune->EXP) > 0;
                rune->PreviousEXP = isLearning ? std::max<std::int64_t>(1, rune->EXP) : rune->EXP;
                rune->EXP += isLearning ? exp : 0;
            }
            // The multipliers are added up, not multiplied: runes of 0.5 and 0.25 make 1.75. A
            // rune without an item adds nothing.
            multiplier += GetEXPMultiplier(*rune, stageID);
        }

    // Either more runes or a higher multiplier is enough to replace the best set. If both are
    // equal, the newer set wins.
    if (info.ClearRunes.Size() == 0 || runes.Size() > info.ClearRunes.Size() ||
        multiplier > info.ClearMaxRuneEXPMultiplier ||
        (multiplier == info.ClearMaxRuneEXPMultiplier && runes.Size() == info.ClearRunes.Size()))
    {
        info.ClearRunes = runes;
        info.ClearMaxRuneEXPMultiplier = multiplier;
    }

    // The gold must be worked out before the history is raised below. The other way round, no rune
    // would be new and nothing would be paid.
    const int shopGold = ShopGoldForRunes(runes, &info, result.IsEndless);
    for (const auto& [type, level] : runes)
        if (type != DifficultyType::Breeze && level >= 1 &&
            (!result.IsEndless || type == DifficultyType::Infinity))
        {
            int& highest = info.ClearRunesHistory[type];
            highest = std::max(highest, level);
        }
    return shopGold;
}

int StageRecords::FirstClearShopGold(const StageData& stage) const
{
    return stage.IsCustomMap() || IsStageCleared(stage.UniqueID)
               ? 0
               : GameConstants::ShopGoldForFirstClear;
}

int StageRecords::NextShopGold(const StageData& stage) const
{
    if (stage.IsCreatedMap)
        return 0;
    Runes runes;
    // Runes that are chosen but have no item are left out, so they neither pay nor raise the share
    // of the others.
    if (const Runes* chosen = StageDifficultyRunes.Find(stage.UniqueID))
        for (const auto& [type, level] : *chosen)
            if (GetDifficultyRuneItem(type))
                runes[type] = level;
    return ShopGoldForRunes(runes, RecordOf(stage), IsEndless(stage)) + FirstClearShopGold(stage);
}

bool StageRecords::IsEndless(const StageData& stage) const
{
    // Outside a run a custom map is always endless, and a campaign stage is when its Infinity rune
    // has a level.
    return !IsInRun() && (stage.IsCustomMap() ||
                          GetDifficultyRuneLevel(stage.UniqueID, DifficultyType::Infinity) > 0);
}

const StageClearInfo* StageRecords::GetStageClearInfo(std::string_view stageID) const
{
    return StageClearInfo.Find(stageID);
}
StageClearInfo* StageRecords::GetStageClearInfo(std::string_view stageID)
{
    return StageClearInfo.Find(stageID);
}

const StageClearInfo* StageRecords::GetCustomStageClearInfo(std::string_view mapID) const
{
    // Without the name of the won file, nobody could say which created map the record is for, so
    // it counts as none.
    if (mapID == GameConstants::Stage_Created && WonCreatedMap.empty())
        return nullptr;
    return CustomStageClearInfo.Find(mapID);
}

const StageClearInfo* StageRecords::RecordOf(const StageData& stage) const
{
    if (!stage.IsCustomMap())
        return GetStageClearInfo(stage.UniqueID);
    // Created maps are told apart by their file: a win on one must not show on the next.
    return stage.IsCreatedMap && FileOf(stage) != WonCreatedMap
               ? nullptr
               : GetCustomStageClearInfo(stage.UniqueID);
}

// Creates the record if there is none. So a record doesn't prove a victory; its stars do.
void StageRecords::SetStageInstallInfo(std::string_view stageID, int row, int col)
{
    ::StageClearInfo& info = StageClearInfo[stageID];
    info.InstalledRow = row;
    info.InstalledCol = col;
}

bool StageRecords::IsStageCleared(std::string_view stageID) const
{
    const auto* info = GetStageClearInfo(stageID);
    return info && info->Gem > 0;
}

int StageRecords::GetStageClearCount(std::string_view stageID) const
{
    const auto* info = GetStageClearInfo(stageID);
    return info ? info->ClearCount : 0;
}

// ------------------------------------------------------------------------------------------ runes

bool StageRecords::AddRuneItem(std::optional<RuneItem> item)
{
    // Only runes of difficulty have a place here. On false the item was not kept, be it for its
    // kind or for lack of room.
    if (!item || item->ActionType() != RuneItemActionType::Difficulty)
        return false;
    const auto place = std::ranges::find(RuneDifficultyInventory, false,
                                         [](const auto& slot) { return slot.has_value(); });
    if (place == RuneDifficultyInventory.end())
    {
        LogWarning("[StageRecords] Inventory is full");
        return false;
    }
    *place = std::move(item);
    return true;
}

const RuneItem* StageRecords::GetDifficultyRuneItem(DifficultyType type) const
{
    // If there are two items of one type, the first in the inventory answers, and the other is not
    // reached through this method.
    for (const auto& item : RuneDifficultyInventory)
        if (item && item->DifficultyType == type)
            return &*item;
    return nullptr;
}
RuneItem* StageRecords::GetDifficultyRuneItem(DifficultyType type)
{
    return const_cast<RuneItem*>(std::as_const(*this).GetDifficultyRuneItem(type));
}

int StageRecords::GetDifficultyRuneLevel(std::string_view stageID, DifficultyType type) const
{
    const Runes* runes = StageDifficultyRunes.Find(stageID);
    return runes ? ValueIn(*runes, type) : 0;
}

int StageRecords::GetActivatedRuneCount(std::string_view stageID) const
{
    const Runes* runes = StageDifficultyRunes.Find(stageID);
    return !runes ? 0 : static_cast<int>(std::ranges::count_if(*runes, [](const auto& rune) {
        return rune.Value != 0;
    }));
}

bool StageRecords::HasActivatedRune(std::string_view stageID, DifficultyType type) const
{
    return GetDifficultyRuneLevel(stageID, type) != 0;
}

float StageRecords::GetEXPMultiplier(const RuneItem& rune, std::string_view stageID) const
{
    // A rune that is not active on the stage is valued as if it had level 1.
    return rune.GetEXPMultiplier(std::max(1, GetDifficultyRuneLevel(stageID, rune.DifficultyType)));
}

bool StageRecords::HasDifficultyRuneHistory(DifficultyType type) const
{
    return Contains(RunesUnlockedHistory, type);
}

void StageRecords::SetDifficultyRuneHistory(DifficultyType type)
{
    if (!HasDifficultyRuneHistory(type))
        RunesUnlockedHistory.push_back(type);
}

int StageRecords::GetUnlockedRuneCount() const
{
    // Breeze, the consolation, is not counted. The bool is taken off as 1 or 0: five types with
    // Breeze among them give 4.
    return static_cast<int>(RunesUnlockedHistory.size()) -
           HasDifficultyRuneHistory(DifficultyType::Breeze);
}

bool StageRecords::IsDifficultyRuneUnlocked(DifficultyType type) const
{
    const DifficultyData* data = DataManager::GetDifficultyData(type);
    if (!data)
        return false;
    // Unlocking by hand goes before the other conditions, also before the defeat that Breeze asks
    // for. A type without data stays locked even so.
    if (Slot().Upgrade.IsRuneManuallyUnlocked(type))
        return true;
    if (type == DifficultyType::Breeze && !Slot().Stat.StageFailRecorded)
        return false; // the consolation for a first defeat
    return data->UnlockCondition && data->UnlockCondition->IsUnlocked(Slot().Progress());
}

bool StageRecords::HasReachedRunes() const
{
    // Having entered the second stage is enough, even if it was lost.
    return IsStageCleared(GameConstants::Stage_L2) ||
           Slot().Stat.GetStageCommonStat(GameConstants::Stage_L2, StageCommonStatKey::Enter) > 0;
}

// None in a run, whose stages have runes of their own.
std::vector<RuneItem*> StageRecords::RunesOf(std::string_view stageID)
{
    std::vector<RuneItem*> items;
    // The pointers lead into the inventory itself, so the callers below change the stored runes.
    if (const Runes* runes = IsInRun() ? nullptr : StageDifficultyRunes.Find(stageID))
        for (const auto& [type, level] : *runes)
            if (RuneItem* item = GetDifficultyRuneItem(type))
                items.push_back(item);
    return items;
}

void StageRecords::FixDifficultyRunes(std::string_view stageID)
{
    bool hasChanged = false;
    // exchange answers the former state, so hasChanged tells whether a rune was newly fixed. A
    // second call on the same runes saves nothing.
    for (RuneItem* rune : RunesOf(stageID))
        hasChanged |= !std::exchange(rune->IsFixed, true);
    if (hasChanged)
        Slot().Save();
}

void StageRecords::UseDifficultyRunes(std::string_view stageID)
{
    // Only fixed runes become used, so FixDifficultyRunes has to come first. This method and the
    // count of losses don't save; that is left to the caller.
    for (RuneItem* rune : RunesOf(stageID))
        rune->IsUsed |= rune->IsFixed;
}

void StageRecords::LoseWithDifficultyRunes(std::string_view stageID)
{
    for (RuneItem* rune : RunesOf(stageID))
        ++rune->Losses;
}

void StageRecords::ClearUsedDifficultyRunes(std::string_view stageID)
{
    bool hasChanged = false;
    // A rune that was fixed but not yet used stays fixed. Both marks are cleared together, so the
    // next battle starts again with fixing.
    for (RuneItem* rune : RunesOf(stageID))
        if (rune->IsFixed && rune->IsUsed)
        {
            rune->IsFixed = rune->IsUsed = false;
            hasChanged = true;
        }
    if (hasChanged)
        Slot().Save();
}
