/*
 * Plays runs through the profile without a screen: they begin with a kit, gain relics, enter and
 * clear stages, and end up scored and logged. The fixture holds one profile in slot -1, and Run is
 * the run inside it, so what the run changes can also be seen through Slot. While IsOn is set, the
 * profile's accessors for gold, deck and traits answer for the run, and otherwise for the
 * campaign. A stage is entered by peeking its seed and handing that seed to SetNextStage, and
 * ProcessStageClear then pays for it.
 */
#include "PutRelicsAway.h"
#include "SlotsInUse.h"

#include "data/GameConstants.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/utilities/Counting.h"
#include "profile/CharmKey.h"
#include "profile/ProfileLinks.h"
#include "profile/run/RoguelikeScore.h"

#include <algorithm>

class Runs : public Slots
{
protected:
    void Begin(const char* kit = "warden") { Slot.Stage.Run.Begin(kit, 0); }
    void Enter(const char* stage)
    {
        // Peeking leaves Run.Seed as it is, and SetNextStage moves it on. The seed therefore has
        // to be peeked before each entry.
        Run.SetNextStage(StageCard(stage), Run.PeekNextStageSeed(stage));
    }

    UserProfile Slot{-1};
    // Run refers into Slot, so Slot must stay declared above it: members are initialised in the
    // order of their declaration.
    RoguelikeRun& Run = Slot.Stage.Run;
};

TEST_F(Runs, ReplayTheSameSeedsForAllTime)
{
    EXPECT_EQ(RoguelikeRun::ComposeStageSeed("A", 0), 16402);
    EXPECT_EQ(RoguelikeRun::ComposeStageSeed("", 0), 527);

    Run.Seed = 12345;
    const int peeked = Run.PeekNextStageSeed("Respite");
    EXPECT_EQ(peeked, Run.PeekNextStageSeed("Respite"));
    EXPECT_EQ(Run.Seed, 12345);
    Run.SetNextStage(StageCard("Respite"), peeked);
    const int advanced = Run.Seed;

    // Runs that players have saved replay on these.
    EXPECT_EQ(peeked, -889210180);
    EXPECT_EQ(advanced, 1663795458);
    EXPECT_EQ(RoguelikeRun::GetRandomFromSeed(2147483647, 1, 0, 1000), 128);
}

TEST_F(Runs, BeginWithTheirKitAndLeaveTheCampaignAlone)
{
    // Set before Begin, these go to the campaign. Later the same accessors reach the run's own
    // gold and deck, and the 500 and the axe must reappear once IsOn is false.
    Slot.Belongings().ShopGold = 500;
    Slot.Belongings().Deck = {TrapType::Axe};
    Run.PendingCommonRelicRewards = 2;
    Begin("trapper");
    EXPECT_TRUE(Slot.IsInRun());
    EXPECT_EQ(Slot.Stage.Deck(), (std::vector{TrapType::Harpoon, TrapType::Spring, TrapType::Tar}));
    EXPECT_EQ(Slot.Stage.CurrentConsumableDeck(), std::vector{ConsumableTrapType::Snare});
    EXPECT_EQ(Run.GetRelicItemLevel("Common_MasonsBlessing"), 1);
    EXPECT_TRUE(Slot.Game.IsTrapUnlocked(TrapType::Tar));
    EXPECT_FALSE(Slot.Game.IsTrapUnlocked(TrapType::Dart));
    EXPECT_EQ(Slot.Upgrade.SigilPoints(), 10);
    EXPECT_EQ(Run.PendingCommonRelicRewards, 2) << "the next run grants them";

    Slot.Belongings().ShopGold = 70;
    Slot.Upgrade.SpendCurrentHeroSkillCurrency(20);
    EXPECT_EQ(Slot.Belongings().ShopGold, 50);
    // A sigil unlocked during the run must not enter the list that the campaign keeps.
    Slot.Upgrade.UnlockSigil("Gold");
    EXPECT_EQ(Slot.Upgrade.ManuallyUnlockedItems.Size(), 0u);

    Slot.Upgrade.SetSelectedTrait(TrapType::Tar, 1, 2);
    EXPECT_EQ(Slot.Upgrade.GetSelectedTrait(TrapType::Tar, 1), 2);

    Run.ApplyKit("nobody's");
    EXPECT_EQ(Run.SelectedKit, "trapper");
    // Only the flag is cleared. What the run holds stays, so Continue can take it up again, while
    // a profile that never began a run gets false.
    Run.IsOn = false;
    EXPECT_EQ(Slot.Belongings().ShopGold, 500);
    EXPECT_EQ(Slot.Stage.Deck(), std::vector{TrapType::Axe});
    EXPECT_EQ(Slot.Upgrade.GetSelectedTrait(TrapType::Tar, 1), 0);
    EXPECT_TRUE(Run.Continue()) << "it was begun";
    EXPECT_FALSE(UserProfile(-1).Stage.Run.Continue());
}

