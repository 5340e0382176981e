/*
 * Answers what a player may take into battle and writes finished runs into a history. Run.IsOn
 * splits much of it: while it is set, deck sizes, heroes and runes come from the run, otherwise
 * from the campaign's level, purchases and unlocks. Decks themselves live in the slot's
 * Belongings, so the setters here write there. A run's log goes from StartNewRoguelikeRunLog or
 * EnsureRoguelikeRunLogActive to RecordRoguelikeRunLog, joined by a pending flag and a start time
 * that are both saved. Postprocess has to follow each reading, since it brings loaded values into
 * the ranges that the rest relies on.
 */
#include "profile/parts/UserStageProfile.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageData.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/services/System.h"
#include "profile/Belongings.h"
#include "profile/CharmKey.h"
#include "profile/UserProfile.h"
#include "profile/parts/Bounds.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"

#include <algorithm>

namespace
{
// T::Count stands for an empty place. A deck that is longer already keeps its length, so nothing
// the player chose is cut off here.
template <class T> void FillUp(std::vector<T>& deck, int size)
{
    if (std::ssize(deck) < size)
        deck.resize(static_cast<std::size_t>(size), T::Count);
}

// A newer version may have put kinds there that this one doesn't know.
template <IsEnumeration T> void RemoveUnknown(T& item)
{
    // Count itself passes, as it marks an empty place; whatever lies outside 0 to Count becomes
    // empty too.
    if (static_cast<int>(item) < 0 || item > T::Count)
        item = T::Count;
}
// Unknown kinds are blanked and not erased, so the others keep their places on the belt.
template <class T> void RemoveUnknown(std::vector<T>& deck)
{
    for (T& item : deck)
        RemoveUnknown(item);
}

template <class T> void AddOnce(std::vector<T>& list, T item)
{
    if (!Contains(list, item))
        list.push_back(std::move(item));
}
} // namespace

// _deckSize isn't among the fields: after a reading it has its default of 5 until SetDeckSize is
// called. Changing one of these keys would lose what existing files hold under it.
void UserStageProfile::Describe(Fields& field)
{
    using Self = UserStageProfile;
    field.Inside(&Self::Run, RoguelikeRun::Describe);
    field("RoguelikeRunStartTimeTicks", &Self::RoguelikeRunStartTimeTicks);
    field("RoguelikeRunLogPending", &Self::RoguelikeRunLogPending);
    field("HeroUnit", &Self::HeroUnit);
    field("UnlockedHeroUnits", &Self::UnlockedHeroUnits);
}

// ------------------------------------------------------------------------------------------ decks

int UserStageProfile::DeckSize() const
{
    if (Run.IsOn)
        return Run.DeckSize;
    constexpr int SizeOfTestVersion = 9;
    const BattleBonuses& bonuses = Slot().Bonuses;
    // Base, bought slots and bonus are added first and limited afterwards: 5 + 2 + 1 makes 8, and
    // a limit of 7 leaves 7. The outer max keeps one place even if a rune pushes the limit to 0;
    // std::clamp would be undefined with a limit below its lower bound.
    const int size = (GameConstants::IsReleaseVersion ? _deckSize : SizeOfTestVersion) +
                     Slot().World.GetShopItemPurchaseCount("TrapSlot") + bonuses.SlotSize;
    return std::max(1, std::min(size, DeckSizeLimit()));
}

// A rune may make a battle's belt shorter still.
int UserStageProfile::DeckSizeLimit() const
{
    return std::min(Slot().Bonuses.SlotSizeLimit,
                    GameConstants::MostPlacesOnBelt(Slot().Game.AppliedAscensionCount()));
}

void UserStageProfile::SetDeckSize(int size)
{
    // During a run the new size is dropped, not kept for later, so it has to be set again once the
    // run is over.
    if (!Run.IsOn)
        _deckSize = size;
}

int UserStageProfile::ConsumableDeckSize() const
{
    if (Run.IsOn)
        return 1;
    // The condition reads as (not a release, or the boss is beaten) ? 2 : 1.
    return !GameConstants::IsReleaseVersion || Slot().Game.DefeatBossFrog ? 2 : 1;
}

const std::vector<TrapType>& UserStageProfile::Deck() const { return Slot().Belongings().Deck; }
void UserStageProfile::SetDeck(std::vector<TrapType> deck)
{
    // It only fills up: a deck that is longer than DeckSize() is stored as it is.
    FillUp(deck, DeckSize());
    Slot().Belongings().Deck = std::move(deck);
}

