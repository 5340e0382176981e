/*
 * Builds a run from its kit, leads it through its stages and settles what each win or defeat
 * brings. Begin or Continue puts it in force; SetNextStage then appends a stage, which stays the
 * present one while ProcessStageClear or EndInDefeat settles it. Relics, gems and waves are worked
 * out from the stage list and from Seed, which moves on with advancing draws, while StartSeed
 * stays fixed so that the land can be rebuilt. The relic list and the two maps beside it change
 * together, through AddRelicItem and its counterparts. Several queries answer as if nothing were
 * held while IsOn is false, though the data is still there.
 */
#include "profile/run/RoguelikeRun.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/traps/CharmData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/core/Utf8.h"
#include "profile/CharmKey.h"
#include "profile/FreshSeed.h"
#include "profile/ProfileLinks.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/run/RunWaves.h"
#include "profile/world/RunLand.h"

#include <algorithm>
#include <array>
#include <limits>

namespace
{
using Whole = std::numeric_limits<std::int32_t>;

// Gaining the die leaves LastGetRelicIndex alone, so that it still names the relic which can be
// exchanged.
constexpr RelicName Die = "Common_RerollDie";
constexpr RelicName Mirror = "Uncommon_MimickingMirror";
constexpr RelicName Unidentified = "Common_UnidentifiedRelic";
} // namespace

// Ties the saved names to the fields. IsOn and the land are not among them, so Continue has to
// restore both. The three computed entries follow from the stage and relic lists.
void RoguelikeRun::Describe(Fields& field)
{
    using Self = RoguelikeRun;
    field.Inside(&Self::Own, [](Fields& own) {
        own("RoguelikeActiveCharms", &Belongings::ActiveCharms);
        own("RoguelikeLastUnlockedTrapType", &Belongings::LastUnlockedTrap);
        own("RoguelikeEquippedSigils", &Belongings::EquippedSigils);
        own("RoguelikeHeroSkillLevels", &Belongings::HeroSkillLevels);
        own("RoguelikeGem", &Belongings::Gems);
        own("RoguelikeShopGold", &Belongings::ShopGold);
        own("RoguelikeShopRerollCount", &Belongings::ShopRerollCount);
        own("LastRoguelikeShopGoldSeenByPlayer", &Belongings::LastShopGoldSeenByPlayer);
        own("RoguelikeLastShopUpdate", &Belongings::LastShopUpdate);
        own("RoguelikeDeck", &Belongings::Deck);
        own("RoguelikeTrapsPutAside", &Belongings::PutAside);
        own("RoguelikeConsumableDeck", &Belongings::ConsumableDeck);
        own("RoguelikeShopItemPurchaseCounts", &Belongings::ShopItemPurchaseCounts);
        own("RoguelikeShopItems", &Belongings::ShopItems);
        own("RoguelikeTileInventory", &Belongings::TileInventory);
    });
    field("RoguelikeTrapLevels", &Self::TrapLevels);
    field("RoguelikeTraitSelections", &Self::TraitSelections);
    field("RoguelikeGold", &Self::Gold);
    field("RoguelikeLife", &Self::Life);
    field("RoguelikeBonusGem", &Self::BonusGems);
    field("RoguelikeStartSeed", &Self::StartSeed);
    field("RoguelikeSeed", &Self::Seed);
    field("RoguelikeAscension", &Self::Ascension);
    field("RoguelikeSelectedKit", &Self::SelectedKit);
    field("RoguelikeSelectedAnimaTrack", &Self::SelectedAnimaTrack);
    field("RelicItemLevels", &Self::RelicItemLevels);
    field("RelicItemCount", &Self::RelicItemCount);
    field("LastGetRelicIndex", &Self::LastGetRelicIndex);
    field("RelicItems", &Self::RelicItems);
    field("RoguelikeStageInfos", &Self::StageInfos);
    field("RoguelikeCleared", &Self::IsCleared);
    field("RoguelikeGivenUp", &Self::IsGivenUp);
    field("RoguelikePendingCommonRelicRewards", &Self::PendingCommonRelicRewards);
    field("RoguelikeReceivedDefeatRelicThisRun", &Self::ReceivedDefeatRelic);
    field("RoguelikeUnlockedItems", &Self::UnlockedItems);
    field("RoguelikeDeckSize", &Self::DeckSize);
    field("RoguelikeRerollCounts", &Self::RerollCounts);
    field.Computed<&Self::RelicCount>("RelicCount");
    field.Computed<&Self::StageCursor>("RoguelikeStageCursor");
    field.Computed<&Self::UnitBaseLevel>("RoguelikeUnitBaseLevel");
}

