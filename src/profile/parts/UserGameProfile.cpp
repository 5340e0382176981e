/*
 * Computes what the player has earned and may still spend, and carries the profile into a new life
 * on ascension. Levels, gems and points are mostly derived on demand from the experience, the
 * stage records and what has been spent, so changing a source changes each later answer. Unlock
 * questions go to the current run first while one is active, and otherwise to the campaign's own
 * lists and conditions. Ascension empties most of these sources but first moves surplus experience
 * into AscensionAccEXP, which keeps the conqueror level up. Postprocess brings the fields into
 * range and fills gaps that the other methods rely on being filled.
 */
#include "profile/parts/UserGameProfile.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/UserLevelData.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/services/System.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/Bounds.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

namespace
{
template <class K> int SumOf(const OrderedMap<K, int>& levels)
{
    int sum = 0;
    for (const auto& [key, level] : levels)
        sum += level;
    return sum;
}

// Conqueror levels continue the table of user levels: with a MaxLevel of 50, say, conqueror level
// 1 is row 51. Level 0 gives no points, and a row that is missing adds nothing.
int ConquerorSkillPointsUpTo(int conquerorLevel)
{
    int points = 0;
    for (int level = 1; level <= conquerorLevel; ++level)
        if (const auto* data = DataManager::GetUserLevelData(GameConstants::MaxLevel + level))
            points += data->ConquerorSkillPoint;
    return points;
}
} // namespace

void AchievementUnlockInfo::Describe(Fields& field)
{
    field("isUnlocked", &AchievementUnlockInfo::IsUnlocked);
    field("unlockTime", &AchievementUnlockInfo::UnlockTime);
}

// The text keys tie the values to their stored form, not the member names: _exp goes by "EXP". A
// member can be renamed freely, but a changed key, even in its spelling, would no longer match
// data written before.
void UserGameProfile::Describe(Fields& field)
{
    using Self = UserGameProfile;
    field("RunesUnlockedHistory", &Self::RunesUnlockedHistory);
    field("StageDifficultyRunes", &Self::StageDifficultyRunes);
    field("RoguelikeRunsCompleted", &Self::RoguelikeRunsCompleted);
    field("RoguelikeMaxAscension", &Self::RoguelikeMaxAscension);
    field("RoguelikeClearedKits", &Self::RoguelikeClearedKits);
    field("EXP", &Self::_exp);
    field("DataTypeVersion", &Self::DataTypeVersion);
    field("profileUUID", &Self::ProfileUUID);
    field("LastRewardedLevel", &Self::LastRewardedLevel);
    field("IsEalryHardcoreUser", &Self::IsEarlyHardcoreUser);
    field("PermanentBonusGem", &Self::PermanentBonusGem);
    field("UnlockGems", &Self::UnlockGems);
    field("dbLastTicks", &Self::DailyBonusLastClaimUtcTicks);
    field("dbStreak", &Self::DailyBonusStreakCount);
    field("dbCycle", &Self::DailyBonusCycleNumber);
    field("dbDay", &Self::DailyBonusCurrentDay);
    field("accBonusGold", &Self::AccumulatedBonusGold);
    field("accReloadStacks", &Self::AccumulatedReloadStacks);
    field("accFreeTrapPlacements", &Self::AccumulatedFreeTrapPlacements);
    field("TutorialVersion", &Self::TutorialVersion);
    field("TutorialProgress", &Self::TutorialProgress);
    field("TutorialStep", &Self::TutorialStep);
    field("LastPlayedStageID", &Self::LastPlayedStageID);
    field("LastClearedStageID", &Self::LastClearedStageID);
    field("StandaloneTutorialFlags", &Self::StandaloneTutorialFlags);
    field("HasSeenTraitLesson", &Self::HasSeenTraitLesson);
    field("RuneDifficultyInventory", &Self::RuneDifficultyInventory);
    field("UnlockedTrapTypes", &Self::UnlockedTrapTypes);
    field("UnlockedConsumableTrapTypes", &Self::UnlockedConsumableTrapTypes);
    field("UnlockedHeroes", &Self::UnlockedHeroes);
    field("RandomStages", &Self::RandomStages);
    field("PermanentBonusSkillPoint", &Self::PermanentBonusSkillPoint);
    field("PermanentBonusUpgradeLevel", &Self::PermanentBonusUpgradeLevel);
    field("PermanentBonuses", &Self::PermanentBonuses);
    field("RuneNotifyStates", &Self::RuneNotifyStates);
    field("StageClearInfo", &Self::StageClearInfo);
    field("CustomStageClearInfo", &Self::CustomStageClearInfo);
    field("WonCreatedMap", &Self::WonCreatedMap);
    field("AchievementUnlockInfo", &Self::AchievementUnlockInfo);
    field("DefeatBossFrog", &Self::DefeatBossFrog);
    field("SelectedAnimaTrack", &Self::SelectedAnimaTrack);
    field("BuildDatas", &Self::BuildDatas);
    field("AscensionCount", &Self::AscensionCount);
    // A computed entry has a function behind it instead of a member, so its value follows from
    // other fields.
    field.Computed<&Self::IsAscended>("IsAscended");
    field("AscensionStack", &Self::AscensionStack);
    field.Computed<&Self::DidAscended>("DidAscended");
    field("BestAscensionCount", &Self::BestAscensionCount);
    field.Computed<&Self::AscensionTierBonus>("AscensionTierBonus");
    field("AscensionAccEXP", &Self::AscensionAccEXP);
    field("AscensionUpgradePoint", &Self::AscensionUpgradePoint);
    field("AscensionUpgradeLevel", &Self::AscensionUpgradeLevel);
    field("RoguelikeConquerorEXP", &Self::RoguelikeConquerorEXP);
}

