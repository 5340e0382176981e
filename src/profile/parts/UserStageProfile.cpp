#include "profile/parts/UserStageProfile.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/services/System.h"
#include "profile/CharmKey.h"
#include "profile/UserProfile.h"

#include <algorithm>

namespace
{
template <class T> void FillUp(std::vector<T>& deck, int size)
{
    if (std::ssize(deck) < size)
        deck.resize(static_cast<std::size_t>(size), T::Count);
}

// A newer version may have put kinds there that this one doesn't know.
template <class T> void RemoveUnknown(std::vector<T>& deck)
{
    std::ranges::replace_if(
        deck, [](T item) { return static_cast<int>(item) < 0 || item > T::Count; }, T::Count);
}

template <class T> void AddOnce(std::vector<T>& list, T item)
{
    if (!Contains(list, item))
        list.push_back(std::move(item));
}
} // namespace

void UserStageProfile::Describe(Fields& field)
{
    using Self = UserStageProfile;
    field("ConsumableDeck", &Self::ConsumableDeck);
    field("RoguelikeActiveCharms", &Self::RoguelikeActiveCharms);
    field("RoguelikeTrapLevels", &Self::RoguelikeTrapLevels);
    field("RoguelikeLastUnlockedTrapType", &Self::RoguelikeLastUnlockedTrapType);
    field("RoguelikeEquippedSigils", &Self::RoguelikeEquippedSigils);
    field("RoguelikeHeroSkillLevels", &Self::RoguelikeHeroSkillLevels);
    field("RoguelikeGold", &Self::RoguelikeGold);
    field("RoguelikeLife", &Self::RoguelikeLife);
    field("RoguelikeGem", &Self::RoguelikeGem);
    field("RoguelikeBonusGem", &Self::RoguelikeBonusGem);
    field("RoguelikeStartSeed", &Self::RoguelikeStartSeed);
    field("RoguelikeSeed", &Self::RoguelikeSeed);
    field("RoguelikeAscension", &Self::RoguelikeAscension);
    field("RoguelikeShopGold", &Self::RoguelikeShopGold);
    field("RoguelikeShopRerollCount", &Self::RoguelikeShopRerollCount);
    field("LastRoguelikeShopGoldSeenByPlayer", &Self::LastRoguelikeShopGoldSeenByPlayer);
    field("RoguelikeLastShopUpdate", &Self::RoguelikeLastShopUpdate);
    field("RoguelikeSelectedKit", &Self::RoguelikeSelectedKit);
    field("RoguelikeSelectedAnimaTrack", &Self::RoguelikeSelectedAnimaTrack);
    field("RelicItemLevels", &Self::RelicItemLevels);
    field("RelicItemCount", &Self::RelicItemCount);
    field("LastGetRelicIndex", &Self::LastGetRelicIndex);
    field("RelicItems", &Self::RelicItems);
    field("RoguelikeStageInfos", &Self::RoguelikeStageInfos);
    field("RoguelikeCleared", &Self::RoguelikeCleared);
    field("RoguelikePendingCommonRelicRewards", &Self::RoguelikePendingCommonRelicRewards);
    field("RoguelikeReceivedDefeatRelicThisRun", &Self::RoguelikeReceivedDefeatRelicThisRun);
    field("RoguelikeRunStartTimeTicks", &Self::RoguelikeRunStartTimeTicks);
    field("RoguelikeRunLogPending", &Self::RoguelikeRunLogPending);
    field("RoguelikeUnlockedItems", &Self::RoguelikeUnlockedItems);
    field("NormalDeck", &Self::NormalDeck);
    field("HeroUnit", &Self::HeroUnit);
    field("UnlockedHeroUnits", &Self::UnlockedHeroUnits);
    field("RoguelikeDeckSize", &Self::RoguelikeDeckSize);
    field("RoguelikeDeck", &Self::RoguelikeDeck);
    field("RoguelikeConsumableDeck", &Self::RoguelikeConsumableDeck);
    field("RoguelikeShopItemPurchaseCounts", &Self::RoguelikeShopItemPurchaseCounts);
    field("RoguelikeShopItems", &Self::RoguelikeShopItems);
    field("RoguelikeRerollCounts", &Self::RoguelikeRerollCounts);
    field.Computed<&Self::RelicCount>("RelicCount");
    field.Computed<&Self::RoguelikeStageCursor>("RoguelikeStageCursor");
    field.Computed<&Self::RoguelikeUnitBaseLevel>("RoguelikeUnitBaseLevel");
    field("RoguelikeTileInventory", &Self::RoguelikeTileInventory);
}

// ------------------------------------------------------------------------------------------ decks

