/*
 * Builds a rich profile in memory by calling the same methods that play would call. OpenCampaign()
 * is the ground for the rest: it replaces the open profile, and LayWorld() and the two that open a
 * run go on from what it has set. Order matters within it, since the level settles the deck, and
 * the upgrades settle how many gems are left. The figures are fixed, so each call gives the same
 * player as long as the catalog is the same.
 */
#include "profile/SamplePlayer.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "data/traps/TrapData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/world/StageRewards.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>

void SamplePlayer::OpenCampaign()
{
    constexpr int Level = 50, Conqueror = 60, RunConqueror = 12, Sigils = 20, Sockets = 7,
                  Missions = 4, MostMastery = 13, Gems = 40;
    // The catalog comes first, because even an empty profile looks up its level there when it
    // opens.
    DataManager::Init();
    // Whatever profile was open is written, if that was asked for, and then replaced by an empty
    // one with slot -1.
    UserProfile::InitForTitle();
    UserProfile& player = *UserProfile::Instance();
    player.Game.SetEXP(DataManager::CalcLevelRequiredEXP(Level, Conqueror));
    // The deck gets its size from the level, so this comes before the seven traps are set.
    player.UpdateLevel();
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        player.Game.SetStageClearInfo(
            stage.UniqueID,
            {.Gem = 3, .EXP = 1000, .MissionClearState = std::vector<bool>(Missions, true)});
        player.Stat.AddStageCommonStat(stage.UniqueID, StageCommonStatKey::ClearGem3, 1);
    }
    // Count is one past the last step, so the tutorial is over.
    player.Game.TutorialProgress = static_cast<int>(TutorialType::Count);
    // Marks each help page but those from Memoir1 to Memoir9. The check is a range, so these nine
    // have to stay side by side in the enum.
    for (int i = 0; i < static_cast<int>(StandaloneTutorialType::Count); ++i)
        if (const auto page = static_cast<StandaloneTutorialType>(i);
            page < StandaloneTutorialType::Memoir1 || page > StandaloneTutorialType::Memoir9)
            player.Game.SetStandaloneTutorialState(page); // his memoirs are still in his hand
    player.Game.HasSeenTraitLesson = true;

    for (int level = 0; const TrapType type : GameConstants::OrderedTrapList)
    {
        player.Game.UnlockTrap(type);
        player.Upgrade.UnlockCharm(type, 0);
        // Gives a mixed row of levels between 5 and 17: 5, 10, 15, 7, 12, 17, 9 and so on,
        // beginning anew after thirteen traps. It moves on even if the level is then too dear.
        level = level % MostMastery + 5;
        // A level is taken only if 40 gems would be left after it; otherwise the trap stays as it
        // was.
        if (UserUpgradeProfile::GemsForUpgradeLevel(type, level) <=
            player.Game.CalcRemainGemCount() - Gems)
            player.Upgrade.SetUpgradeLevel(type, level);
    }
    for (const ConsumableTrapType type : GameConstants::ValidConsumableTrapSet)
        player.Game.UnlockConsumableTrap(type);
    // Adds just what is lacking to seven: with 5 points already there, 2 more.
    player.Upgrade.AdditionalSigilPoints += Sockets - player.Upgrade.SigilPoints();
    // The first twenty of the catalog, in its order; the rest are passed over.
    for (int left = Sigils; const auto& [sigil, data] : DataManager::GetSigilDatas())
        if (left-- > 0)
            player.Upgrade.UnlockSigil(sigil);
    player.Stage.SetDeck({TrapType::Dart, TrapType::Spike, TrapType::Push, TrapType::Harpoon,
                          TrapType::Spring, TrapType::Inferno, TrapType::Barricade});
    for (const char* sigil : {"Gold", "Candle", "Surge"})
        player.Upgrade.SetSigil(sigil);
    auto& land = player.Belongings().TileInfos;
    // The column is the number of tiles so far, so on empty land the library stands in column 0
    // and the shop in column 1.
    for (const auto building : {WorldMapBuildingType::Library, WorldMapBuildingType::Shop})
        land.push_back({.TileType = WorldMapTileType::Plains,
                        .Row = 1,
                        .Col = static_cast<int>(land.size()),
                        .Building = building});
    for (const UnitType hero : {UnitType::Heroic_Necromancer, UnitType::Heroic_Fisherman})
        player.Stage.UnlockHero(hero);
    player.Stat.StageFailRecorded = true;
    for (const DifficultyType rune : GameConstants::AllRunes)
        if (RuneItem* item = player.Game.GetDifficultyRuneItem(rune))
        {
            item->EXP = item->GetNeedExp(2);      // the third level is open
            if (rune != DifficultyType::Infinity) // which is still news
                player.Game.SetDifficultyRuneHistory(rune);
        }
    player.Game.RoguelikeConquerorEXP = DataManager::CalcRoguelikeLevelRequiredEXP(RunConqueror);
    player.Belongings().ShopGold = 340;
    // Leaves out every seventh unit: those at 6, 13, 20 and so on.
    for (std::size_t unit = 0; unit < player.Stat.UnitEncounter.size(); ++unit)
        player.Stat.UnitEncounter[unit] = unit % 7 != 6; // a few are still to be met
    for (UserStatProfile::Row& trap : player.Stat.TrapStats)
        for (std::size_t column = 0; column < trap.size(); ++column)
            trap[column] = static_cast<std::int64_t>((column * 7919 + 12'340) * 10);
    // Comes after the upgrades, since they take from what CalcRemainGemCount() gives.
    player.Campaign.Gems = player.Game.CalcRemainGemCount();
}

// Towers as far out as they may stand, since land grows around them; all else close to the middle.
std::optional<Cell> SamplePlayer::PlaceFor(const WorldMapSession& map, const WorldMapCard& card)
{
    const std::vector<Cell> places = map.PlacesFor(card);
    // Spells are never given a place, so LayCards() leaves them in his hand. An empty list must
    // not get as far as minmax_element, whose results are dereferenced.
    if (card->SpellType != WorldMapSpellType::Empty || places.empty())
        return {};
    const auto wayOf = [](Cell place) {
        // Twice the steps from the middle on a grid of hexagons with slanted axes: column 2, row
        // -1 gives 2 + 1 + 1 = 4, which is two steps.
        return std::abs(place.Column) + std::abs(place.Row) + std::abs(place.Column + place.Row);
    };
    const auto [near, far] = std::ranges::minmax_element(places, {}, wayOf);
    // A tile goes where the map thinks best, or to the nearest place if the map names none; a card
    // with a stage goes farthest out, and the others nearest.
    return card->IsTile()                 ? map.BestPlaceFor(card).value_or(*near)
           : !card->StageUniqueID.empty() ? *far
                                          : *near;
}

void SamplePlayer::LayCards(UserProfile& player)
{
    WorldMapSession map(player);
    // Goes through the hand again as long as a round has laid something, because a card laid late
    // may open a place for one that had none before. A round without success ends it.
    for (bool hasLaid = true; std::exchange(hasLaid, false);)
        for (const WorldMapCard& card : map.Cards())
            if (const auto place = PlaceFor(map, card))
                hasLaid |= map.Play(card, *place).has_value();
}

void SamplePlayer::LayWorld()
{
    // Needs a profile that is already open, as OpenCampaign() leaves it; otherwise this pointer is
    // null.
    UserProfile& player = *UserProfile::Instance();
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        // The stages are taken as if won one after another. Each is named as the last played
        // before its rewards are taken, and the cards are laid at once, so that later ones find
        // the land grown.
        player.Game.LastPlayedStageID = stage.UniqueID;
        StageRewards::Take(player);
        LayCards(player);
    }
    player.Game.NoteEXPTold();
}

