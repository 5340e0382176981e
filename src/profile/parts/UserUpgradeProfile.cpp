/*
 * Works out how strong traps, consumables and the scalable upgrades are, and which traits, charms,
 * sigils, runes and hidden stages are open. Many methods first ask IsInRun: in a run trap levels,
 * charms and sigils come from Slot().Stage.Run, outside it from the tables here together with the
 * slot's progress and bonuses. GetRealUpgradeLevel leaves out what bonuses and the battle change,
 * which GetUpgradeLevel puts on top. Unlocks made by hand share one set of strings,
 * ManuallyUnlockedItems, so each kind needs its own form of key. After reading, CompleteTables
 * brings the tables to the length that lookups by index count on.
 */
#include "profile/parts/UserUpgradeProfile.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/ProgressData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/progress/UserLevelData.h"
#include "data/stages/StageData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/core/Missing.h"
#include "profile/Belongings.h"
#include "profile/CharmKey.h"
#include "profile/SumOfPrices.h"
#include "profile/UserProfile.h"
#include "profile/parts/Bounds.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

namespace
{
constexpr int TraitTiers = 3;

// The prefixes keep runes and stages apart from sigils and charms in the one set they share. The
// keys are saved with it, so another prefix would no longer find what was unlocked before.
std::string RuneKey(DifficultyType type) { return "Rune_" + std::string(NameOf(type)); }
std::string StageKey(std::string_view stageID) { return "Stage_" + std::string(stageID); }

bool IsHiddenStage(std::string_view stageID)
{
    const StageData* stage = DataManager::GetStageData(stageID);
    return stage && stage->MustBeFound();
}

// A trap without data has no charms, so the loops that run up to this count simply do nothing for
// it.
int CharmCount(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    return trap ? static_cast<int>(trap->CharmDatas.size()) : 0;
}
} // namespace

void UserUpgradeProfile::Describe(Fields& field)
{
    using Self = UserUpgradeProfile;
    field("UpgradeLevel", &Self::UpgradeLevel);
    field("TraitSelections", &Self::TraitSelections);
    field("ConsumableMasteryLevel", &Self::ConsumableMasteryLevel);
    field("ScalableUpgradeLevel", &Self::ScalableUpgradeLevel);
    field("SkillMasteryLevel", &Self::SkillMasteryLevel);
    field("ConquerorSkillLevel", &Self::ConquerorSkillLevel);
    field("RoguelikeConquerorSkillLevel", &Self::RoguelikeConquerorSkillLevel);
    field("HistoricalMaxUpgradeLevels", &Self::HistoricalMaxUpgradeLevels);
    field("ManuallyUnlockedItems", &Self::ManuallyUnlockedItems);
    field("AdditionalSigilPoints", &Self::AdditionalSigilPoints);
}

void UserUpgradeProfile::CompleteTables()
{
    Bounds::KeepAll(UpgradeLevel, ConsumableMasteryLevel, ScalableUpgradeLevel, SkillMasteryLevel,
                    ConquerorSkillLevel, RoguelikeConquerorSkillLevel, HistoricalMaxUpgradeLevels,
                    AdditionalSigilPoints);
    // Rows only grow here and are never cut, so longer rows that were read keep their levels.
    for (auto& [tree, levels] : SkillMasteryLevel)
        levels.resize(std::max(levels.size(), LevelsPerTree));
    // New places start at 1, the level that ResetUpgradeLevel gives. The getters index this table
    // without a check of their own, so it must not stay shorter than the slots.
    ConsumableMasteryLevel.resize(
        std::max<std::size_t>(ConsumableMasteryLevel.size(), GameConstants::ConsumableSlotSize), 1);
}

// The historical levels are filled here because Ascension does not touch them: they outlast it,
// and so does ManuallyUnlockedItems.
UserUpgradeProfile::UserUpgradeProfile() : HistoricalMaxUpgradeLevels(ForAll<TrapType>(1))
{
    Ascension();
}