UserGameProfile::UserGameProfile() : ProfileUUID(System::NewUuid())
{
    ClearPermanentBonuses();
    EnsureAscensionUpgradeLevelKeys();
}

// Gives each trap and each bonus type an entry of 0 instead of leaving the maps empty.
// PermanentBonusGem is not touched, so those gems outlast an ascension.
void UserGameProfile::ClearPermanentBonuses()
{
    PermanentBonusSkillPoint = 0;
    PermanentBonusUpgradeLevel = ForAll<TrapType>(0);
    PermanentBonuses = ForAll<PermanentBonusType>(0);
}

// Adds what was held back to what is in use, so the sum stays the same however UseGift divided the
// two.
DailyGift UserGameProfile::Gift() const
{
    DailyGift gift = GiftInUse;
    gift.Gold += AccumulatedBonusGold;
    gift.Reloads += AccumulatedReloadStacks;
    for (const auto& [trap, count] : AccumulatedFreeTrapPlacements)
        gift.FreeTraps[trap] += count;
    return gift;
}

// Splits the whole gift into a part for now and a part kept for later. With 500 gold in total and
// 300 asked for, 300 are in use and 200 accumulate. The gold asked for should not exceed the
// total, or the remainder turns negative.
void UserGameProfile::UseGift(int gold, bool areUsesWaiting)
{
    // The sum must be taken before the accumulated fields are overwritten, as Gift() reads them.
    GiftInUse = Gift();
    AccumulatedBonusGold = std::exchange(GiftInUse.Gold, gold) - gold;
    // Reloads are not divided: either all of them wait and none is in use, or all are in use and
    // none waits.
    AccumulatedReloadStacks = areUsesWaiting ? std::exchange(GiftInUse.Reloads, 0) : 0;
    // Free traps go into use completely; GiftInUse already holds them, so clearing loses nothing.
    AccumulatedFreeTrapPlacements.Clear();
}

// ----------------------------------------------------------------------------------------- levels

int UserGameProfile::Level() const { return DataManager::CalcCurrentLevel(_exp); }

// Experience from former lives counts only once this life has reached the highest level; below it,
// the value comes back unchanged.
std::int64_t UserGameProfile::WithFormerLives(std::int64_t exp) const
{
    return DataManager::CalcCurrentLevel(exp) < GameConstants::MaxLevel ? exp
                                                                        : exp + AscensionAccEXP;
}