const std::vector<ConsumableTrapType>& UserStageProfile::CurrentConsumableDeck() const
{
    return Slot().Belongings().ConsumableDeck;
}
void UserStageProfile::SetCurrentConsumableDeck(std::vector<ConsumableTrapType> deck)
{
    // Only a run's deck is filled up here, to its single place. Outside a run the deck is stored
    // with the length it came with, so readers can't count on a second place.
    if (Run.IsOn)
        FillUp(deck, ConsumableDeckSize());
    Slot().Belongings().ConsumableDeck = std::move(deck);
}

void UserStageProfile::AddTrap(TrapType type)
{
    auto& deck = Slot().Belongings().Deck;
    if (Contains(deck, type)) // a stage has lent it to him before
        return;
    // The first empty place is taken before the belt grows, so other traps don't move. With no
    // empty place and DeckSize() reached, the trap is left out without a word to the caller.
    if (const auto free = std::ranges::find(deck, TrapType::Count); free != deck.end())
        *free = type;
    else if (std::ssize(deck) < DeckSize())
        deck.push_back(type);
}

int UserStageProfile::GetConsumableIndex(ConsumableTrapType type) const
{
    const auto& deck = CurrentConsumableDeck();
    // Asked for Count, it finds the first empty place.
    const auto place = std::ranges::find(deck, type);
    return place == deck.end() ? -1 : static_cast<int>(place - deck.begin());
}

bool UserStageProfile::IsHeroUnlocked(UnitType hero) const
{
    // In a run these two heroes depend on their relics alone, even if the campaign has unlocked
    // them. Any other hero falls through to the campaign's rule below, where one ascension opens
    // them all.
    if (Run.IsOn && hero == UnitType::Heroic_Necromancer)
        return Run.GetRelicItemLevel("Common_WhisperingSkull") > 0;
    if (Run.IsOn && hero == UnitType::Heroic_Fisherman)
        return Run.GetRelicItemLevel("Common_AbyssalHook") > 0;
    return Slot().Game.DidAscended() || Contains(UnlockedHeroUnits, hero);
}

// Who goes along already may stay.
bool UserStageProfile::MayChooseHero(UnitType hero) const
{
    // HeroUnit is the campaign's choice, so it gives no right to a hero during a run.
    return IsHeroUnlocked(hero) || (!Run.IsOn && hero == HeroUnit);
}

UnitType UserStageProfile::ChooseHero()
{
    if (Run.IsOn)
    {
        // The order decides when both relics are owned: the Fisherman goes first.
        for (const UnitType hero : {UnitType::Heroic_Fisherman, UnitType::Heroic_Necromancer})
            if (IsHeroUnlocked(hero))
                return hero;
        return NoUnit;
    }
    if (HeroUnit != NoUnit && IsHeroUnlocked(HeroUnit))
        return HeroUnit;
    // After an ascension every hero counts as unlocked, so this is reached then only with no hero
    // chosen. The assignment inside the expression is meant: the Necromancer becomes the stored
    // choice as well. Without an ascension HeroUnit stays untouched and nobody comes along.
    return Slot().Game.DidAscended() ? HeroUnit = UnitType::Heroic_Necromancer : NoUnit;
}

void UserStageProfile::KeepHero(UnitType hero)
{
    if (!Run.IsOn)
        HeroUnit = hero;
}

void UserStageProfile::UnlockHero(UnitType hero)
{
    UnlockedHeroUnits.push_back(hero);
    // The first hero is chosen at once; later ones leave the player's choice alone.
    if (UnlockedHeroUnits.size() == 1)
        HeroUnit = hero;
}

static std::string SelectedStage()
{
    const auto& stage = UserProfile::SelectedStageData;
    return stage ? stage->UniqueID : "";
}

std::vector<UserStageProfile::RuneInForce> UserStageProfile::RunesInForce() const
{
    return RunesInForce(SelectedStage());
}