// ---------------------------------------------------------------------------------- begin and end

void RoguelikeRun::ReserveNew(std::string kitIndex, int ascension)
{
    // Both values are static: they belong to no single run and survive the reset in Begin. Nothing
    // is started here.
    _reservedKit = std::move(kitIndex);
    _reservedAscension = ascension;
}

// The relics that are owed after a defeat outlive it: the next run grants them.
void RoguelikeRun::Begin(std::string_view kitIndex, int ascension)
{
    // Read before the assignment below, which puts every other field back to its default, IsOn
    // included.
    const int owedRelics = PendingCommonRelicRewards;
    *this = {};
    PendingCommonRelicRewards = owedRelics;
    // An unknown kit is only logged. The run then begins with the default values, such as 20 lives
    // and 3 places, and with no traps.
    ApplyKit(kitIndex);
    Ascension = ascension;
    // Both seeds start equal. From here on only Seed is moved by GetRandom; were StartSeed to move
    // too, Continue would lay out another land.
    StartSeed = Seed = Random(FreshSeed()).Next(Whole::min(), Whole::max());
    Own.TileInfos = MakeRunLand(StartSeed);

    Slot().Stage.StartNewRoguelikeRunLog();
    Slot().Stat.ResetRoguelikeRunStat();
    // Set last, so while the kit is applied the queries that ask for IsOn still answer 0 or none.
    // AddRelicItem and UnlockCharm don't depend on it.
    IsOn = true;
}

void RoguelikeRun::ApplyKit(std::string_view kitIndex)
{
    const RoguelikeKitData* kit = RoguelikeDataManager::GetRoguelikeKitData(kitIndex);
    if (!kit)
    {
        LogWarning("[RoguelikeRun] Kit data not found for index: {}", kitIndex);
        return;
    }
    SelectedKit = kit->Index;
    Gold = kit->StartingGold;
    Life = kit->StartingLife;
    Own.ShopRerollCount = Own.LastShopGoldSeenByPlayer = Own.ShopGold = 0;
    DeckSize = kit->DeckSize;

    // Traps that can't be built are dropped before levels are given, so they don't count as
    // unlocked either.
    Own.Deck = kit->TrapTypes;
    std::erase_if(Own.Deck, [](TrapType trap) { return !DataManager::IsBuildable(trap); });
    TrapLevels.Clear();
    for (TrapType trap : Own.Deck)
        TrapLevels[trap] = 1;
    Own.LastUnlockedTrap = TrapType::Count;

    // There is one place for consumables, and Count marks it as empty. Only the first consumable
    // of the kit is taken.
    Own.ConsumableDeck = {ConsumableTrapType::Count};
    if (!kit->Consumables.empty())
        Own.ConsumableDeck.front() = kit->Consumables.front();

    RelicItems.clear();
    RelicItemLevels.Clear();
    RelicItemCount.Clear();
    // Relics come after lives, deck and consumables, because ApplyAtOnce changes these. With
    // Rare_HeartofGold in the kit, Life ends at 1; were StartingLife set afterwards, it would undo
    // that.
    for (const std::string& relic : kit->RelicIndices)
        AddRelicItem(relic);
    // Only texts with exactly one underscore, such as "Spike_0", are taken; others are passed over
    // without a warning. The first charm listed for a trap becomes its active one.
    for (const std::string& text : kit->Charms)
        if (const auto charm = CharmKey::Parse(text); charm && std::ranges::count(text, '_') == 1)
            UnlockCharm(charm->Trap, charm->Index);
    SelectedAnimaTrack = kit->AnimaTrack;
}