// Takes the cost of each level below the highest from the total. If MaxLevel were 3 and the steps
// cost 100 and 200, 350 experience would leave 50. Below the highest level the result is 0, never
// negative progress.
std::int64_t UserGameProfile::CalcOverGainEXP(std::int64_t exp) const
{
    if (DataManager::CalcCurrentLevel(exp) < GameConstants::MaxLevel)
        return 0;
    for (int level = 1; level < GameConstants::MaxLevel; ++level)
        if (const auto* data = DataManager::GetUserLevelData(level))
            exp -= data->EXPToNextLevel;
    return exp;
}

// Each level is worth one point, and mission rewards add to that.
int UserGameProfile::SkillPoint() const
{
    return Level() + PermanentBonusSkillPoint - Slot().Upgrade.CalcSpentSkillPoint();
}

// Counts afresh from the level, the stage records and the permanent bonus, so nothing has to be
// booked when a stage is won. Level 1 has its bonus counted too.
int UserGameProfile::CalcTotalGemCount() const
{
    int gems = PermanentBonusGem;
    for (int level = Level(); level >= 1; --level)
        if (const auto* data = DataManager::GetUserLevelData(level))
            gems += data->GemBonus;
    for (const auto& [stageID, info] : StageClearInfo)
        if (info.Gem >= 1)
        {
            // A known stage adds its own bonus once at least one gem was won there: 2 gems and a
            // bonus of 1 make 3. One that is known but not released adds nothing, not even the
            // gems in its record.
            const StageData* stage = DataManager::GetStageData(stageID);
            if (!stage)
                gems += info.Gem; // made from a map token, or no longer there
            else if (stage->Released)
                gems += info.Gem + stage->GemBonus;
        }
    return gems;
}

// These gems are the campaign's, and so are the levels they paid for, also while a run has its own.
int UserGameProfile::CalcRemainGemCount() const
{
    int gems = CalcTotalGemCount() - UnlockGems;
    for (TrapType trap : GameConstants::OrderedTrapList)
        gems -= UserUpgradeProfile::GemsForUpgradeLevel(trap,
                                                        ValueIn(Slot().Upgrade.UpgradeLevel, trap));
    return gems;
}

// Ascension moves the surplus of this life into AscensionAccEXP, so this sum, and with it the
// level, doesn't fall when a new life begins.
int UserGameProfile::CalcCurrentConquerorLevel() const
{
    return DataManager::CalcCurrentConquerorLevel(OverGainEXP() + AscensionAccEXP);
}
int UserGameProfile::RoguelikeConquerorLevel() const
{
    return DataManager::CalcRoguelikeConquerorLevel(RoguelikeConquerorEXP);
}

// Each skill level costs one point, so the sum of levels is what was spent: 12 points earned and
// skills at 3 and 4 leave 5.
int UserGameProfile::CalcRemainConquerorSkillPoint() const
{
    return ConquerorSkillPointsUpTo(CalcCurrentConquerorLevel()) -
           SumOf(Slot().Upgrade.ConquerorSkillLevel);
}
// Runs have their own experience and skills, but earn points by the same table as the campaign.
int UserGameProfile::CalcRemainRoguelikeConquerorSkillPoint() const
{
    return ConquerorSkillPointsUpTo(RoguelikeConquerorLevel()) -
           SumOf(Slot().Upgrade.RoguelikeConquerorSkillLevel);
}

void UserGameProfile::ApplyStageMissionReward(const StageMissionRewardData& reward)
{
    switch (reward.RewardType)
    {
    case StageMissionRewardType::TrapPermanentUpgrade:
        PermanentBonusUpgradeLevel[reward.TrapType] += reward.IntValue;
        break;
    case StageMissionRewardType::Gem:
        PermanentBonusGem += reward.IntValue;
        // The campaign holds a copy of the remaining gems, which has to be renewed after the bonus
        // has grown.
        Slot().Campaign.Gems = CalcRemainGemCount();
        break;
    case StageMissionRewardType::SkillPoint:
        PermanentBonusSkillPoint += reward.IntValue;
        break;
    case StageMissionRewardType::ItemQuantity:
    case StageMissionRewardType::ItemRarity:
    case StageMissionRewardType::GoldMultiplier:
    case StageMissionRewardType::ConsumableMastery:
        // These rewards are counted, whatever their IntValue. The bonus is found by the name of
        // the reward type and used without a check, so PermanentBonusType needs an enumerator of
        // the same name for each case above.
        ++PermanentBonuses[*FindValue<PermanentBonusType>(NameOf(reward.RewardType))];
        break;
    case StageMissionRewardType::ShopGold:
        Slot().World.EarnShopGold(reward.IntValue);
        break;
    default:
        break;
    }
}