TEST_F(Runs, GainRelicsThatActAtOnce)
{
    Begin();
    PutRelicsAway(Run);
    const int life = Run.Life;
    Run.AddRelicItem("Uncommon_MimickingMirror"); // there is nothing to mimic yet
    EXPECT_EQ(Run.RelicCount(), 1);
    Run.AddRelicItem("Common_SecondChance");
    Run.AddRelicItem("Common_RerollDie");
    // The mirror adds itself and a second SecondChance. With the first mirror, the first
    // SecondChance and the die that makes five relics, and the two SecondChance together give the
    // 40 life.
    Run.AddRelicItem("Uncommon_MimickingMirror");
    EXPECT_EQ(Run.Life, life + 40) << "the mirror repeats what came before the die";
    EXPECT_EQ(Run.GetRelicItemCount("Common_SecondChance"), 2);
    EXPECT_EQ(Run.RelicCount(), 5);

    Run.DeckSize = 3;
    Run.AddRelicItem("Rare_ChaoticBlueprint");
    EXPECT_EQ(Run.DeckSize, 1);
    Run.AddRelicItem("Rare_HeartofGold");
    Run.AddRelicItem("Rare_InfernalDrink");
    EXPECT_EQ(Run.Life, 1);
    Run.AddRelicItem("Rare_WarriorsUrn");
    EXPECT_EQ(Slot.Stage.CurrentConsumableDeck().back(), ConsumableTrapType::SummonSkeleton);

    // The level is set directly and nothing is paid for it, so the gems gained below are exactly
    // the price of level 3.
    Run.TrapLevels[TrapType::Harvester] = 3;
    const int gems = Run.Own.Gems;
    Run.AddRelicItem("Rare_BlessingofMidas"); // takes that trap away, not what it has cost
    EXPECT_EQ(Run.Own.Gems, gems + UserUpgradeProfile::GemsForUpgradeLevel(TrapType::Harvester, 3));

    // Two copies are held, one of them from the mirror. Each call takes away one, and a relic that
    // is no longer held has level 0.
    Run.RemoveSingleRelicItem("Common_SecondChance");
    EXPECT_EQ(Run.GetRelicItemCount("Common_SecondChance"), 1);
    Run.RemoveSingleRelicItem("Common_SecondChance");
    EXPECT_EQ(Run.GetRelicItemLevel("Common_SecondChance"), 0);
}

TEST_F(Runs, GoFromStageToStage)
{
    Begin();
    EXPECT_EQ(Run.UnitBaseLevel(), 0);
    // Both tables are indexed by stage and have five entries, so StageCount must not exceed that.
    // The gems are running totals: the stages pay 15, 30, 45, 60 and 75, which makes 225 after the
    // last.
    const int baseLevels[] = {1, 1, 2, 2, 3};
    const int gems[] = {15, 45, 90, 150, 225}; // three stars each time
    for (int stage = 0; stage < RoguelikeRun::StageCount; ++stage)
    {
        const int seed = Run.Seed;
        Enter("Respite");
        EXPECT_NE(Run.Seed, seed);
        EXPECT_EQ(Run.UnitBaseLevel(), baseLevels[stage]);
        EXPECT_EQ(Run.CurrentStageInfo()->RewardRelicRarity,
                  stage == 2 ? RuneRarityType::Rare : RuneRarityType::Common);
        Run.ProcessStageClear(100, Run.Life, 30);
        EXPECT_EQ(Run.Own.Gems, gems[stage]);
    }
    // What was spent on levels comes back when they are taken back.
    Run.SetTrapLevel(TrapType::Dart, 3);
    Run.Own.Gems -= 10;
    Run.ConsolidateBonusGems();
    Run.ResetGems();
    EXPECT_GE(Run.Own.Gems, 225);
}