bool RoguelikeRun::Continue()
{
    // Before the first stage is chosen, the pending log is the only sign that a run exists. When
    // this returns false, nothing has been changed.
    if (StageInfos.empty() && !Slot().Stage.RoguelikeRunLogPending)
        return false; // not even begun
    IsOn = true;
    Own.TileInfos = MakeRunLand(StartSeed);
    // A stage that only another game knows can't be played: he chooses again.
    if (const auto* present = CurrentStageInfo();
        present && !present->StageData() && !present->IsCleared() && !IsLost())
        StageInfos.pop_back();
    // The index and seed kept with the stage are the same two values from which SetNextStage drew
    // its waves. The loop follows the removal above, so that nothing is drawn for a dropped stage.
    for (RoguelikeStageInfo& stage : StageInfos)
        if (!stage.HasWaves())
            stage.Waves = DrawRunWaves(stage.StageIndex, stage.StageSeed);
    Slot().Stage.EnsureRoguelikeRunLogActive();
    return true;
}

void RoguelikeRun::ProcessLastStageClear()
{
    UserStatProfile& stat = Slot().Stat;
    // Count stands for an empty place on the belt, as when Rare_BlessingofMidas takes the
    // harvester away, and has no statistics.
    for (TrapType trap : Own.Deck)
        if (trap != TrapType::Count)
            stat.AddRoguelikeTrapClearCounts(trap);
    stat.AddRoguelikeRunCompleted(Ascension);
    stat.AddRoguelikeKitClearCounts(SelectedKit);

    UserGameProfile& game = Slot().Game;
    ++game.RoguelikeRunsCompleted;
    // A win at a lower ascension leaves the record as it was.
    game.RoguelikeMaxAscension = std::max(game.RoguelikeMaxAscension, Ascension);
    if (!SelectedKit.empty())
        game.RoguelikeClearedKits.Add(SelectedKit);
    Slot().Save();
    Slot().Stage.RecordRoguelikeRunLog();
}

void RoguelikeRun::EndInDefeat()
{
    // The comparison adds 0 or 1: with two won stages one relic is owed, with a single one none.
    // The sum grows over several runs until it is granted.
    PendingCommonRelicRewards += WonStages() > 1;
    // Whoever gives up on the map may have won it.
    if (RoguelikeStageInfo* stage = CurrentStageInfo(); stage && !(IsGivenUp && stage->IsCleared()))
        stage->IsDefeated = true;
    Slot().Stage.RecordRoguelikeRunLog();
    Slot().Save();
}

void RoguelikeRun::GiveUp()
{
    // Must be set before EndInDefeat, which reads it to spare a last stage that was won.
    IsGivenUp = true;
    EndInDefeat();
}

bool RoguelikeRun::IsLost() const
{
    // The flag is asked as well, since a run given up after a win has no stage marked as defeated.
    return IsGivenUp || std::ranges::any_of(StageInfos, &RoguelikeStageInfo::IsDefeated);
}

// ----------------------------------------------------------------------------------------- stages

const RoguelikeStageInfo* RoguelikeRun::CurrentStageInfo() const
{
    // The last entry is the present stage, also after it has been won. The pointer holds only
    // until the list changes.
    return StageInfos.empty() ? nullptr : &StageInfos.back();
}
RoguelikeStageInfo* RoguelikeRun::CurrentStageInfo()
{
    return StageInfos.empty() ? nullptr : &StageInfos.back();
}

const RoguelikeStageInfo* RoguelikeRun::GetStageInfo(std::string_view stageID, int index) const
{
    // Both must match, so a stage that comes up twice in a run is told apart by its place.
    for (const RoguelikeStageInfo& stage : StageInfos)
        if (stage.StageUniqueID == stageID && stage.StageIndex == index)
            return &stage;
    return nullptr;
}