// ---------------------------------------------------------------------------------------- unlocks

void UserGameProfile::UnlockTrap(TrapType type)
{
    if (Contains(UnlockedTrapTypes, type))
        return;
    UnlockedTrapTypes.push_back(type);
    Slot().Campaign.LastUnlockedTrap = type;
    std::erase(Slot().Campaign.PutAside, type); // it was only lent then
}

void UserGameProfile::UnlockConsumableTrap(ConsumableTrapType type)
{
    if (!Contains(UnlockedConsumableTrapTypes, type))
        UnlockedConsumableTrapTypes.push_back(type);
}

// The order of the questions matters: a run decides alone, even for an ascended player, and after
// an ascension every buildable trap except the two excluded ones is open without a look at the
// list. Only then do the list and the unlock condition count, and either is enough.
bool UserGameProfile::IsTrapUnlocked(TrapType type) const
{
    if (type == TrapType::DecorationBoulder || !DataManager::IsBuildable(type))
        return false;
    if (IsInRun())
        return Slot().Stage.Run.IsTrapUnlocked(type);
    if (DidAscended())
        return type != TrapType::Slot;
    const TrapData* trap = DataManager::GetTrapData(type);
    return Contains(UnlockedTrapTypes, type) ||
           (trap && trap->UnlockCondition && trap->UnlockCondition->IsUnlocked(Slot().Progress()));
}

// Outside a run this asks whether the trap's unlock condition names this very stage, not whether
// the player owns it. Without a stage the answer is false, even in a run.
bool UserGameProfile::IsTrapUnlocked(TrapType type, const StageData* stage) const
{
    if (!stage || !DataManager::IsBuildable(type))
        return false;
    if (IsInRun())
        return Slot().Stage.Run.IsTrapUnlocked(type);
    const TrapData* trap = DataManager::GetTrapData(type);
    return type != TrapType::Barricade && trap && trap->UnlockCondition &&
           trap->UnlockCondition->Stage == stage->UniqueID;
}

// Unlocks what won stages have made due and returns only the new ones, so a second call without
// further progress returns an empty list. Conditions that name no stage are left out.
std::vector<ConsumableTrapType> UserGameProfile::TakeConsumablesOfStages()
{
    std::vector<ConsumableTrapType> taken;
    for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
        if (const ConsumableTrapData* data = DataManager::GetConsumableTrapData(type);
            data && DataManager::IsBuildable(type) && data->UnlockCondition &&
            !data->UnlockCondition->Stage.empty() &&
            data->UnlockCondition->IsUnlocked(Slot().Progress()) &&
            !Contains(UnlockedConsumableTrapTypes, type))
        {
            UnlockConsumableTrap(type);
            taken.push_back(type);
        }
    return taken;
}

bool UserGameProfile::IsConsumableTrapUnlocked(ConsumableTrapType type) const
{
    if (!DataManager::IsBuildable(type))
        return false;
    if (IsInRun())
        return Contains(Slot().Belongings().ConsumableDeck, type);
    return !GameConstants::IsReleaseVersion || Contains(UnlockedConsumableTrapTypes, type);
}

// Includes what the stage lends, without unlocking it. In a run the result is empty.
std::vector<ConsumableTrapType> UserGameProfile::OfferedConsumables(const StageData* stage) const
{
    std::vector<ConsumableTrapType> offered;
    if (IsInRun())
        return offered;
    for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
    {
        const ConsumableTrapData* data = DataManager::GetConsumableTrapData(type);
        const bool isLent = stage && data && data->UnlockCondition &&
                            data->UnlockCondition->Stage == stage->UniqueID;
        if (data && DataManager::IsBuildable(type) && (isLent || IsConsumableTrapUnlocked(type)))
            offered.push_back(type);
    }
    // Makes the order follow the enumerators, independent of how the set is walked.
    std::ranges::sort(offered);
    return offered;
}