TEST_F(Runs, BeginBattlesWithMoreGoldForEachStageThatIsWon)
{
    Begin();
    const int ofKit = Run.Gold;
    EXPECT_EQ(Run.StartGold(), ofKit) << "also before there is a stage";
    Enter("Respite");
    EXPECT_EQ(Run.StartGold(), ofKit);
    // The extra gold counts stages that are cleared, not entered: Enter alone has left StartGold
    // unchanged, and this call raises it by one step.
    Run.ProcessStageClear(100, Run.Life, 30);
    EXPECT_EQ(Run.StartGold(), ofKit + GameConstants::RoguelikeStartingGoldPerClear);
}

TEST_F(Runs, TellNothingOfThemselvesOnceOneIsInTheCampaign)
{
    Begin();
    Enter("Respite");
    Run.AddRelicItem("Common_SecondChance");
    EXPECT_FALSE(Run.HeldRelics().empty());
    EXPECT_EQ(Run.Present(), Run.CurrentStageInfo());
    // The run still holds its relic and its stage. The flag alone must make HeldRelics empty and
    // Present null.
    Run.IsOn = false;
    EXPECT_TRUE(Run.HeldRelics().empty());
    EXPECT_EQ(Run.Present(), nullptr);
}

TEST_F(Runs, GiveBackPointsInSkillsThatDoNothingThere)
{
    UserProfile slot(2);
    // Vigour stands in both maps to show that Postprocess removes it from the run's and leaves the
    // campaign's 3 points. Might shows that other skills stay in the run.
    slot.Upgrade.ConquerorSkillLevel["Vigour"] = 3;
    slot.Upgrade.RoguelikeConquerorSkillLevel["Vigour"] = 3;
    slot.Upgrade.RoguelikeConquerorSkillLevel["Might"] = 2;
    slot.Upgrade.Postprocess();
    EXPECT_EQ(slot.Upgrade.RoguelikeConquerorSkillLevel.Keys(), std::vector<std::string>{"Might"});
    EXPECT_EQ(ValueIn(slot.Upgrade.ConquerorSkillLevel, "Vigour"), 3);
}

TEST_F(Runs, RevealUnidentifiedRelics)
{
    Begin();
    Enter("Respite");
    for (int copy = 0; copy < 2; ++copy)
        Run.AddRelicItem("Common_UnidentifiedRelic");
    // With the value at 1, a single cleared stage is enough to reveal both copies, and each
    // becomes a rare relic.
    for (RelicItem& relic : Run.RelicItems)
        relic.StatusValue = 1;
    // Entering the stage has moved the seed, so it is fixed only now, right before the clear that
    // draws from it.
    Run.Seed = 5; // another may reveal what brings new ones
    Run.ProcessStageClear(0, 5, 0);
    EXPECT_EQ(Run.GetRelicItemLevel("Common_UnidentifiedRelic"), 0);
    EXPECT_EQ(std::ranges::count(Run.RelicItems, RuneRarityType::Rare, &RelicItem::RarityType), 2);
}

TEST_F(Runs, KeepRelicsThatTheCatalogHasForgotten)
{
    Begin();
    PutRelicsAway(Run);
    Run.AddRelicItem("Common_SecondChance");
    SaveFile::Texts texts = Slot.Parts.Write();
    std::string& text = texts["stageProfile"];
    // 19 is the length of the old name. The new name doesn't contain the old one, so the search
    // comes to an end.
    for (std::size_t at; (at = text.find("Common_SecondChance")) != text.npos;)
        text.replace(at, 19, "Common_FormerChance");
    ProfileParts again;
    again.Read(texts);
    ASSERT_EQ(again.Stage.Run.RelicItems.size(), 1u);
    EXPECT_EQ(again.Stage.Run.RelicItems.front().Index(), "Common_FormerChance");
}