void UserUpgradeProfile::Ascension()
{
    ResetUpgradeLevel();
    for (const TrapType trap : AllOf<TrapType>())
        TraitSelections[trap].assign(TraitTiers, 0);
    ResetSkillTrees();
    ConquerorSkillLevel.Clear();
    AdditionalSigilPoints = 0;
}

// Points in what does nothing in a run come back.
void UserUpgradeProfile::Postprocess()
{
    // The loop goes over the skill data and not over the table it removes from, so removing does
    // not disturb it.
    for (const auto& [name, skill] : DataManager::GetConquerorSkillDatas())
        if (!skill.IsForRuns)
            RoguelikeConquerorSkillLevel.Remove(name);
}

// ---------------------------------------------------------------------------------------- mastery

int UserUpgradeProfile::GetUpgradeLevel(TrapType type) const
{
    // The first answer that applies wins: the run's level, then the level forced while a map is
    // edited, then the bought level with its bonuses. Battle effects are applied to the last of
    // these alone.
    const UserProfile& slot = Slot();
    if (IsInRun())
        return slot.Stage.Run.GetTrapLevel(type);
    if (!UserProfile::EditingMapName.empty() && UserProfile::ForceMasteryLevel != 0)
        return UserProfile::ForceMasteryLevel;

    const int level = GetRealUpgradeLevel(type) + GetBonusLevel(type);
    const BattleBonuses& battle = slot.Bonuses;
    // Leaving here for Count and beyond also keeps the index into TrapMasteryBonus within the real
    // traps.
    if (!battle.IsBattle || type >= TrapType::Count)
        return level;
    // An entry in NewTrapLevels replaces the whole sum. Without one, a bought level of 10, a
    // permanent bonus of 2 and a battle bonus of 3 make 15, to which the MasteryLevel modifier is
    // then applied.
    const int base = ValueIn(battle.NewTrapLevels, type,
                             level + battle.TrapMasteryBonus[static_cast<std::size_t>(type)]);
    return std::max(1, battle.MasteryLevel.ApplyAsInt(static_cast<float>(base)));
}

int UserUpgradeProfile::GetBonusLevel(TrapType type) const
{
    return IsInRun() ? 0 : ValueIn(Slot().Game.PermanentBonusUpgradeLevel, type);
}

int UserUpgradeProfile::GetRealUpgradeLevel(TrapType type) const
{
    return IsInRun() ? Slot().Stage.Run.GetTrapLevel(type) : ValueIn(UpgradeLevel, type, 1);
}

void UserUpgradeProfile::SetUpgradeLevel(TrapType type, int value)
{
    if (IsInRun())
    {
        // In a run a locked trap keeps its level, and neither the bought level nor the historical
        // one is touched.
        if (Slot().Stage.Run.IsTrapUnlocked(type))
            Slot().Stage.Run.SetTrapLevel(type, value);
        return;
    }
    UpgradeLevel[type] = value;
    UpdateHistoricalMaxUpgradeLevel(type, value);
}

void UserUpgradeProfile::UpdateHistoricalMaxUpgradeLevel(TrapType type, int level)
{
    // The record only rises: after 7, setting the trap back to 1 leaves 7.
    if (!HistoricalMaxUpgradeLevels.Contains(type) || HistoricalMaxUpgradeLevels[type] < level)
        HistoricalMaxUpgradeLevels[type] = level;
}
int UserUpgradeProfile::GetHistoricalMaxUpgradeLevel(TrapType type) const
{
    return ValueIn(HistoricalMaxUpgradeLevels, type, 1);
}

int UserUpgradeProfile::GetTierLevel(int masteryLevel)
{
    // The division drops the remainder, so a tier starts exactly at a multiple of LevelsPerTier,
    // and one level less still belongs to the tier before.
    return std::clamp(masteryLevel / UpgradeGroupData::LevelsPerTier, 0,
                      GameConstants::TrapLastTier);
}