// No entry means not seen yet, so new tutorials need no preparation in the flags.
bool UserGameProfile::IsStandaloneTutorialAvailable(StandaloneTutorialType type) const
{
    const bool* wasSeen = StandaloneTutorialFlags.Find(type);
    return !wasSeen || !*wasSeen;
}

// The first match counts. The pointer leads into RandomStages, so it must not be kept across
// changes to that list, such as its clearing on ascension.
const RandomStageInfo* UserGameProfile::GetRandomStageInfoWithSeed(int seed) const
{
    const auto found = std::ranges::find(RandomStages, seed, &RandomStageInfo::RandomSeed);
    if (found != RandomStages.end())
        return &*found;
    LogInfo("[UserGameProfile] Could not find RandomStageInfo with matching seed: {}", seed);
    return nullptr;
}

void UserGameProfile::SetPreset(int slotIndex, GamePresetData preset)
{
    BuildDatas[slotIndex] = std::move(preset);
    Slot().Save();
}

// -------------------------------------------------------------------------------------- ascension

int UserGameProfile::AppliedAscensionCount() const
{
    return IsInRun() ? Slot().Stage.Run.Ascension : AscensionCount;
}

bool UserGameProfile::IsAscensionAvailableGeneral() const
{
    return GameConstants::CanAlwaysAscendDebug || IsStageCleared(GameConstants::Stage_Last);
}
// The last stage must be won each time, but the conqueror level is asked for only before the first
// ascension: at level 9 a newcomer has to wait, while an ascended player does not.
bool UserGameProfile::IsAscensionAvailable() const
{
    constexpr int LeastConquerorLevel = 10; // for the first time
    return GameConstants::CanAlwaysAscendDebug ||
           ((IsAscended() || CalcCurrentConquerorLevel() >= LeastConquerorLevel) &&
            IsAscensionAvailableGeneral());
}
// Stays available to those who ascended before, even while the new life hasn't yet met the
// conditions.
bool UserGameProfile::IsAscensionButtonAvailable() const
{
    return DidAscended() || IsAscensionAvailableGeneral();
}

int UserGameProfile::SpentAscensionUpgradePoint() const { return SumOf(AscensionUpgradeLevel); }

void UserGameProfile::EnsureAscensionUpgradeLevelKeys()
{
    for (const auto& [type, none] : ForAll<TrapType>(0))
        AscensionUpgradeLevel[type]; // a missing one begins at 0
}

int UserGameProfile::GetAscensionUpgradeLevel(TrapType type) const
{
    return ValueIn(AscensionUpgradeLevel, type);
}

// The staged levels replace the old ones and are not added: 3 stored and 4 staged give 4. The
// earned total can only grow here, so 12 stored and 10 passed in remain 12.
void UserGameProfile::ApplyAscensionUpgrades(const OrderedMap<TrapType, int>& stagedLevels,
                                             int earnedPointTotal)
{
    AscensionUpgradePoint = std::max(AscensionUpgradePoint, earnedPointTotal);
    // The loop visits only keys that exist, so without this a trap that has no entry would miss
    // its staged level.
    EnsureAscensionUpgradeLevelKeys();
    for (auto& [type, level] : AscensionUpgradeLevel)
        if (type != TrapType::Count)
            level = ValueIn(stagedLevels, type);
}