// Appends the stage and makes it the present one. The returned reference points into StageInfos
// and is no longer good once another stage is added.
RoguelikeStageInfo& RoguelikeRun::SetNextStage(const WorldMapTileItem& card, int seed)
{
    constexpr int StageWithRareRelic = 2; // the third

    RoguelikeStageInfo stage;
    // Taken before the stage is appended, so the first one gets 0.
    stage.StageIndex = static_cast<int>(StageInfos.size());
    stage.StageUniqueID = card.StageUniqueID;
    stage.StageSeed = seed;
    stage.RuneCount = card.IntValue;
    stage.IsHardMode = card.IsHardMode;
    if (stage.StageIndex == StageWithRareRelic)
        stage.RewardRelicRarity = RuneRarityType::Rare;
    stage.Waves = DrawRunWaves(stage.StageIndex, seed);
    StageInfos.push_back(std::move(stage));
    // The number itself is not used. Without this draw PeekNextStageSeed would go on offering the
    // same seed for the same stage.
    GetRandom(Whole::min(), Whole::max(), true); // moves the seed on
    return StageInfos.back();
}

// Settles the present stage after a win; without a stage it does nothing. The shop gold is only
// noted with the stage here, not added to Own.ShopGold.
void RoguelikeRun::ProcessStageClear(std::int64_t earnedEXP, int life, int earnedShopGold)
{
    RoguelikeStageInfo* stage = CurrentStageInfo();
    if (!stage)
        return;
    stage->EXP = earnedEXP;
    // Needs the old Life, so it has to stand before Life is overwritten below.
    stage->Gem = GameConstants::CalcGemCount(life, Life); // with which the battle began
    stage->RewardSoulFragments = earnedShopGold;
    // A stage marked as defeated earlier would otherwise keep IsLost true.
    stage->IsDefeated = false;
    Life = life;
    // Later stages weigh more: 3 gems in the third stage, whose cursor is 2, bring 3 * (2 * 5 + 5)
    // = 45.
    Own.Gems += CalcGems(stage->Gem, StageCursor());

    if (GetRelicItemLevel(Unidentified) > 0)
        ExpireUnidentifiedRelics();
    // Counted after the unidentified relics have changed, so a crate that came out of one of them
    // already gives its common relic now.
    if (const int crates = GetRelicItemCount("Rare_CommonersCrate"); crates > 0)
        GainRandomRelics(crates, RuneRarityType::Common);
}

// With each stage they come nearer to showing what they are.
void RoguelikeRun::ExpireUnidentifiedRelics()
{
    int expired = 0, remaining = 0;
    // Goes backwards, so that erasing an entry doesn't shift those still to be visited.
    for (auto place = RelicItems.size(); place-- > 0;)
    {
        RelicItem& relic = RelicItems[place];
        // Copies that are switched off don't count down and don't count as remaining.
        if (relic.Index() != Unidentified || relic.Disabled)
            continue;
        // A value of 2 becomes 1 and the relic stays; a value of 1 becomes 0 and it is exchanged
        // for a rare one.
        if (--relic.StatusValue > 0)
        {
            ++remaining;
            continue;
        }
        RelicItems.erase(RelicItems.begin() + static_cast<std::ptrdiff_t>(place));
        SubtractRelicCount(Unidentified);
        ++expired;
    }
    // Waits for the end of the loop, since gaining appends to the very list being walked. It is
    // called with 0 as well, and then only raises the signal.
    GainRandomRelics(expired, RuneRarityType::Rare);
    // Matters when only switched-off copies are left: their count stays, but without a level
    // ProcessStageClear no longer calls this.
    if (remaining == 0)
        RelicItemLevels.Remove(Unidentified);
}

// One by one, since each may spoil others. As nobody chose them, new ones come first.
void RoguelikeRun::GainRandomRelics(int count, RuneRarityType rarity)
{
    const auto isHeld = [this](const RelicItemData* relic) {
        return GetRelicItemCount(relic->Index) > 0;
    };
    for (; count > 0; --count)
    {
        // Gathered anew for each relic, because the one just gained can make others useless or
        // spoil them.
        auto candidates = RoguelikeDataManager::GetRelicItemDatas(rarity);
        std::erase_if(candidates,
                      [this](const RelicItemData* relic) { return !IsRelicObtainable(*relic); });
        // Of three candidates with one already held, the draw is between the other two. If all
        // three are held, all stay in, and a second copy is gained.
        if (!std::ranges::all_of(candidates, isHeld))
            std::erase_if(candidates, isHeld);
        // Fewer relics than asked for may be gained; nothing makes up for the rest.
        if (candidates.empty())
            break;
        // The upper bound is not drawn, so the result fits as an index. The seed must advance, or
        // the next turn would start from the same number.
        const int drawn = GetRandom(0, static_cast<int>(candidates.size()), true);
        AddRelicItem(candidates[static_cast<std::size_t>(drawn)]->Index);
    }
    ProfileLinks::RelicsChanged.Raise();
}