void UserUpgradeProfile::ResetUpgradeLevel()
{
    UpgradeLevel = ForAll<TrapType>(1);
    ConsumableMasteryLevel.assign(GameConstants::ConsumableSlotSize, 1);
    ScalableUpgradeLevel.Clear();
    ScalableUpgradeLevel[ScalableUpgradeType::LifeBonus] = 1;
    ScalableUpgradeLevel[ScalableUpgradeType::GoldBonus] = 1;
}

int UserUpgradeProfile::GemsForUpgradeLevel(TrapType type, int level)
{
    const auto* group = DataManager::GetUpgradeGroupData(type);
    return !group
               ? 0
               : SumOfPrices(1, level, [=](int from) { return group->GetUpgradeGemPrice(from); });
}

int UserUpgradeProfile::CalcSpentGemCount() const
{
    // Nothing is kept on what was paid: the sum is made anew from the present levels. Each sum
    // starts at 1, the level that ResetUpgradeLevel hands out.
    int gems = 0;
    for (const TrapType trap : AllOf<TrapType>())
        gems += GemsForUpgradeLevel(trap, GetRealUpgradeLevel(trap));
    // All places in the deck are priced by the Snare's group, since the levels belong to places
    // and not to kinds of consumable.
    if (const auto* group = DataManager::GetConsumableUpgradeGroupData(ConsumableTrapType::Snare))
        for (int level : ConsumableMasteryLevel)
            gems += SumOfPrices(1, level, [=](int from) { return group->GetPrice(from); });
    for (auto type : {ScalableUpgradeType::LifeBonus, ScalableUpgradeType::GoldBonus})
        if (DataManager::GetScalableUpgradeData(type))
            gems += SumOfPrices(1, GetRealUpgradeLevel(type), ScalableUpgradeData::GetPrice);
    return gems;
}

int UserUpgradeProfile::GetUpgradeLevel(ConsumableTrapType) const
{
    // The kind makes no difference. In a run the cursor sets the level: at 0 the product is 0 and
    // is raised to 1, at 3 it is 15, as far as MaxLevel allows.
    constexpr int LevelsPerStage = 5;
    const int level =
        IsInRun() ? LevelsPerStage * Slot().Stage.Run.StageCursor() : Slot().Game.Level();
    return std::clamp(level, 1, GameConstants::MaxLevel);
}

std::size_t UserUpgradeProfile::ConsumableSlotOf(ConsumableTrapType type) const
{
    // Whatever has no place within the deck falls back to place 0 and so shares the level of the
    // first one.
    const int place = Slot().Stage.GetConsumableIndex(type);
    return place > 0 && place < Slot().Stage.ConsumableDeckSize() ? static_cast<std::size_t>(place)
                                                                  : 0;
}

int UserUpgradeProfile::GetRealUpgradeLevel(ConsumableTrapType type) const
{
    return IsInRun() ? 1 : ConsumableMasteryLevel[ConsumableSlotOf(type)];
}
void UserUpgradeProfile::SetUpgradeLevel(ConsumableTrapType type, int value)
{
    ConsumableMasteryLevel[ConsumableSlotOf(type)] = value;
}
int UserUpgradeProfile::GetUpgradeLevel(ScalableUpgradeType type) const
{
    const int level = GetRealUpgradeLevel(type);
    const BattleBonuses& battle = Slot().Bonuses;
    return battle.IsBattle ? std::max(1, battle.MasteryLevel.ApplyAsInt(static_cast<float>(level)))
                           : level;
}
int UserUpgradeProfile::GetRealUpgradeLevel(ScalableUpgradeType type) const
{
    return ValueIn(ScalableUpgradeLevel, type, 1);
}

// ------------------------------------------------------------------------------ traits and charms

int UserUpgradeProfile::GetSelectedTrait(TrapType type, int traitTier) const
{
    // A run holds rows only for traps whose traits were changed in it, so a trap without one shows
    // the campaign's choice. A tier outside the row reads as 0.
    const auto* traits = IsInRun() ? Slot().Stage.Run.TraitSelections.Find(type) : nullptr;
    if (!traits)
        traits = TraitSelections.Find(type);
    return traits && traitTier >= 0 && traitTier < std::ssize(*traits)
               ? (*traits)[static_cast<std::size_t>(traitTier)]
               : 0;
}