void UserGameProfile::Postprocess()
{
    Bounds::KeepAll(_exp, AscensionAccEXP, RoguelikeConquerorEXP, PermanentBonusGem, UnlockGems,
                    PermanentBonusSkillPoint, PermanentBonusUpgradeLevel, PermanentBonuses,
                    AscensionCount, AscensionStack, BestAscensionCount, AscensionUpgradePoint,
                    AscensionUpgradeLevel, AccumulatedBonusGold, AccumulatedReloadStacks,
                    AccumulatedFreeTrapPlacements, DailyBonusStreakCount, DailyBonusCycleNumber,
                    DailyBonusCurrentDay, RoguelikeRunsCompleted, RoguelikeMaxAscension);
    constexpr int LastDay = 28; // with a gift
    DailyBonusCurrentDay = std::min(DailyBonusCurrentDay, LastDay);
    for (auto* records : {&StageClearInfo, &CustomStageClearInfo})
        for (auto& [stage, record] : *records)
            Bounds::KeepAll(record.Gem, record.MaxEXP, record.MaxEndlessEXP, record.ClearCount,
                            record.TierBonus, record.ClearRunesHistory);
    for (auto& rune : RuneDifficultyInventory)
        if (rune)
            Bounds::Keep(rune->EXP);
    if (ProfileUUID.empty())
        ProfileUUID = System::NewUuid();
    EnsureAscensionUpgradeLevelKeys();
    if (UnlockedTrapTypes.empty())
        UnlockedTrapTypes = {TrapType::Dart, TrapType::Spike};
    // The inventory only grows here, with empty places, and it must do so before the missing runes
    // are added, since AddRuneItem needs room.
    if (RuneDifficultyInventory.size() < RuneInventorySize)
        RuneDifficultyInventory.resize(RuneInventorySize);
    for (DifficultyType rune : GameConstants::AllRunes)
        if (!GetDifficultyRuneItem(rune))
            AddRuneItem(RuneItem::GenerateDifficultyRune(rune));
}

// Starts a new life. What isn't reset here is carried over, such as the unlocked traps and the
// ascension upgrades.
void UserGameProfile::Ascension(int targetLevel)
{
    // Must come before the experience is set to 0, or the surplus would be lost for good.
    AscensionAccEXP += std::max<std::int64_t>(0, OverGainEXP());
    _exp = _lastEXP = 0;
    UnlockGems = 0;
    LastRewardedLevel = 0;

    // Of a stage, the new life remembers only that it was won, and how.
    OrderedMap<std::string, ::StageClearInfo> records;
    for (const auto& [stageID, old] : StageClearInfo)
    {
        // Any tier bonus shrinks to 1, so a former 3 and a former 1 look alike afterwards.
        if (old.TierBonus > 0)
            records[stageID].TierBonus = 1;
        // FirstCleared is asked as well because the gems are not copied: a stage won two lives ago
        // and not since would otherwise be forgotten. A stage that meets neither condition gets no
        // record at all.
        if (old.Gem > 0 || old.FirstCleared)
        {
            records[stageID].FirstCleared = true;
            // Missions from all former lives add up: bits 001 from before and 100 from this life
            // give 101.
            records[stageID].FirstMissionState = old.FirstMissionState | old.MissionState;
        }
    }
    StageClearInfo = std::move(records);
    CustomStageClearInfo.Clear();
    RandomStages.clear();
    // The runes before the first empty place stay with the player. If no place is empty, the
    // search ends at the end and nothing is filled.
    const auto gap =
        std::ranges::find_if(RuneDifficultyInventory, [](auto& rune) { return !rune; });
    std::fill(gap, RuneDifficultyInventory.end(), std::nullopt); // runes fill it without gaps
    StageDifficultyRunes.Clear();
    LastPlayedStageID.clear();
    LastClearedStageID.clear();

    // Relies on the nine memoirs being consecutive enumerators. Pages without an entry already
    // count as unseen, so none is created for them.
    for (int page = static_cast<int>(StandaloneTutorialType::Memoir1);
         page <= static_cast<int>(StandaloneTutorialType::Memoir9); ++page)
        if (bool* wasSeen = StandaloneTutorialFlags.Find(static_cast<StandaloneTutorialType>(page)))
            *wasSeen = false;
    UnlockedHeroes.clear();
    ClearPermanentBonuses();
    BuildDatas.Clear();
    RuneNotifyStates.Clear();

    // The target may be lower than before: going from 5 to 3 sets the count to 3, while the best
    // stays 5. AscensionStack counts the ascensions themselves, whatever their level.
    AscensionCount = targetLevel;
    BestAscensionCount = std::max(BestAscensionCount, targetLevel);
    ++AscensionStack;
}