// 1, 1, 2, 2, 3 from stage to stage, and one more where it is hard.
int RoguelikeRun::UnitBaseLevel() const
{
    const RoguelikeStageInfo* stage = CurrentStageInfo();
    return stage ? TierOf(StageCursor(), stage->IsHardMode) : 0;
}

int RoguelikeRun::TierOf(int stageIndex, bool isHard)
{
    // The division drops the remainder before the rest is added: index 3 on a hard stage gives 1 +
    // 1 + 1 = 3. Indexes beyond 5 are held at 5, which gives 3, or 4 when hard.
    return std::min(stageIndex, StageCount) / 2 + 1 + isHard;
}

int RoguelikeRun::WonStages() const
{
    return static_cast<int>(std::ranges::count_if(StageInfos, &RoguelikeStageInfo::IsCleared));
}

int RoguelikeRun::StartGold() const
{
    // Gold itself stays what the kit gave. The addition is worked out from the won stages each
    // time, so a win has nothing to book here.
    return Gold + GameConstants::RoguelikeStartingGoldPerClear * WonStages();
}

// ------------------------------------------------------------------------------------------ seeds

int RoguelikeRun::GetRandom(int min, int max, bool advanceRng)
{
    // The generator is made afresh from Seed, so without advancing, the same call gives the same
    // number again. When advancing, its second output becomes the new Seed.
    Random random(Seed);
    const int drawn = random.Next(min, max);
    if (advanceRng)
        Seed = random.Next();
    return drawn;
}

// Generators of neighbouring seeds begin nearly alike, so both numbers are mixed well before.
int RoguelikeRun::GetRandomFromSeed(int seed, int offset, int min, int max)
{
    // Unsigned, so that overflow wraps. Only the sum counts: seed 7 with offset 1 gives the same
    // as seed 8 with offset 0.
    auto mixed = static_cast<std::uint32_t>(seed) + static_cast<std::uint32_t>(offset);
    // Each of these steps can be undone, as the multipliers are odd, so different sums still lead
    // to different generator seeds.
    mixed = (mixed ^ mixed >> 16) * 0x85EBCA6Bu;
    mixed = (mixed ^ mixed >> 13) * 0xC2B2AE35u;
    mixed ^= mixed >> 16;
    return Random(static_cast<std::int32_t>(mixed)).Next(min, max);
}

int RoguelikeRun::PeekNextStageSeed(std::string_view stageID) const
{
    // Leaves Seed as it is, so the answer for a stage stays the same until some draw advances it,
    // be it SetNextStage or a random relic. It must be asked before the stage is set.
    return ComposeStageSeed(stageID, Random(Seed).Next(Whole::min(), Whole::max()));
}

int RoguelikeRun::ComposeStageSeed(std::string_view stageID, int randomComponent)
{
    // Runs over UTF-16 units in wrapping unsigned arithmetic. With 0 and the ID "A" it gives 527 *
    // 31 + 65 = 16402. Another order of letters generally gives another seed.
    auto hash = static_cast<std::uint32_t>(randomComponent) + 527;
    for (char16_t unit : ToUtf16(stageID))
        hash = hash * 31 + unit;
    return static_cast<std::int32_t>(hash);
}

// ----------------------------------------------------------------------------------------- relics

