/*
 * Checks the rules of a player's progress: how stored texts become parts, what victories, levels
 * and missions pay, what unlocks things, and how decks, mastery and skills are limited. Most tests
 * build a UserProfile(-1), change its parts directly or through their methods, and read the result
 * through another part, because the parts depend on each other. During a roguelike run,
 * Belongings, the deck and the levels are those of the run, and clearing Run.IsOn brings the
 * campaign's back. UserProfile::SelectedStageData and the names in Missing are static, so they
 * don't belong to a single slot.
 */
#include "SlotsInUse.h"

#include "data/Creatures.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/stages/StageMissionData.h"

#include "engine/core/Missing.h"

#include <algorithm>

using Progress = Slots;

// --------------------------------------------------------------------------------- stored texts

TEST_F(Progress, MergesStoredMapsIntoTheFirstOnesAndReplacesArrays)
{
    // The stored map names Spike only, and the other traps keep the entries they start with. The
    // experience is beyond 32 bits on purpose, the unknown member is skipped, and null is no
    // error.
    const auto game = PartFrom("gameProfile", R"({"PermanentBonusUpgradeLevel":{"Spike":2},
        "EXP":9000000000,"Unheard":[{}],"LastClearedStageID":null})",
                               &ProfileParts::Game);
    EXPECT_EQ(game.PermanentBonusUpgradeLevel.Size(), std::size_t(TrapType::Count));
    EXPECT_EQ(*game.PermanentBonusUpgradeLevel.Find(TrapType::Spike), 2);
    EXPECT_EQ(*game.PermanentBonusUpgradeLevel.Find(TrapType::Dart), 0);
    EXPECT_EQ(game.EXP(), 9'000'000'000);
    EXPECT_EQ(game.LastEXP(), 0);

    // Maps are merged here as well, so Chakram keeps its first level 1 beside the stored 7 of
    // Dart.
    const auto upgrade = PartFrom("upgradeProfile", R"({"UpgradeLevel":{"Dart":7},
        "SkillMasteryLevel":{"Elite":[0,1,2,3,4,5,6,7,8,9]},"TraitSelections":{"Spike":[1,2,0]},
        "HistoricalMaxUpgradeLevels":{"Dart":9},"ManuallyUnlockedItems":["Rune_Blood"],
        "HeroSkillLevels":null})",
                                  &ProfileParts::Upgrade);
    EXPECT_EQ(*upgrade.UpgradeLevel.Find(TrapType::Dart), 7);
    EXPECT_EQ(*upgrade.UpgradeLevel.Find(TrapType::Chakram), 1);
    EXPECT_EQ(upgrade.GetHistoricalMaxUpgradeLevel(TrapType::Spike), 1);
    // Ten levels were stored and twelve are needed now, so two zeros are added at the end.
    EXPECT_EQ(*upgrade.SkillMasteryLevel.Find(SkillTreeType::Elite),
              (std::vector{0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 0, 0}));
    EXPECT_EQ(*upgrade.TraitSelections.Find(TrapType::Spike), (std::vector{1, 2, 0}));
    EXPECT_TRUE(upgrade.IsRuneManuallyUnlocked(DifficultyType::Blood));
}

TEST_F(Progress, LengthensStatisticsOfAGameWithFewerKinds)
{
    // The rows and the list of rows are both too short. Both are filled up, since the getters look
    // up a place by the number of a kind, and kinds that came later lie beyond the stored end.
    const auto stat = PartFrom("statProfile", R"({"TrapStats":[[1,2,3],[4]],
        "UnitDeathStats":[[1,0,5]],"UnitEncounter":[true],"RoguelikeTrapClearCounts":[3],
        "GlobalStats":{"UniqueItemFound":25},"StageCommonStats":{"Respite":{"Fail":10}}})",
                               &ProfileParts::Stat);
    EXPECT_EQ(stat.TrapStats.size(), std::size_t(TrapType::Count));
    EXPECT_EQ(stat.GetTrapCommonStat(TrapType::Spike, TrapCommonStatKey::Damage), 3);
    EXPECT_EQ(stat.TrapStats[static_cast<std::size_t>(TrapType::Rocket)].size(), 22u);
    // The reasons add up to 1 + 0 + 5 = 6, and leaving out the portals takes off the 5.
    EXPECT_EQ(stat.GetUnitTotalDeathCount(static_cast<UnitType>(0)), 6);
    EXPECT_EQ(stat.GetUnitTotalDeathCount(static_cast<UnitType>(0), true), 1) << "not the portals";
    EXPECT_FALSE(stat.GetUnitEncounter(static_cast<UnitType>(73)));
    EXPECT_EQ(stat.GetRoguelikeTrapClearCounts(TrapType::DecorationBoulder), 0);
    // Counters are stored in tenths, so 25 is 2.5 and is cut to 2.
    EXPECT_EQ(stat.GetGlobalStat(GlobalStatKey::UniqueItemFound), 2);
    EXPECT_TRUE(stat.StageFailRecorded);
    EXPECT_FALSE(stat.IsFirstFail);

    // Null has to leave the tables at their full size, or the first lookup would go past the end.
    const auto empty = PartFrom("statProfile", R"({"StageCommonStats":null,"TrapStats":null})",
                                &ProfileParts::Stat);
    EXPECT_FALSE(empty.StageFailRecorded);
    EXPECT_EQ(empty.TrapStats.size(), std::size_t(TrapType::Count));
}