// In a run stageID is ignored and the run's current stage counts; if there is none, the list is
// empty. Runes at level 0 and those without data are left out, so Data is never null in the
// result.
std::vector<UserStageProfile::RuneInForce>
UserStageProfile::RunesInForce(std::string_view stageID) const
{
    std::vector<RuneInForce> inForce;
    const auto add = [&inForce](DifficultyType type, int level, float bonus) {
        if (const DifficultyData* data = DataManager::GetDifficultyData(type))
            inForce.push_back({data, level, bonus});
    };
    const UserGameProfile& game = Slot().Game;
    if (Run.IsOn)
    {
        if (const RoguelikeStageInfo* stage = Run.CurrentStageInfo())
            for (const auto& [type, level] : stage->DifficultyRunes)
                if (const auto rune = RuneItem::GenerateDifficultyRune(type); rune && level > 0)
                    add(type, level, rune->GetEXPMultiplier(level));
    }
    else if (const auto* runes = game.StageDifficultyRunes.Find(stageID))
        for (const auto& [type, level] : *runes)
            if (const RuneItem* rune = game.GetDifficultyRuneItem(type); rune && level > 0)
                add(type, level, game.GetEXPMultiplier(*rune, stageID));
    return inForce;
}

float UserStageProfile::CalcExpRatio() const { return CalcExpRatio(SelectedStage()); }

float UserStageProfile::CalcExpRatio(std::string_view stageID) const
{
    float ratio = 1;
    // The bonuses are added, not multiplied: 0.2 and 0.3 give a ratio of 1.5. Without runes it is
    // 1.
    for (const RuneInForce& rune : RunesInForce(stageID))
        ratio += rune.EXPBonus;
    return ratio;
}

bool UserStageProfile::IsInForce(DifficultyType rune) const
{
    return std::ranges::any_of(RunesInForce(),
                               [rune](const RuneInForce& each) { return each.Data->Type == rune; });
}

int UserStageProfile::ActivatedRuneCount() const
{
    // Runes are counted, not their levels: one at level 3 counts as 1.
    return static_cast<int>(std::ranges::count_if(RunesInForce(), [](const RuneInForce& each) {
        return each.Data->Type != DifficultyType::Breeze;
    }));
}

// ---------------------------------------------------------------------------------------- history

void UserStageProfile::StartNewRoguelikeRunLog()
{
    // This overwrites an earlier start time, unlike EnsureRoguelikeRunLogActive, which keeps one
    // that is there.
    RoguelikeRunStartTimeTicks = UtcTime::Now().Ticks;
    RoguelikeRunLogPending = true;
}

void UserStageProfile::EnsureRoguelikeRunLogActive()
{
    RoguelikeRunLogPending = true;
    // 0 means that no start is known. A run that goes on after loading keeps its old start, and
    // with it its identity in the history.
    if (RoguelikeRunStartTimeTicks == 0)
        RoguelikeRunStartTimeTicks = UtcTime::Now().Ticks;
}

// It reads the stages, relics and score out of Run, so it has to be called before the run is
// cleared away. The pending flag makes a second call do nothing.
void UserStageProfile::RecordRoguelikeRunLog()
{
    if (!RoguelikeRunLogPending)
        return;
    const UtcTime now = UtcTime::Now();

    RoguelikeRunLogEntry entry;
    // Without a known start the run is logged as beginning now, with a duration of 0.
    entry.StartTimeUtc = RoguelikeRunStartTimeTicks < 1 ? now : UtcTime{RoguelikeRunStartTimeTicks};
    entry.GameVersion = System::Version;
    entry.KitIndex = Run.SelectedKit;
    entry.DurationSeconds = now.SecondsSince(entry.StartTimeUtc);
    entry.TotalStages = RoguelikeRun::StageCount;
    entry.Victory = Run.IsCleared;
    for (const RoguelikeStageInfo& stage : Run.StageInfos)
    {
        entry.ClearedStages += stage.IsCleared();
        entry.StageResults.push_back({stage});
    }
    entry.CollectedTraps = Run.TrapLevels.Keys();
    for (const RelicItem& relic : Run.RelicItems)
        AddOnce(entry.CollectedRelics, relic.Index());
    // Charms and sigils share one set of keys. A key counts as a charm only if it parses and the
    // catalog has that charm; all others are logged as sigils under the key itself.
    for (const std::string& key : Run.UnlockedItems.All())
    {
        const auto charm = CharmKey::Parse(key);
        if (charm && DataManager::GetTrapCharmData(charm->Trap, charm->Index))
            AddOnce(entry.CollectedCharms,
                    std::string(NameOf(charm->Trap)) + ':' + std::to_string(charm->Index));
        else
            AddOnce(entry.CollectedSigils, key);
    }
    entry.TotalGems = Run.Own.Gems;
    RoguelikeScore score(Slot(), Run.IsCleared);
    entry.TotalScore = score.Total;
    entry.ScoreDetails = std::move(score.Items);

    // The start time identifies a run, so an entry with the same ticks is replaced in memory
    // instead of standing there twice.
    std::erase_if(_runLogs, [&](const RoguelikeRunLogEntry& run) { // its end before a crash
        return run.StartTimeUtc.Ticks == entry.StartTimeUtc.Ticks;
    });
    _runLogs.push_back(entry);
    // Where the slot may not save, the entry stays in memory only, and a later LoadRunLogsFromFile
    // drops it.
    if (Slot().CanSave())
        RoguelikeRunLog::Append(GetRunLogPath(Slot().SlotIndex()), entry);
    // Both are reset last. The start has to go back to 0, or the next EnsureRoguelikeRunLogActive
    // would take over the time of this run.
    RoguelikeRunLogPending = false;
    RoguelikeRunStartTimeTicks = 0;
}