int UserStageProfile::DeckSize() const
{
    if (IsRoguelikeMode)
        return RoguelikeDeckSize;
    constexpr int SizeOfTestVersion = 9;
    const BattleBonuses& bonuses = Slot().Bonuses;
    const int size = (GameConstants::IsReleaseVersion ? _deckSize : SizeOfTestVersion) +
                     Slot().World.GetShopItemPurchaseCount("TrapSlot") + bonuses.SlotSize;
    return std::max(1, std::min(size, bonuses.SlotSizeLimit));
}
void UserStageProfile::SetDeckSize(int size)
{
    if (!IsRoguelikeMode)
        _deckSize = size;
}

int UserStageProfile::ConsumableDeckSize() const
{
    if (IsRoguelikeMode)
        return 1;
    return !GameConstants::IsReleaseVersion || Slot().Game.DefeatBossFrog ? 2 : 1;
}

const std::vector<TrapType>& UserStageProfile::Deck() const { return Slot().Belongings().Deck; }
void UserStageProfile::SetDeck(std::vector<TrapType> deck)
{
    FillUp(deck, DeckSize());
    Slot().Belongings().Deck = std::move(deck);
}

const std::vector<ConsumableTrapType>& UserStageProfile::CurrentConsumableDeck() const
{
    return Slot().Belongings().ConsumableDeck;
}
void UserStageProfile::SetCurrentConsumableDeck(std::vector<ConsumableTrapType> deck)
{
    if (IsRoguelikeMode)
        FillUp(deck, ConsumableDeckSize());
    Slot().Belongings().ConsumableDeck = std::move(deck);
}

void UserStageProfile::AddTrap(TrapType type)
{
    auto& deck = Slot().Belongings().Deck;
    if (std::ssize(deck) < DeckSize())
        deck.push_back(type);
}
void UserStageProfile::RemoveTrap(TrapType type)
{
    auto& deck = Slot().Belongings().Deck;
    if (const auto place = std::ranges::find(deck, type); place != deck.end())
        deck.erase(place);
}
void UserStageProfile::ClearTrap() { Slot().Belongings().Deck.clear(); }

int UserStageProfile::GetConsumableIndex(ConsumableTrapType type) const
{
    const auto& deck = CurrentConsumableDeck();
    const auto place = std::ranges::find(deck, type);
    return place == deck.end() ? -1 : static_cast<int>(place - deck.begin());
}

bool UserStageProfile::IsHeroUnlocked(UnitType hero) const
{
    if (IsRoguelikeMode && hero == UnitType::Heroic_Necromancer)
        return GetRelicItemLevel("Common_WhisperingSkull") > 0;
    if (IsRoguelikeMode && hero == UnitType::Heroic_Fisherman)
        return GetRelicItemLevel("Common_AbyssalHook") > 0;
    return Slot().Game.DidAscended() || Contains(UnlockedHeroUnits, hero);
}

void UserStageProfile::UnlockHero(UnitType hero)
{
    UnlockedHeroUnits.push_back(hero);
    if (UnlockedHeroUnits.size() == 1)
        HeroUnit = hero;
}

std::vector<UserStageProfile::RuneInForce> UserStageProfile::RunesInForce() const
{
    const UserGameProfile& game = Slot().Game;
    const RoguelikeStageInfo* stage = CurrentRoguelikeStageInfo();
    const StageData* selected =
        UserProfile::SelectedStageData ? &*UserProfile::SelectedStageData : nullptr;
    const auto* runes = IsRoguelikeMode ? (stage ? &stage->DifficultyRunes : nullptr)
                        : selected      ? game.StageDifficultyRunes.Find(selected->UniqueID)
                                        : nullptr;
    std::vector<RuneInForce> inForce;
    if (runes)
        for (const auto& [type, level] : *runes)
            if (const RuneItem* rune = game.GetDifficultyRuneItem(type); rune && level != 0)
                inForce.push_back({rune, IsRoguelikeMode
                                             ? rune->GetEXPMultiplier(level)
                                             : game.GetEXPMultiplier(*rune, selected->UniqueID)});
    return inForce;
}

float UserStageProfile::CalcExpRatio() const
{
    float ratio = 1;
    for (const auto& [rune, bonus] : RunesInForce())
        ratio += bonus;
    return ratio;
}

int UserStageProfile::ActivatedRuneCount() const
{
    return static_cast<int>(std::ranges::count_if(RunesInForce(), [](const RuneInForce& each) {
        return each.Rune->DifficultyType != DifficultyType::Breeze;
    }));
}

// ---------------------------------------------------------------------------------------- history

void UserStageProfile::StartNewRoguelikeRunLog()
{
    RoguelikeRunStartTimeTicks = UtcTime::Now().Ticks;
    RoguelikeRunLogPending = true;
}