TEST_F(Progress, ReadsBackWhatItWrites)
{
    UserProfile slot(-1);
    slot.Stage.Run.Begin("trapper", 2);
    slot.Stage.Run.SetNextStage(StageCard("Respite"), 77);
    slot.Game.SetStageClearInfo("OriginDepths", {.Gem = 3, .EXP = 1200});
    // CreateFromCurrentProfile takes no slot, so InitForTitle has to set up a current profile
    // before it.
    slot.Game.SetPreset(
        1, *[&] {
            UserProfile::InitForTitle();
            return GamePresetData::CreateFromCurrentProfile();
        }());
    slot.Stat.AddStageCommonStat("Respite", StageCommonStatKey::TotalEXPGain, 12.34f);
    slot.World.GiveCard({.StringValue = "Common_RerollDie"});
    slot.Stage.Run.IsOn = false; // it is never saved

    // The text is written, read and written again, and both texts have to be equal. This finds
    // each value that is written but not read back in the same form.
    const auto texts = slot.Parts.Write();
    ProfileParts again;
    again.Read(texts);
    for (const auto& [name, text] : again.Write())
        EXPECT_EQ(text, *texts.Find(name)) << name;
    // A field that Write forgets would be missing in both texts and pass the loop above, so some
    // values are looked at directly.
    EXPECT_EQ(again.Stage.Run.StageCursor(), 0);
    EXPECT_EQ(again.Stage.Run.RelicItems.size(), 1u);
}

// ------------------------------------------------------------------------------ levels and gems

TEST_F(Progress, RewardsEachLevelOnce)
{
    UserProfile slot(-1);
    const int before = slot.Campaign.Gems;
    // Sets the experience only. The gems for the levels wait until UpdateLevel compares the level
    // with the last one that was rewarded.
    slot.Game.SetEXP(DataManager::CalcLevelRequiredEXP(4, 0));
    ASSERT_EQ(slot.Game.Level(), 4);
    slot.UpdateLevel();
    // Each level brings as many gems as its number, so levels 2, 3 and 4 bring 9 in one call,
    // though none of them was rewarded on its own.
    EXPECT_EQ(slot.Campaign.Gems, before + 2 + 3 + 4);
    slot.UpdateLevel();
    EXPECT_EQ(slot.Campaign.Gems, before + 2 + 3 + 4);
    // The running number of gems has to agree with the one that is worked out anew from the whole
    // progress.
    EXPECT_EQ(slot.Campaign.Gems, slot.Game.CalcRemainGemCount());

    // Level 50 is the last one, and only what goes beyond its threshold counts as too much; below
    // it the result is 0 and not negative.
    const std::int64_t last = DataManager::CalcLevelRequiredEXP(50, 0);
    EXPECT_EQ(slot.Game.CalcOverGainEXP(last - 1), 0);
    EXPECT_EQ(slot.Game.CalcOverGainEXP(last + 123), 123);
}

TEST_F(Progress, CountsWhatStagesAndMissionsBring)
{
    UserProfile slot(-1);
    slot.Game.SetStageClearInfo("GroveVault", {.Gem = 3}); // itself brings 2 more
    slot.Game.SetStageClearInfo("Random42_3", {.Gem = 2}); // no stage of the catalog
    StageMissionRewardData reward;
    reward.RewardType = StageMissionRewardType::Gem;
    reward.IntValue = 4;
    slot.Game.ApplyStageMissionReward(reward);
    // Adds up the stars of GroveVault, its own 2 gems, the stars of the unknown stage and the
    // mission: 3 + 2 + 2 + 4 = 11.
    EXPECT_EQ(slot.Game.CalcTotalGemCount(), 3 + 2 + 2 + 4);

    // The reward still has the value 4, but the bonus ends at 1, so this type counts missions and
    // not amounts.
    reward.RewardType = StageMissionRewardType::GoldMultiplier;
    slot.Game.ApplyStageMissionReward(reward);
    EXPECT_EQ(*slot.Game.PermanentBonuses.Find(PermanentBonusType::GoldMultiplier), 1);
}

// --------------------------------------------------------------------------------------- stages