// -------------------------------------------------------------------------------------- history

TEST_F(Runs, AreScoredByOneTable)
{
    auto& stat = Slot.Stat;
    // An item that is missing from the score reads as (0, 0), so the checks below needn't tell a
    // missing entry from an empty one.
    const auto scoreOf = [&](std::string_view name, bool victory) {
        const RoguelikeScore score(Slot, victory);
        const auto item = std::ranges::find(score.Items, name, &RoguelikeScoreLogItem::NameKey);
        return item == score.Items.end() ? std::pair(0, 0)
                                         : std::pair(item->DetailValue, item->Score);
    };
    // The score goes by the exact seconds, the shown minutes are rounded: 1500 and 1500.5 both
    // show 25, but only the first earns 100. Halves go to the even minute, so 90 seconds (1.5) and
    // 150 seconds (2.5) both show 2.
    const struct
    {
        float Seconds;
        int Minutes, Score;
    } Times[] = {{1500, 25, 100}, {1500.5f, 25, 50}, {2401, 0, 0}, {90, 2, 100}, {150, 2, 100}};
    for (const auto& time : Times)
    {
        stat.RoguelikeClearTime = time.Seconds;
        EXPECT_EQ(scoreOf("@UI_SpeedClear", true), std::pair(time.Minutes, time.Score));
        EXPECT_EQ(scoreOf("@UI_SpeedClear", false), std::pair(0, 0));
    }
    stat.RoguelikeKill = 9;
    stat.RoguelikeMaxAnimaLevelTotal = 1;
    EXPECT_EQ(RoguelikeScore(Slot, false).Total, 0);

    // One short of the 500 at which falls bring 25, so the 50 points have to come from the other
    // two kinds of kill.
    stat.RoguelikeKillByFalling = 499;
    stat.RoguelikeKillByConsumable = 300;
    stat.RoguelikeKillByObject = 200;
    EXPECT_EQ(RoguelikeScore(Slot, false).Total, 50);
    stat.RoguelikeKillByFalling = 500;
    EXPECT_EQ(scoreOf("@UI_KillBonusFall", false), std::pair(-1, 25));
}