void SamplePlayer::OpenRun(std::string_view kit)
{
    constexpr int Gems = 12, Fragments = 120;
    // Has to come first: it replaces the whole profile, and a run begun earlier would be gone.
    OpenCampaign();
    UserProfile& player = *UserProfile::Instance();
    player.Stage.Run.Begin(kit, 0);
    player.Stage.Run.Own.Gems = player.Stage.Run.BonusGems = Gems;
    // With the run on, Belongings() means those of the run, so the 340 of the campaign stay as
    // they are.
    player.Belongings().ShopGold = Fragments;
    for (const char* sigil : {"Gold", "Frost", "Reach", "Ember"})
        player.Stage.Run.UnlockSigil(sigil);
    for (const char* relic : {"Common_ArmoryKey", "Common_CrystalBall", "Common_MidasGear"})
        player.Stage.Run.AddRelicItem(relic);
}

void SamplePlayer::OpenEndOfRun(bool isWon)
{
    OpenRun("smith");
    UserProfile& player = *UserProfile::Instance();
    RoguelikeRun& run = player.Stage.Run;
    constexpr DifficultyType Runes[] = {DifficultyType::Blood, DifficultyType::Swarm,
                                        DifficultyType::Anchor, DifficultyType::Helm};
    for (const char* name : {"OriginDepths", "BubblePop", "Frostgate", "Ironclad", "LastLantern"})
    {
        // The cursor stands on the stage before this one, so the index runs from 0 to 4 over the
        // five names, and the last of them is the hard one.
        const int index = run.StageCursor() + 1;
        WorldMapTileItem card{.StageUniqueID = name, .IntValue = index, .IsHardMode = index == 4};
        RoguelikeStageInfo& stage = run.SetNextStage(card, run.PeekNextStageSeed(name));
        // One rune more with each stage: none on the first, Blood on the second, and all four on
        // the last.
        for (int i = 0; i < index; ++i)
            stage.DifficultyRunes[Runes[i]] = 1;
        // Lays them in rows of three: indexes 0 to 2 in columns -1 to 1 of row 0, then 3 and 4 in
        // columns -1 and 0 of row 1.
        stage.InstalledCol = index % 3 - 1;
        stage.InstalledRow = index / 3;
        // A lost run falls at its last stage. The other stages are cleared, and those with index 1
        // and 3 are handed 4 lives fewer than the run had.
        if (index == 4 && !isWon)
        {
            stage.IsDefeated = true;
            stage.DefeatWave = 9;
            stage.DefeatedBy = UnitType::Knight;
        }
        else
            run.ProcessStageClear(1840 * (index + 1), run.Life - index % 2 * 4, 210 + 115 * index);
    }
    for (const char* relic : {"Rare_HeartofGold", "Common_SecretStash", "Uncommon_ShockwaveStone"})
        run.AddRelicItem(relic);
    for (TrapType trap : {TrapType::Bolt, TrapType::Inferno, TrapType::Tar})
        run.GainTrap(trap);
    UserStatProfile& stat = player.Stat;
    for (const char* kit : {"warden", "alchemist", "tinkerer"}) // on earlier runs
    {
        stat.AddRoguelikeRunCompleted(3);
        stat.AddRoguelikeKitClearCounts(kit);
    }
    stat.RoguelikeMaxScore = 1240;
    // The bool counts as 1, which makes 5 stages for a won run and 4 for a lost one.
    stat.RoguelikeClearedStage = 4 + isWon;
    stat.RoguelikeKill = 2940;
    stat.RoguelikeFlawlessVictory = 2;
    stat.RoguelikeMaxComboTotal = 38;
    stat.RoguelikeMaxAnimaLevelTotal = 21;
    stat.RoguelikeClearTime = 2340;
    stat.RoguelikeEarnedShopGold = 2225;
    stat.RoguelikeKillByFalling = 612;
    if (!isWon) // the battle does so
        player.Stage.RecordRoguelikeRunLog();
}