TEST_F(Progress, PaysOnlyWhatGoesBeyondTheBest)
{
    UserProfile slot(-1);
    auto& game = slot.Game;
    using Reward = StageRecords::Reward;
    // The first victory pays in full. The next one pays only the difference to the best: 1200 -
    // 1000 = 200 experience and 3 - 2 = 1 gem.
    EXPECT_EQ(game.SetStageClearInfo("OriginDepths", {.Gem = 2, .EXP = 1000}),
              (Reward{1000, 2, 0}));
    EXPECT_EQ(game.SetStageClearInfo("OriginDepths", {.Gem = 3, .EXP = 1200}), (Reward{200, 1, 0}));
    // A worse result pays 0 instead of taking something back, and the best one stays.
    EXPECT_EQ(game.SetStageClearInfo("OriginDepths", {.Gem = 1, .EXP = 900}), (Reward{0, 0, 0}));
    EXPECT_TRUE(slot.IsStageInstalledOnBoard("OriginDepths"));

    // Labyrinth pays its whole experience each time, so the second victory brings 1200 and not
    // 200. Unlike OriginDepths it isn't put on the board by its first victory either.
    EXPECT_EQ(game.SetStageClearInfo("Labyrinth", {.Gem = 1, .EXP = 1000}).EXP, 1000);
    EXPECT_EQ(game.SetStageClearInfo("Labyrinth", {.Gem = 1, .EXP = 1200}).EXP, 1200);
    EXPECT_FALSE(slot.IsStageInstalledOnBoard("Labyrinth"));
}

TEST_F(Progress, PaysForNewRunesOnce)
{
    UserProfile slot(-1);
    const StageRecords::Runes runes = [] {
        StageRecords::Runes chosen;
        chosen[DifficultyType::Blood] = 2;
        chosen[DifficultyType::Fort] = 1;
        chosen[DifficultyType::Breeze] = 1;
        return chosen;
    }();
    // ClearRunes only points to the runes, so they need a variable that lives at least as long as
    // the result; a temporary would be gone before it is used.
    const StageRecords::Result victory{
        .Gem = 3, .EXP = 25, .ClearRuneCount = 2, .ClearRunes = &runes};
    EXPECT_EQ(slot.Game.SetStageClearInfo("Respite", victory).ShopGold, 110);
    EXPECT_EQ(slot.Game.GetDifficultyRuneItem(DifficultyType::Blood)->EXP, 2)
        << "2.5, half to even";
    // The same runes at the same levels are in the history by now, so the shop gold isn't paid
    // again.
    EXPECT_EQ(slot.Game.SetStageClearInfo("Respite", victory).ShopGold, 0);

    // Copies the runes that were paid already and adds two, so that any gold can only come from
    // the new ones. Veil doesn't enter the history, and an endless run doesn't raise the number of
    // victories, which stays at 2.
    StageRecords::Runes endless = runes;
    endless[DifficultyType::Infinity] = 1;
    endless[DifficultyType::Veil] = 1;
    StageRecords::Result last{.EXP = 10, .ClearRunes = &endless, .IsEndless = true};
    EXPECT_EQ(slot.Game.SetStageClearInfo("Respite", last).ShopGold, 50);
    const StageClearInfo& info = *slot.Game.GetStageClearInfo("Respite");
    EXPECT_FALSE(info.ClearRunesHistory.Contains(DifficultyType::Veil));
    EXPECT_EQ(info.ClearCount, 2);
}

TEST_F(Progress, FixesRunesUntilTheyWereUsed)
{
    UserProfile slot(-1);
    // Refers to the item in the slot, so the checks below see each change without looking it up
    // again.
    const RuneItem& rune = *slot.Game.GetDifficultyRuneItem(DifficultyType::Blood);
    // The order is choose, fix, use, clear. Using a rune that isn't fixed does nothing, and
    // clearing one that isn't used leaves it fixed; only the whole sequence sets it free again.
    slot.Game.GetDifficultyRuneLevels("Respite")[DifficultyType::Blood] = 2;
    slot.Game.UseDifficultyRunes("Respite");
    EXPECT_FALSE(rune.IsUsed) << "it wasn't fixed";
    slot.Game.FixDifficultyRunes("Respite");
    slot.Game.ClearUsedDifficultyRunes("Respite");
    EXPECT_TRUE(rune.IsFixed) << "it wasn't used";
    slot.Game.UseDifficultyRunes("Respite");
    slot.Game.ClearUsedDifficultyRunes("Respite");
    EXPECT_FALSE(rune.IsFixed || rune.IsUsed);
}

TEST_F(Progress, RaisesExperienceByTheRunesInForce)
{
    UserProfile slot(-1);
    // CalcExpRatio takes no stage but asks the selected one, whose rune levels are changed below.
    UserProfile::SelectedStageData = *DataManager::GetStageData("Respite");
    EXPECT_EQ(slot.Stage.CalcExpRatio(), 1);
    auto& runes = slot.Game.GetDifficultyRuneLevels("Respite");
    runes[DifficultyType::Breeze] = runes[DifficultyType::Blood] = 1;
    runes[DifficultyType::Fort] = 0;
    EXPECT_EQ(slot.Stage.ActivatedRuneCount(), 1) << "Breeze makes it easier";
    const auto bonus = [&](DifficultyType type) {
        return slot.Game.GetDifficultyRuneItem(type)->GetEXPMultiplier(1);
    };
    // Breeze isn't counted as an activated rune, but its multiplier is still part of the sum. Fort
    // is in the map with level 0 and adds nothing to either.
    EXPECT_FLOAT_EQ(slot.Stage.CalcExpRatio(),
                    1 + bonus(DifficultyType::Breeze) + bonus(DifficultyType::Blood));
}