// What a relic does in the moment in which it is gained.
void RoguelikeRun::ApplyAtOnce(RelicName relic)
{
    // These changes are made once and are not taken back when the relic goes. Losses stop at 1: 8
    // lives less 10 leave 1, and a deck of 5 places shrinks to 2, one of 3 to 1.
    if (relic == "Common_FragmentedSoulstone")
        Own.ShopGold += 200;
    else if (relic == "Rare_HeartofGold")
        Life = 1;
    else if (relic == "Rare_ChaoticBlueprint")
        DeckSize = std::max(DeckSize - 3, 1);
    else if (relic == "Rare_BlessingofMidas")
    {
        // The place on the belt stays, but empty.
        std::ranges::replace(Own.Deck, TrapType::Harvester, TrapType::Count);
        // The level has to be read before its entry is removed below, since the gems for it are
        // paid back.
        if (const int* level = TrapLevels.Find(TrapType::Harvester))
            Own.Gems += UserUpgradeProfile::GemsForUpgradeLevel(TrapType::Harvester, *level);
        TrapLevels.Remove(TrapType::Harvester);
    }
    else if (relic == "Rare_InfernalDrink")
        Life = std::max(Life - 10, 1);
    else if (relic == "Common_SecondChance")
        Life += 20;
    else if (relic == "Rare_WarriorsUrn")
    {
        // The last place is overwritten, unless a skeleton is already packed. An empty deck gets
        // no new place.
        auto& deck = Own.ConsumableDeck;
        if (!deck.empty() && !Contains(deck, ConsumableTrapType::SummonSkeleton))
            deck.back() = ConsumableTrapType::SummonSkeleton;
    }
}

// Enters the relic in the list and in both maps, then lets it act. An unknown key changes nothing.
void RoguelikeRun::AddRelicItem(const std::string& key)
{
    if (!RoguelikeDataManager::GetRelicItemData(key))
    {
        LogWarning("[RoguelikeRun] there is no relic {}", key);
        return;
    }
    RelicItems.emplace_back(key, 0);
    // The level is 1 however many copies there are; only the count grows.
    RelicItemLevels[key] = 1;
    ++RelicItemCount[key];

    // The mirror stays in the list as an entry of its own, and the last relic is added beside it
    // with its full effect: after Common_SecondChance come another 20 lives. As LastGetRelicIndex
    // never becomes the mirror here, the call goes only one step deep.
    if (key != Mirror)
    {
        ApplyAtOnce(key);
        if (key != Die)
            LastGetRelicIndex = key;
    }
    else if (!LastGetRelicIndex.empty() && LastGetRelicIndex != Mirror)
        AddRelicItem(std::string(LastGetRelicIndex)); // it becomes a copy of the last one
}

int RoguelikeRun::GetRelicItemLevel(RelicName relic) const
{
    return IsOn ? ValueIn(RelicItemLevels, relic) : 0;
}
int RoguelikeRun::GetRelicItemCount(RelicName relic) const
{
    // The count is held within the length of the list, so a saved number that is too high can't
    // exceed it.
    return IsOn ? std::clamp(ValueIn(RelicItemCount, relic), 0, RelicCount()) : 0;
}

RelicItem* RoguelikeRun::PickSingleRelicItem(RelicName relic)
{
    // The copy gained last is found first. The pointer is good only until a relic is added or
    // removed.
    for (auto held = RelicItems.rbegin(); held != RelicItems.rend(); ++held)
        if (held->Is(relic) && !held->Disabled && !held->IsDisabledInBattle)
            return &*held;
    return nullptr;
}

bool RoguelikeRun::HasRelicToExchange() const
{
    // Lives, places and traps don't come back when these go.
    constexpr RelicName Paid[] = {"Rare_HeartofGold", "Rare_ChaoticBlueprint",
                                  "Rare_BlessingofMidas", "Rare_InfernalDrink", "Rare_WarriorsUrn"};
    // The list is searched too, because LastGetRelicIndex keeps its value after that relic has
    // been removed or switched off.
    return !Contains(Paid, LastGetRelicIndex) &&
           std::ranges::any_of(RelicItems, [this](const RelicItem& relic) {
               return relic.Index() == LastGetRelicIndex && !relic.Disabled;
           });
}

void RoguelikeRun::RemoveSingleRelicItem(std::string_view key)
{
    // Takes away one copy, the latest that isn't switched off. If there is none, the counts stay
    // as they are too.
    for (auto place = RelicItems.size(); place-- > 0;)
        if (RelicItems[place].Index() == key && !RelicItems[place].Disabled)
        {
            SubtractRelicCount(key); // first, as the key may be the relic's own
            RelicItems.erase(RelicItems.begin() + static_cast<std::ptrdiff_t>(place));
            return;
        }
}