TEST_F(Runs, AreLoggedOnce)
{
    UserProfile slot(2);
    slot.Stage.Run.Begin("warden", 1);
    slot.Stage.Run.UnlockCharm(TrapType::Dart, 0);
    // It has the form of a charm's key, but no such charm exists, so the log must list it among
    // the sigils.
    slot.Stage.Run.UnlockedItems.Add("Dart_99"); // no charm
    slot.Stage.Run.UnlockedItems.Add("Gold");
    slot.Stage.Run.SetNextStage(StageCard("Respite"), 7);
    slot.Stage.Run.ProcessStageClear(10, 20, 5);
    slot.Stage.Run.IsCleared = true;
    slot.Stage.Run.ProcessLastStageClear();
    // Coming after ProcessLastStageClear, this call must leave one entry in the history and one
    // clear for the kit, not two.
    slot.Stage.RecordRoguelikeRunLog();
    EXPECT_EQ(slot.Stat.GetRoguelikeKitClearCounts("warden"), 1);

    EXPECT_EQ(UserStageProfile::GetRunLogPath(2), Folder / "SaveData_2_RunLogs.dat");
    const auto runs = UserStageProfile::LoadRunLogsFromFileStatic(2);
    ASSERT_EQ(runs.size(), 1u);
    EXPECT_EQ(runs[0].CollectedCharms, std::vector<std::string>{"Dart:0"});
    EXPECT_EQ(runs[0].CollectedSigils, (std::vector<std::string>{"Dart_99", "Gold"}));
    EXPECT_EQ(runs[0].ClearedStages, 1);
    EXPECT_EQ(runs[0].StageResults[0].StageSeed, 7);
    EXPECT_TRUE(runs[0].Victory);
    EXPECT_LT(runs[0].DurationSeconds, 60);
    EXPECT_GT(runs[0].StartTimeUtc.Ticks, 638'000'000'000'000'000);
}

// The program was killed when a lost run stood in the history, and not yet in the slot.
TEST_F(Runs, CountAsTheyEndedAtLast)
{
    const UtcTime start = UtcTime::Now();
    // Each call loads the history into a new profile, as a restarted program would. The shared
    // start time marks both endings as the same run, so the victory replaces the defeat instead of
    // standing beside it.
    const auto end = [&](bool isVictory) {
        UserProfile slot(2);
        slot.Stage.LoadRunLogsFromFile(2);
        slot.Stage.RoguelikeRunLogPending = true;
        slot.Stage.RoguelikeRunStartTimeTicks = start.Ticks;
        slot.Stage.Run.IsCleared = isVictory;
        slot.Stage.RecordRoguelikeRunLog();
    };
    const auto log = UserStageProfile::GetRunLogPath(2);
    RoguelikeRunLogEntry another;
    another.KitIndex = "another";
    end(false);
    end(true);
    RoguelikeRunLog::Append(log, another);
    const auto runs = RoguelikeRunLog::Load(log);
    ASSERT_EQ(runs.size(), 2u);
    EXPECT_TRUE(runs[0].Victory);
    EXPECT_EQ(runs[1].KitIndex, "another");
}

TEST_F(Runs, KeepTheirHistoryInFoldersOfAnyName)
{
    // The folder's name contains ".dat" too. Cutting at its first occurrence would spoil the
    // folder, so only the ending of the file's name may be replaced.
    EXPECT_EQ(RoguelikeRunLog::PathBeside("/home/a.data/SaveData_0.dat"),
              "/home/a.data/SaveData_0_RunLogs.dat");
    for (const char* text : {"2024-05-31T18:20:05.25Z", "2024-02-29T00:00:00Z"})
        EXPECT_EQ(UtcTime::Parse(text).Text(), text);
    EXPECT_EQ(UtcTime::Parse("0001-01-01T00:00:01Z").Ticks, UtcTime::TicksPerSecond);

    // The trap's own name has an underscore, so the index is what follows the last one:
    // Spawner_Demon and 1.
    const auto charm = CharmKey::Parse("Spawner_Demon_1");
    ASSERT_TRUE(charm);
    EXPECT_EQ(charm->Trap, TrapType::Spawner_Demon);
    EXPECT_EQ(charm->Index, 1);
    for (const char* none : {"", "_1", "Spike_", "Spike", "spike_0"})
        EXPECT_FALSE(CharmKey::Parse(none)) << none;
}

// The map shows the labyrinth that the run will then enter.
TEST_F(Runs, SeedLabyrinthsBeforeAndWhileTheyArePlayed)
{
    const StageData& labyrinth = *DataManager::GetStageData("Labyrinth");
    UserProfile slot(-1);
    // Computed anew at each call, so it follows whatever the test changes in the slot.
    const auto seed = [&] { return labyrinth.RandomSeed(slot.GetStageCircumstances(labyrinth)); };
    const int first = seed();
    slot.Game.StageClearInfo["Labyrinth"].ClearCount = 1;
    // Outside a run the seed is a plain sum: 1 for the clear and 12345 for each ascension, so two
    // ascensions lead to first + 24691.
    EXPECT_EQ(seed(), first + 1);
    slot.Game.AscensionCount = 2;
    EXPECT_EQ(seed(), first + 1 + 2 * 12345);

    slot.Stage.Run.Begin("warden", 0);
    slot.Stage.Run.AddRelicItem("Rare_QuietHorn");
    const int shown = seed();
    slot.Stage.Run.SetNextStage(StageCard("Labyrinth"), shown);
    EXPECT_EQ(seed(), shown);
    // The seed isn't frozen on entry. It is still computed from the stage's info, so another Gem
    // gives another labyrinth.
    slot.Stage.Run.CurrentStageInfo()->Gem = 1;
    EXPECT_NE(seed(), shown);
    EXPECT_EQ(labyrinth.DifficultyFactor(slot.GetStageCircumstances(labyrinth)),
              labyrinth.BaseDifficultyFactor + 1);
}