void UserStageProfile::EnsureRoguelikeRunLogActive()
{
    RoguelikeRunLogPending = true;
    if (RoguelikeRunStartTimeTicks == 0)
        RoguelikeRunStartTimeTicks = UtcTime::Now().Ticks;
}

void UserStageProfile::RecordRoguelikeRunLog()
{
    if (!RoguelikeRunLogPending)
        return;
    const UtcTime now = UtcTime::Now();

    RoguelikeRunLogEntry entry;
    entry.StartTimeUtc = RoguelikeRunStartTimeTicks < 1 ? now : UtcTime{RoguelikeRunStartTimeTicks};
    entry.GameVersion = System::Version;
    entry.KitIndex = RoguelikeSelectedKit;
    entry.DurationSeconds = now.SecondsSince(entry.StartTimeUtc);
    entry.TotalStages = StageCount;
    entry.Victory = RoguelikeCleared;
    for (const RoguelikeStageInfo& stage : RoguelikeStageInfos)
    {
        entry.ClearedStages += stage.IsCleared();
        entry.StageResults.push_back({stage});
    }
    entry.CollectedTraps = RoguelikeTrapLevels.Keys();
    for (const RelicItem& relic : RelicItems)
        AddOnce(entry.CollectedRelics, relic.Index());
    for (const std::string& key : RoguelikeUnlockedItems.All())
    {
        const auto charm = CharmKey::Parse(key);
        if (charm && DataManager::GetTrapCharmData(charm->Trap, charm->Index))
            AddOnce(entry.CollectedCharms,
                    std::string(NameOf(charm->Trap)) + ':' + std::to_string(charm->Index));
        else
            AddOnce(entry.CollectedSigils, key);
    }
    entry.TotalGems = RoguelikeGem;
    RoguelikeScore score(Slot(), RoguelikeCleared);
    entry.TotalScore = score.Total;
    entry.ScoreDetails = std::move(score.Items);

    _runLogs.push_back(entry);
    if (Slot().CanSave())
        RoguelikeRunLog::Append(GetRunLogPath(Slot().SlotIndex()), entry);
    RoguelikeRunLogPending = false;
    RoguelikeRunStartTimeTicks = 0;
}

void UserStageProfile::LoadRunLogsFromFile(int slotIndex)
{
    _runLogs = LoadRunLogsFromFileStatic(slotIndex < 0 ? Slot().SlotIndex() : slotIndex);
}

RoguelikeRunLog::Entries UserStageProfile::LoadRunLogsFromFileStatic(int slotIndex)
{
    return slotIndex < 0 ? RoguelikeRunLog::Entries{}
                         : RoguelikeRunLog::Load(GetRunLogPath(slotIndex));
}

RoguelikeRunLog::Path UserStageProfile::GetRunLogPath(int slotIndex)
{
    return RoguelikeRunLog::PathBeside(UserProfile::GetSavePath(slotIndex));
}

std::optional<std::string> UserStageProfile::GetRunLogString(int slotIndex) const
{
    if (slotIndex < 0)
        slotIndex = Slot().SlotIndex();
    return slotIndex < 0 ? std::nullopt : RoguelikeRunLog::Text(GetRunLogPath(slotIndex));
}

// -------------------------------------------------------------------------------------- beginning

void UserStageProfile::Postprocess()
{
    RemoveUnknown(NormalDeck);
    RemoveUnknown(RoguelikeDeck);
    RemoveUnknown(ConsumableDeck);
    RemoveUnknown(RoguelikeConsumableDeck);
    auto& consumables = Slot().Belongings().ConsumableDeck;
    FillUp(consumables, GameConstants::ConsumableSlotSize);
    if (consumables[1] == consumables[0])
        consumables[1] = ConsumableTrapType::Count;
    std::ranges::replace(Slot().Belongings().Deck, TrapType::DecorationBoulder, TrapType::Count);

    // A run that was left in the middle of a stage goes on, and so does its record.
    if (!RoguelikeRunLogPending &&
        std::ranges::any_of(RoguelikeStageInfos, [](const RoguelikeStageInfo& stage) {
            return !stage.IsCleared() && !stage.IsDefeated;
        }))
        EnsureRoguelikeRunLogActive();

    // Greater numbers were typed into the save. One by one, they would keep the game busy for long.
    constexpr int LargestDeck = 100, MostOwedRelics = 100;
    RoguelikeDeckSize = std::min(RoguelikeDeckSize, LargestDeck);
    RoguelikePendingCommonRelicRewards =
        std::clamp(RoguelikePendingCommonRelicRewards, 0, MostOwedRelics);
}

void UserStageProfile::Ascension()
{
    Slot().Belongings().ConsumableDeck.clear();
    NormalDeck.clear();
    HeroUnit = UnitType::Count;
    TrapInstallInfos.clear();
    PortalInstallInfos.clear();
    IsEndless = false;
}