void RoguelikeRun::SubtractRelicCount(std::string_view key)
{
    int* count = RelicItemCount.Find(key);
    // Going from 2 to 1 ends here. From 1 to 0 both entries are removed, so that no level outlives
    // the last counted copy.
    if (!count || --*count > 0)
        return;
    RelicItemCount.Remove(key);
    RelicItemLevels.Remove(key);
}

// -------------------------------------------------------------------------- charms, sigils, traps

void RoguelikeRun::UnlockCharm(TrapType trapType, int charmIndex)
{
    // An active charm is not replaced by a new one. After a choice of -1 the trap counts as having
    // none, so the next charm unlocked is put on.
    if (GetActiveCharm(trapType) < 0)
        Own.ActiveCharms[trapType] = charmIndex;
    UnlockedItems.Add(CharmKey{trapType, charmIndex}.Text());
}

bool RoguelikeRun::IsCharmUnlocked(TrapType trapType, int charmIndex) const
{
    // The data is asked as well, so a saved charm that it doesn't know counts as locked.
    return DataManager::GetTrapCharmData(trapType, charmIndex) &&
           UnlockedItems.Contains(CharmKey{trapType, charmIndex}.Text());
}

void RoguelikeRun::SetActiveCharm(TrapType trapType, int charmIndex)
{
    // Any negative index takes the charm off; a locked charm is ignored and the present one stays.
    if (charmIndex < 0 || IsCharmUnlocked(trapType, charmIndex))
        Own.ActiveCharms[trapType] = charmIndex;
}
int RoguelikeRun::GetActiveCharm(TrapType trapType) const
{
    // The fallback is -1, because 0 is the index of a real charm.
    return ValueIn(Own.ActiveCharms, trapType, -1);
}

// An entry in TrapLevels is what makes a trap the run's own, whatever its level. Setting a level
// therefore unlocks the trap as well.
bool RoguelikeRun::IsTrapUnlocked(TrapType type) const { return IsOn && TrapLevels.Contains(type); }
int RoguelikeRun::GetTrapLevel(TrapType type) const { return IsOn ? ValueIn(TrapLevels, type) : 0; }
void RoguelikeRun::SetTrapLevel(TrapType type, int level)
{
    if (IsOn)
        TrapLevels[type] = level;
}
void RoguelikeRun::GainTrap(TrapType type)
{
    TrapLevels[type] = 1;
    Own.LastUnlockedTrap = type;
    Slot().Stage.AddTrap(type);
}

int RoguelikeRun::GetRerollCount(CheckType kind) const { return ValueIn(RerollCounts, kind); }

// -------------------------------------------------------------------------------------------- gems

int RoguelikeRun::CalcGems(int gem, int stageIndex) { return gem * (stageIndex * 5 + 5); }

int RoguelikeRun::GemsOfStages() const
{
    int gems = 0;
    // The place in the list decides the weight: stages with 3, 2 and 3 gems give 15 + 20 + 45 =
    // 80.
    for (int index = 0; const RoguelikeStageInfo& stage : StageInfos)
        gems += CalcGems(stage.Gem, index++);
    return gems;
}

// Gives back everything ever gained, as if nothing had been spent, so it belongs together with a
// reset of the levels.
void RoguelikeRun::ResetGems() { Own.Gems = BonusGems + GemsOfStages(); }

// Works out which gems came from elsewhere than the stages. It reads what was spent from
// TrapLevels, so it has to run before the levels are reset.
void RoguelikeRun::ConsolidateBonusGems()
{
    if (!IsOn)
        return;
    int spent = 0;
    for (const auto& [trap, level] : TrapLevels)
        spent += UserUpgradeProfile::GemsForUpgradeLevel(trap, level);
    // With 60 spent, 30 in hand and 80 from stages, 10 must have come from elsewhere. The larger
    // value is kept, so the bonus never shrinks here.
    BonusGems = std::max(BonusGems, spent + Own.Gems - GemsOfStages());
}