TEST_F(Progress, KeepsMissionsAndRewardsApart)
{
    StageClearInfo info;
    EXPECT_FALSE(info.IsInstalled());
    info.SetMissionClear(1);
    info.SetFixedRewardCount(3);
    // One number holds both: the count of rewards in the upper 16 bits and the missions in the
    // lower ones, where mission 1 has the bit of value 4.
    EXPECT_EQ(info.MissionState, 3 * 65536 + 4);
    EXPECT_EQ(info.GetFixedRewardCount(), 3);
    // A count of -1 sets all the upper bits. It has to come back with its sign and must not touch
    // the missions below.
    info.SetFixedRewardCount(-1);
    EXPECT_EQ(info.GetFixedRewardCount(), -1);
    EXPECT_TRUE(info.GetMissionClear(1));
}

TEST_F(Progress, RemembersOnlyVictoriesAfterAnAscension)
{
    UserProfile slot(-1);
    slot.Game.SetStageClearInfo("Respite", {.Gem = 2, .EXP = 9, .MissionClearState = {true, true}});
    slot.Game.SetStageInstallInfo("Respite", 1, 1);
    slot.World.GiveCard({.SpellType = WorldMapSpellType::Gem});
    slot.World.GiveCard({.SpellType = WorldMapSpellType::Gem, .ExpiresOnLoginDay = 4});
    slot.Belongings().ShopItemPurchaseCounts["Charm_Dart_0"] = 1;
    slot.Belongings().ShopItemPurchaseCounts["Card_Plains"] = 1;
    slot.Upgrade.SetUpgradeLevel(TrapType::Dart, 9);
    // The second ascension finds the stars of this life gone already. What is remembered from
    // earlier lives must not be overwritten with that.
    for (int life = 1; life <= 2; ++life)
        slot.Ascension(life);

    const StageClearInfo& info = *slot.Game.GetStageClearInfo("Respite");
    EXPECT_TRUE(info.FirstCleared);
    EXPECT_TRUE(info.HasEverClearedMission(1));
    EXPECT_EQ(info.Gem, 0);
    EXPECT_FALSE(info.IsInstalled());
    EXPECT_EQ(slot.Belongings().TileInventory.size(), 1u);
    // The bought charm is kept for good, while the land card can be bought anew in the next life.
    EXPECT_EQ(slot.Belongings().ShopItemPurchaseCounts.Keys(),
              std::vector<std::string>{"Charm_Dart_0"});
    EXPECT_EQ(slot.Belongings().TileInfos.size(), 13u);
    // The level falls back to 1, but the highest one ever reached is kept beside it.
    EXPECT_EQ(slot.Upgrade.GetRealUpgradeLevel(TrapType::Dart), 1);
    EXPECT_EQ(slot.Upgrade.GetHistoricalMaxUpgradeLevel(TrapType::Dart), 9);
    EXPECT_TRUE(slot.Game.GetDifficultyRuneItem(DifficultyType::Blood));

    EXPECT_TRUE(slot.Game.IsTrapUnlocked(TrapType::Chakram));
    EXPECT_FALSE(slot.Game.IsTrapUnlocked(TrapType::Slot));
    EXPECT_FALSE(slot.Game.IsTrapUnlocked(TrapType::DecorationBoulder));
    // The result tells whether something was added, so a second call in a row returns false.
    EXPECT_TRUE(slot.World.EnsureAscensionBuildingUnlocks());
    EXPECT_FALSE(slot.World.EnsureAscensionBuildingUnlocks());
}

// -------------------------------------------------------------------------------------- unlocks