void UserStageProfile::LoadRunLogsFromFile(int slotIndex)
{
    // The list is replaced, not extended. If the slot has no index of its own either, it ends up
    // empty.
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
    // The campaign's and the run's belongings are both treated, whichever is in use at the moment.
    for (Belongings* owned : {&Slot().Campaign, &Run.Own})
    {
        RemoveUnknown(owned->Deck);
        RemoveUnknown(owned->ConsumableDeck);
        RemoveUnknown(owned->LastUnlockedTrap);
        owned->Gems = std::min(owned->Gems, Bounds::Most); // below 0 once prices have risen
        Bounds::KeepAll(owned->HeroSkillLevels, owned->ShopGold, owned->LastShopGoldSeenByPlayer,
                        owned->ShopRerollCount, owned->ShopItemPurchaseCounts);
        constexpr std::size_t MostCards = 5000; // nobody wins as many, and each is an object
        // The min makes this a cut only: 6000 cards become 5000, while 20 stay 20.
        owned->TileInventory.resize(std::min(owned->TileInventory.size(), MostCards));
    }
    RemoveUnknown(HeroUnit);
    // This comes after RemoveUnknown, so a hero from a newer game is replaced too. A player who
    // owns heroes but has chosen none gets the first one.
    if (!Slot().Game.DidAscended() && !Contains(UnlockedHeroUnits, HeroUnit)) // whom he doesn't own
        HeroUnit = UnlockedHeroUnits.empty() ? NoUnit : UnlockedHeroUnits.front();
    auto& consumables = Slot().Belongings().ConsumableDeck;
    // Filling up has to come first, since places 0 and 1 are read right after it. Two equal kinds
    // leave the second place empty.
    FillUp(consumables, GameConstants::ConsumableSlotSize);
    if (consumables[1] == consumables[0])
        consumables[1] = ConsumableTrapType::Count;
    // After an ascension, belts were once filled with machines that only drawn stages have.
    std::ranges::replace_if(
        Slot().Belongings().Deck,
        [](TrapType type) { return !Contains(GameConstants::OrderedTrapList, type); },
        TrapType::Count);

    // A run that was left in the middle of a stage goes on, and so does its record.
    if (!RoguelikeRunLogPending &&
        std::ranges::any_of(Run.StageInfos, [](const RoguelikeStageInfo& stage) {
            return !stage.IsCleared() && !stage.IsDefeated;
        }))
        EnsureRoguelikeRunLogActive();

    Bounds::KeepAll(Run.Gold, Run.Life, Run.BonusGems, Run.Ascension, Run.TrapLevels,
                    Run.RelicItemLevels, Run.RelicItemCount, Run.RerollCounts);
    for (RoguelikeStageInfo& stage : Run.StageInfos)
        Bounds::KeepAll(stage.EXP, stage.Gem, stage.RuneCount, stage.RewardSoulFragments,
                        stage.DifficultyRunes, stage.DifficultySoulFragments);
    // One by one, greater numbers would keep the game busy for long.
    constexpr int LargestDeck = 100, MostOwedRelics = 100;
    Run.DeckSize = std::min(Run.DeckSize, LargestDeck);
    // 250 owed relics become 100, and -3 become 0.
    Run.PendingCommonRelicRewards = std::clamp(Run.PendingCommonRelicRewards, 0, MostOwedRelics);
}

void UserStageProfile::Ascension()
{
    // Emptying the choice lets ChooseHero pick its default for an ascended player. The list of
    // unlocked heroes stays.
    HeroUnit = NoUnit;
    TrapInstallInfos.clear();
    PortalInstallInfos.clear();
    IsEndless = false;
}