void UserUpgradeProfile::SetSelectedTrait(TrapType type, int traitTier, int value)
{
    if (type == TrapType::Count || traitTier < 0 || traitTier >= TraitTiers)
        return;
    auto& selections = IsInRun() ? Slot().Stage.Run.TraitSelections : TraitSelections;
    // The first change in a run starts from a copy of the campaign's row, because a row in the run
    // hides the campaign's entirely. With {1, 0, 2} there, setting tier 1 to 1 gives the run {1,
    // 1, 2}; the campaign keeps its own.
    if (!selections.Contains(type))
        selections[type] = ValueIn(TraitSelections, type);
    auto& traits = selections[type];
    traits.resize(std::max<std::size_t>(traits.size(), TraitTiers));
    traits[static_cast<std::size_t>(traitTier)] = value;
}

int UserUpgradeProfile::GetActiveCharm(TrapType trapType) const
{
    return ValueIn(Slot().Belongings().ActiveCharms, trapType, -1);
}

void UserUpgradeProfile::SetActiveCharm(TrapType trapType, int index)
{
    // Outside a run only the upper end is checked, so -1 passes and takes the charm off. The entry
    // stays in the table, which GetTrapsWithAvailableCharm relies on.
    if (IsInRun())
        Slot().Stage.Run.SetActiveCharm(trapType, index);
    else if (index < CharmCount(trapType) && CharmCount(trapType) > 0)
        Slot().Campaign.ActiveCharms[trapType] = index;
}

bool UserUpgradeProfile::HasUnlockedCharm(TrapType trapType, int charmIndex) const
{
    // The charm must exist in the data even if its key was unlocked by hand. Otherwise either way
    // is enough: the key in the set or the charm's own condition on progress.
    const CharmData* charm = DataManager::GetTrapCharmData(trapType, charmIndex);
    return charm && (ManuallyUnlockedItems.Contains(CharmKey{trapType, charmIndex}.Text()) ||
                     charm->IsUnlocked(Slot().Progress()));
}

bool UserUpgradeProfile::IsCharmUnlocked(TrapType trapType, int charmIndex) const
{
    return IsInRun() ? Slot().Stage.Run.IsCharmUnlocked(trapType, charmIndex)
                     : HasUnlockedCharm(trapType, charmIndex);
}

void UserUpgradeProfile::UnlockCharm(TrapType trapType, int charmIndex)
{
    if (IsInRun())
        return;
    ManuallyUnlockedItems.Add(CharmKey{trapType, charmIndex}.Text());
    // The first charm is put on at once; one that is already worn stays.
    if (GetActiveCharm(trapType) < 0)
        SetActiveCharm(trapType, charmIndex);
}

bool UserUpgradeProfile::CheckSomeCharmUnlocked(TrapType trapType) const
{
    for (int charm = 0; charm < CharmCount(trapType); ++charm)
        if (HasUnlockedCharm(trapType, charm))
            return true;
    return false;
}
bool UserUpgradeProfile::CheckAllCharmUnlocked(TrapType trapType) const
{
    for (int charm = 0; charm < CharmCount(trapType); ++charm)
        if (!HasUnlockedCharm(trapType, charm))
            return false;
    // For a trap without charms the loop finds nothing locked, yet the answer is false.
    return CharmCount(trapType) > 0;
}

std::vector<TrapType> UserUpgradeProfile::GetTrapsWithAvailableCharm() const
{
    std::vector<TrapType> traps;
    // Find asks for an entry, whatever its value: a trap whose charm was taken off holds -1 and is
    // not listed again.
    for (TrapType trap : GameConstants::OrderedTrapList)
        if (Slot().Game.IsTrapUnlocked(trap) && !Slot().Campaign.ActiveCharms.Find(trap) &&
            CheckSomeCharmUnlocked(trap))
            traps.push_back(trap);
    return traps;
}

// ----------------------------------------------------------------- sigils, runes and hidden stages