TEST_F(Progress, UnlocksByLevelMissionPurchaseAndStatistic)
{
    UserProfile slot(-1);
    UnlockCondition level, mission, purchase, statistic;
    level.Level = 2;
    mission.Stage = "Respite";
    mission.StageMission = 1;
    purchase.Purchase = "TrapSlot";
    const auto isMet = [&](const UnlockCondition& condition) {
        return condition.IsUnlocked(slot.Progress());
    };
    // A condition that asks for nothing isn't met, so a forgotten one keeps its item locked.
    EXPECT_FALSE(isMet({}));
    EXPECT_FALSE(isMet(level));
    slot.Game.SetEXP(DataManager::CalcLevelRequiredEXP(2, 0));
    EXPECT_TRUE(isMet(level));

    slot.Game.SetStageClearInfo("Respite", {.Gem = 1, .MissionClearState = {true}});
    // Missions count from 0, so a list with one entry only fulfils mission 0, and mission 1 needs
    // the second entry.
    EXPECT_FALSE(isMet(mission));
    slot.Game.SetStageClearInfo("Respite", {.Gem = 1, .MissionClearState = {true, true}});
    EXPECT_TRUE(isMet(mission));

    EXPECT_FALSE(isMet(purchase));
    slot.Belongings().ShopItemPurchaseCounts["TrapSlot"] = 1;
    EXPECT_TRUE(isMet(purchase));

    // Traps hand over tenths; the counters of stages make them themselves.
    slot.Stat.AddTrapStat(TrapType::Spike, {0, 1010, 0, 0, 0, 0, 0, 1019});
    // Given as 101 and stored as 1010, unlike the row of the trap above, which holds tenths
    // already.
    slot.Stat.AddStageCommonStat("Respite", StageCommonStatKey::Start, 101);
    for (const char* name : {"Spike.Kill", "Spike.SpentGold", "Respite.Start"})
    {
        statistic.StatName = name;
        statistic.StatValue = 100;
        // The value has to be greater than the limit, not equal. Both 1010 and 1019 are 101 after
        // the division by ten, which exceeds 100 but not 101.
        EXPECT_TRUE(isMet(statistic)) << name;
        statistic.StatValue = 101;
        EXPECT_FALSE(isMet(statistic)) << name;
    }
    // Without a dot there is no counter to look up, so the condition stays unmet and the log names
    // the text.
    statistic.StatName = "Spike";
    EXPECT_FALSE(isMet(statistic));
    EXPECT_TRUE(HasLogged("Can't parse stat name Spike"));
}

TEST_F(Progress, ConsolesWhoLostAStageOfTheCampaign)
{
    UserProfile slot(-1);
    // A root folder marks a stage that isn't part of the campaign, and a defeat there must not
    // unlock Breeze. After the reset the same counter does.
    UserProfile::SelectedStageData.emplace().RootFolder = "somebody's map";
    slot.Stat.AddStageCommonStat("theirs", StageCommonStatKey::Fail, 1);
    EXPECT_FALSE(slot.Game.IsDifficultyRuneUnlocked(DifficultyType::Breeze));
    UserProfile::SelectedStageData.reset();
    slot.Stat.AddStageCommonStat("Respite", StageCommonStatKey::Fail, 1);
    EXPECT_TRUE(slot.Game.IsDifficultyRuneUnlocked(DifficultyType::Breeze));
}

TEST_F(Progress, AddsUpStatisticsAndKeepsMaxima)
{
    UserStatProfile stat;
    const auto most = TrapCommonStatKey::MaxKill;
    UserStatProfile::Row row(12);
    // Maxima arrive as negative numbers and are kept by their size: 5, then 7, and the later 3
    // doesn't lower it.
    for (auto [value, expected] : {std::pair{-5, 5}, {-7, 7}, {-3, 7}})
    {
        row[static_cast<std::size_t>(most)] = value;
        stat.AddTrapStat(TrapType::Dart, row);
        EXPECT_EQ(stat.GetTrapCommonStat(TrapType::Dart, most), expected);
    }
    // 0.25 is 2.5 tenths and is stored as 2. This getter returns the tenths themselves, not whole
    // numbers.
    stat.AddStageCommonStat("Respite", StageCommonStatKey::TotalEXPGain, 0.25f);
    EXPECT_EQ(stat.GetStageCommonStat("Respite", StageCommonStatKey::TotalEXPGain), 2);
    for (int victory = 0; victory < 3; ++victory)
        stat.AddStageCommonStat("Respite", StageCommonStatKey::ClearGem3, 1);
    EXPECT_EQ(stat.GetAllStageClearCount(), 3);

    // With a stage of somebody else selected, the victory isn't added to the number for all
    // stages.
    UserProfile::SelectedStageData.emplace().RootFolder = "somebody's map";
    stat.AddStageCommonStat("Respite", StageCommonStatKey::ClearGem3, 1);
    EXPECT_EQ(stat.GetAllStageClearCount(), 3);

    // Joining two statistics doubles the counters, 3 + 3 = 6, but a maximum stays the greater of
    // both, 7 and not 14.
    UserStatProfile sum = stat;
    sum.Add(stat);
    EXPECT_EQ(sum.GetAllStageClearCount(), 6);
    EXPECT_EQ(sum.GetTrapCommonStat(TrapType::Dart, most), 7);
}

// ---------------------------------------------------------------------------------------- decks

TEST_F(Progress, SizesAndRepairsDecks)
{
    UserProfile slot(-1);
    slot.Stage.SetDeckSize(6);
    slot.Bonuses.SlotSize = 1;
    slot.Bonuses.SlotSizeLimit = 8;
    slot.Belongings().ShopItemPurchaseCounts["TrapSlot"] = 2;
    // The size is 6 + 1 + 2 = 9 and is cut to the limit of 8.
    EXPECT_EQ(slot.Stage.DeckSize(), 8);
    slot.Bonuses.SlotSize = -8;
    // Now 6 - 8 + 2 = 0, but a deck keeps at least one place.
    EXPECT_EQ(slot.Stage.DeckSize(), 1);

    using Deck = std::vector<ConsumableTrapType>;
    const auto Frost = ConsumableTrapType::Frost, None = ConsumableTrapType::Count;
    // The first deck is too short and the second holds the same thing twice. Both end with Frost
    // and one empty place.
    for (const Deck& stored : {Deck{Frost}, Deck{Frost, Frost}})
    {
        slot.Belongings().ConsumableDeck = stored;
        slot.Belongings().Deck = {TrapType::Dart, TrapType::DecorationBoulder};
        slot.Stage.Postprocess();
        EXPECT_EQ(slot.Belongings().ConsumableDeck, (Deck{Frost, None}));
        EXPECT_EQ(slot.Belongings().Deck[1], TrapType::Count);
    }
    slot.Stage.UnlockHero(UnitType::Heroic_Necromancer);
    slot.Stage.UnlockHero(UnitType::Heroic_Fisherman);
    // The first hero who is unlocked is chosen, and later ones don't replace him.
    EXPECT_EQ(slot.Stage.HeroUnit, UnitType::Heroic_Necromancer);
    slot.Stage.UnlockedHeroUnits.pop_back();
    slot.Stage.HeroUnit = UnitType::Heroic_Fisherman; // who isn't the player's
    slot.Stage.Postprocess();
    EXPECT_EQ(slot.Stage.ChooseHero(), UnitType::Heroic_Necromancer);
}

TEST_F(Progress, AppliesAPresetToTheDeckAsItIsNow)
{
    UserProfile slot(-1);
    slot.Stage.SetDeckSize(4);
    slot.Stage.SetDeck({TrapType::Axe, TrapType::Axe, TrapType::Axe, TrapType::Axe});
    for (const TrapType trap : {TrapType::Spike, TrapType::Axe})
        slot.Upgrade.UnlockCharm(trap, 0);
    GamePresetData preset;
    // An entry of -1 takes the charm off. Spike has no entry, which is why its charm stays on.
    preset.ActiveCharms[TrapType::Axe] = -1;
    const auto unknown = static_cast<TrapType>(99); // a newer version may know it
    preset.TrapDeck = {TrapType::Spike, TrapType::DecorationBoulder, unknown};
    preset.UpgradeLevel[TrapType::Spike] = 3;
    preset.UpgradeLevel[TrapType::Axe] = 9;
    preset.EquippedSigils = {"Gold"}; // which isn't unlocked any more
    // Makes the remaining gems exactly the price of Spike 3 and Axe 2: the bonus is that price
    // less what remains now, so the old remainder cancels out. Level 9 for Axe is then out of
    // reach.
    slot.Game.PermanentBonusGem = UserUpgradeProfile::GemsForUpgradeLevel(TrapType::Spike, 3) +
                                  UserUpgradeProfile::GemsForUpgradeLevel(TrapType::Axe, 2) -
                                  slot.Game.CalcRemainGemCount();
    slot.ApplyPreset(preset);
    EXPECT_EQ(slot.Upgrade.GetRealUpgradeLevel(TrapType::Axe), 2) << "no gems are left";
    EXPECT_EQ(slot.Campaign.Gems, 0);
    EXPECT_TRUE(slot.Belongings().EquippedSigils.empty());
    EXPECT_EQ(slot.Upgrade.GetActiveCharm(TrapType::Axe), -1);
    EXPECT_EQ(slot.Upgrade.GetActiveCharm(TrapType::Spike), 0) << "it was won since";
    // The decoration and the unknown trap become empty places. The deck keeps its 4 places
    // although the preset has 3, and nothing of the old Axe deck is left in the last one.
    EXPECT_EQ(slot.Stage.Deck(),
              (std::vector{TrapType::Spike, TrapType::Count, TrapType::Count, TrapType::Count}));
    EXPECT_EQ(slot.Upgrade.GetRealUpgradeLevel(TrapType::Spike), 3);

    // In a run a preset must change neither the deck of the run nor, as the last line shows after
    // the run, the levels of the campaign.
    slot.Stage.Run.Begin("trapper", 0);
    const std::vector<TrapType> deck = slot.Stage.Deck();
    slot.ApplyPreset({});
    EXPECT_EQ(slot.Stage.Deck(), deck);
    slot.Stage.Run.IsOn = false;
    EXPECT_EQ(slot.Upgrade.GetRealUpgradeLevel(TrapType::Spike), 3);
}

TEST_F(Progress, CountsNobodyAsKilledWhoGotAway)
{
    UserProfile slot(-1);
    // A reference into the statistics, so the two reasons are set in the slot itself. Only the 3
    // who died of damage count, not the 40 who reached the goal.
    auto& reasons = slot.Stat.UnitDeathStats[static_cast<std::size_t>(UnitType::Peasant)];
    reasons[static_cast<std::size_t>(UnitDeathReason::Damage)] = 3;
    reasons[static_cast<std::size_t>(UnitDeathReason::ArrivedAtGoal)] = 40;
    EXPECT_EQ(slot.Progress().KillsOf(UnitType::Peasant), 3);
}