void UserUpgradeProfile::UnlockSigil(std::string_view sigil)
{
    if (!IsInRun())
        ManuallyUnlockedItems.Add(sigil);
}

bool UserUpgradeProfile::IsSigilUnlocked(std::string_view sigil) const
{
    // An unknown name is noted and then still goes through the normal test.
    if (!DataManager::GetSigilData(sigil))
        Missing::Note("sigil", sigil);
    return IsInRun() ? Slot().Stage.Run.IsSigilUnlocked(sigil) : Contains(UnlockedSigils(), sigil);
}

std::vector<std::string> UserUpgradeProfile::UnlockedSigils() const
{
    std::vector<std::string> sigils;
    for (const auto& [name, data] : DataManager::GetSigilDatas())
        if (IsInRun() ? Slot().Stage.Run.IsSigilUnlocked(name) : data.IsUnlocked(Slot().Progress()))
            sigils.push_back(name);
    if (!IsInRun())
        for (std::string& item : ManuallyUnlockedItems.All())
            if (DataManager::GetSigilData(item))
                sigils.push_back(std::move(item));
    return sigils;
}

int UserUpgradeProfile::SigilPoints() const
{
    if (IsInRun())
        return RoguelikeRun::SigilPoints;
    constexpr int Most = 100; // more than all sigils take; each is shown
    const UserLevelData* level = DataManager::GetUserLevelData(Slot().Game.Level());
    // Three sources add up: 2 additional points, 1 purchase and 4 from the level give 7. A level
    // without data adds 0, and the result is at least 1.
    return std::clamp(AdditionalSigilPoints + Slot().World.GetShopItemPurchaseCount("SigilSlot") +
                          (level ? level->SigilCount : 0),
                      1, Most);
}

int UserUpgradeProfile::GetEmptySigilSockets() const
{
    int sockets = SigilPoints();
    for (const std::string& name : Slot().Belongings().EquippedSigils)
    {
        const SigilData* sigil = DataManager::GetSigilData(name);
        // An unknown sigil still takes one socket, and a negative cost counts as 0. Of 5 sockets,
        // one sigil of cost 2 and one unknown leave 2.
        sockets -= sigil ? std::max(0, sigil->Cost) : 1;
    }
    return std::max(0, sockets);
}

void UserUpgradeProfile::SetSigil(std::string_view sigil)
{
    auto& equipped = Slot().Belongings().EquippedSigils;
    if (DataManager::GetSigilData(sigil) && IsSigilUnlocked(sigil) && !Contains(equipped, sigil))
        equipped.emplace_back(sigil);
}

void UserUpgradeProfile::TakeOutMisfits()
{
    // The list is emptied first and refilled in its old order, so each sigil is measured against
    // what those before it left. With 3 sockets and costs 2, 2 and 1, the first and the third
    // stay. SetSigil turns away the locked and the repeated.
    const std::vector<std::string> stored = std::exchange(Slot().Belongings().EquippedSigils, {});
    for (const std::string& name : stored)
        if (const SigilData* sigil = DataManager::GetSigilData(name);
            sigil && sigil->Cost > 0 && sigil->Cost <= GetEmptySigilSockets())
            SetSigil(name);
}

void UserUpgradeProfile::UnlockRune(DifficultyType type)
{
    if (!IsInRun())
        ManuallyUnlockedItems.Add(RuneKey(type));
}
bool UserUpgradeProfile::IsRuneManuallyUnlocked(DifficultyType type) const
{
    return ManuallyUnlockedItems.Contains(RuneKey(type));
}

void UserUpgradeProfile::UnlockHiddenStage(std::string_view stageID)
{
    if (!IsInRun() && IsHiddenStage(stageID))
        ManuallyUnlockedItems.Add(StageKey(stageID));
}
bool UserUpgradeProfile::IsHiddenStageUnlocked(std::string_view stageID) const
{
    // False also comes back for a stage that is unknown or not hidden at all, so it does not by
    // itself mean that the stage is locked.
    return IsHiddenStage(stageID) && ManuallyUnlockedItems.Contains(StageKey(stageID));
}