TEST_F(Progress, TellsNamesThatNothingHas)
{
    UserProfile slot(-1);
    // Other tests may have left names in this list, so it is emptied first, and again at the end
    // for those that follow.
    Missing::Forget();
    slot.World.GetShopItemPurchaseCount("TrapSlot");
    slot.Upgrade.GetConquerorSkillLevel("Might");
    EXPECT_EQ(Missing::All(), std::vector<std::string>());

    // Each lookup has one misspelled name. They don't fail, they only report it, so four calls
    // leave four names.
    slot.World.GetShopItemPurchaseCount("TrapSolt");
    slot.Upgrade.GetConquerorSkillLevel("Migth");
    slot.Upgrade.GetHeroSkillLevel(HeroSkillOwnerType::Familiar, "Naps");
    slot.Upgrade.IsSigilUnlocked("Glod");
    EXPECT_EQ(Missing::All().size(), 4u);
    Missing::Forget();
}

// --------------------------------------------------------------------------- mastery and skills

TEST_F(Progress, TellsMasteryByWhereThePlayerIs)
{
    UserProfile slot(-1);
    // Level 4 is still tier 0, and 5 is tier 1. Levels outside the range are held at its ends: 99
    // gives tier 3 and -3 gives tier 0.
    for (auto [level, tier] : {std::pair{4, 0}, {5, 1}, {15, 3}, {99, 3}, {-3, 0}})
        EXPECT_EQ(UserUpgradeProfile::GetTierLevel(level), tier);

    slot.Upgrade.SetUpgradeLevel(TrapType::Dart, 4);
    slot.Game.PermanentBonusUpgradeLevel[TrapType::Dart] = 2;
    EXPECT_EQ(slot.Upgrade.GetUpgradeLevel(TrapType::Dart), 6);
    slot.Bonuses.IsBattle = true;
    slot.Bonuses.TrapMasteryBonus[static_cast<std::size_t>(TrapType::Dart)] = 1;
    slot.Bonuses.MasteryLevel = {2, -1};
    // The trap's own bonus is added before the pair for all traps is used as factor and summand:
    // (4 + 2 + 1) * 2 - 1 = 13.
    EXPECT_EQ(slot.Upgrade.GetUpgradeLevel(TrapType::Dart), 13);

    slot.Stage.Run.Begin("warden", 0);
    EXPECT_EQ(slot.Upgrade.GetUpgradeLevel(TrapType::Dart), 1);
    // In a run only traps that it has can be raised, so this neither adds Chakram to the run nor
    // reaches the campaign.
    slot.Upgrade.SetUpgradeLevel(TrapType::Chakram, 5); // the run has none
    EXPECT_EQ(slot.Upgrade.GetUpgradeLevel(TrapType::Chakram), 0);
    EXPECT_EQ(*slot.Upgrade.UpgradeLevel.Find(TrapType::Dart), 4);
}

TEST_F(Progress, LeavesTheCampaignAloneInARun)
{
    UserProfile slot(-1);
    slot.Game.PermanentBonusGem = 50;
    slot.Upgrade.SetUpgradeLevel(TrapType::Dart, 4);
    slot.Upgrade.SetConquerorSkillLevel("Might", 30);
    const int gems = slot.Game.CalcRemainGemCount();

    slot.Stage.Run.Begin("trapper", 0);
    // Only traps that the run has are set, so the loop doesn't add entries to the map it is
    // walking over.
    for (const auto& [trap, level] : slot.Stage.Run.TrapLevels)
        slot.Upgrade.SetUpgradeLevel(trap, 9);
    EXPECT_EQ(slot.Game.CalcRemainGemCount(), gems);
    slot.Upgrade.SetConquerorSkillLevel("Might", 3);
    // These are the gems of the run. CalcRemainGemCount works on the campaign and has to give the
    // same number as before.
    slot.Belongings().Gems = 7;
    EXPECT_EQ(slot.Game.CalcRemainGemCount(), gems);
    slot.Stage.Run.IsOn = false;
    EXPECT_EQ(slot.Upgrade.GetConquerorSkillLevel("Might"), 30);
}

TEST_F(Progress, EquipsWhatIsUnlocked)
{
    UserProfile slot(-1);
    const auto& [sigil, data] = *DataManager::GetSigilDatas().begin();
    // A sigil that isn't unlocked is ignored, and so is one that is equipped already, as the two
    // calls below show.
    slot.Upgrade.SetSigil(sigil);
    EXPECT_TRUE(slot.Belongings().EquippedSigils.empty());
    slot.Upgrade.UnlockSigil(sigil);
    const int sockets = slot.Upgrade.GetEmptySigilSockets();
    slot.Upgrade.SetSigil(sigil);
    slot.Upgrade.SetSigil(sigil);
    EXPECT_EQ(slot.Belongings().EquippedSigils.size(), 1u);
    EXPECT_EQ(slot.Upgrade.GetEmptySigilSockets(), sockets - data.Cost);
    slot.Belongings().EquippedSigils.push_back("long gone");
    // A sigil without data has no cost to look up and takes one socket, so it can't be carried for
    // nothing.
    EXPECT_EQ(slot.Upgrade.GetEmptySigilSockets(), sockets - data.Cost - 1);

    EXPECT_EQ(slot.Upgrade.GetActiveCharm(TrapType::Dart), -1);
    // The first charm of a trap is put on at once. The next one leaves it there, even though its
    // number is lower.
    slot.Upgrade.UnlockCharm(TrapType::Dart, 1);
    slot.Upgrade.UnlockCharm(TrapType::Dart, 0);
    EXPECT_EQ(slot.Upgrade.GetActiveCharm(TrapType::Dart), 1);
    slot.Upgrade.UnlockHiddenStage("Respite"); // isn't hidden
    EXPECT_FALSE(slot.Upgrade.IsHiddenStageUnlocked("Respite"));
    slot.Upgrade.UnlockHiddenStage("QuietPond");
    EXPECT_TRUE(slot.Upgrade.IsHiddenStageUnlocked("QuietPond"));
}

TEST_F(Progress, LearnsSkillsWithinTheirLimits)
{
    UserProfile slot(-1);
    UserUpgradeProfile& skills = slot.Upgrade;
    skills.SetSkillLevel(SkillType::Elite_11, 2);
    EXPECT_EQ(skills.GetRealSkillLevel(SkillTreeType::Elite, 11), 2);
    // Count is no skill, so nothing is stored and the points spent stay at 2.
    skills.SetSkillLevel(SkillType::Count, 2);
    EXPECT_EQ(skills.CalcSpentSkillPoint(), 2);
    slot.Bonuses.SkillLevelBonus[static_cast<std::size_t>(SkillTreeType::Elite)] = 1000;
    // A bonus only raises skills that have been learned. Elite_11 has 2 levels, and 2 + 1000 is
    // cut to its highest level.
    EXPECT_EQ(skills.GetSkillLevel(SkillType::Elite_10), 0) << "nothing is added to nothing";
    EXPECT_EQ(skills.GetSkillLevel(SkillType::Elite_11),
              std::max(1, DataManager::GetSkillData(SkillType::Elite_11)->MaxLevel));

    // Vigour ends at 10, but Might takes all 99. Level 0 removes the entry instead of storing a
    // zero.
    skills.SetConquerorSkillLevel("Vigour", 99);
    EXPECT_EQ(skills.GetConquerorSkillLevel("Vigour"), 10);
    skills.SetConquerorSkillLevel("Might", 99);
    EXPECT_EQ(skills.GetConquerorSkillLevel("Might"), 99);
    skills.SetConquerorSkillLevel("Might", 0);
    EXPECT_FALSE(skills.ConquerorSkillLevel.Contains("Might"));

    const HeroSkillData& hero = *DataManager::GetHeroSkillData("Familiar_Damage");
    EXPECT_FALSE(skills.TryAddHeroSkillLevel(hero.SkillId));
    // Enough for the first level with 1 left over. Three are asked for, but only one can be paid,
    // and the call still succeeds.
    slot.Belongings().ShopGold = hero.GetPrice(1) + 1;
    EXPECT_TRUE(skills.TryAddHeroSkillLevel(hero.SkillId, 3));
    EXPECT_EQ(skills.GetHeroSkillLevel(hero.SkillId), 1);
    EXPECT_EQ(slot.Belongings().ShopGold, 1);
    // The gold last seen follows the purchase, so that it doesn't differ from what is left.
    EXPECT_EQ(slot.Belongings().LastShopGoldSeenByPlayer, 1);
}

TEST_F(Progress, RemembersWhichSkillsWereRevealed)
{
    UserProfile slot(-1);
    // Until the state is set up, each skill counts as revealed; afterwards Greed_11 is hidden
    // until it is marked.
    EXPECT_TRUE(slot.Upgrade.IsSkillMasteryRevealed(SkillType::Greed_11));
    slot.Upgrade.InitSkillMasteryRevealState();
    EXPECT_TRUE(slot.Upgrade.IsSkillMasteryRevealed(SkillType::Brute_1));
    EXPECT_FALSE(slot.Upgrade.IsSkillMasteryRevealed(SkillType::Greed_11));
    slot.Upgrade.SetSkillMasteryRevealed(SkillType::Greed_11);

    ProfileParts again;
    again.Read(slot.Parts.Write());
    UserProfile later(-1);
    later.Parts = again;
    // Setting it up once more must keep what was read from the text and not start from the
    // beginning.
    later.Upgrade.InitSkillMasteryRevealState();
    EXPECT_EQ(later.Upgrade.IsSkillMasteryRevealed(SkillType::Greed_11),
              !DataManager::GetTrapData(TrapType::Circuit_Delay))
        << "unless that part of circuits is a trap now";
}
