/*
 * Opens stored slots of former data versions and checks what the opening makes of them. A test
 * puts the JSON of the parts together with Game and Cleared, stores it with WriteSlot and then
 * constructs UserProfile(0), which does the migration, so the slot has to be written first. The
 * stored DataTypeVersion decides which steps run, and 8 is where they end. Slots that have version
 * 8 already show the repairs that don't belong to a step.
 */
#include "SlotsInUse.h"

#include "profile/ProfileLinks.h"

#include <algorithm>

using Migration = Slots;

// The rest is pasted in as bare members without braces of their own. The comma before it is left
// out if it is empty, because JSON allows none before a closing brace.
static std::string Game(int version, const std::string& rest = "")
{
    return R"({"DataTypeVersion":)" + std::to_string(version) + (rest.empty() ? "" : ",") + rest +
           "}";
}
// Stages that were won with one star and lie nowhere.
static std::string Cleared(std::initializer_list<const char*> stages)
{
    std::string text = R"("StageClearInfo":{)";
    // A brace that opens at the end of the text tells the first stage, which gets no comma; later
    // ones follow a closing brace.
    for (const char* stage : stages)
        text += (text.back() == '{' ? "\"" : ",\"") + std::string(stage) +
                R"(":{"gem":1,"clearCount":2})";
    return text + "}";
}
static int CardsOf(UserProfile& slot, std::string_view stage)
{
    return static_cast<int>(
        std::ranges::count_if(slot.Belongings().TileInventory,
                              [=](const auto& card) { return card->StageUniqueID == stage; }));
}

TEST_F(Migration, LaysAWorldMapOfTheFirstLayoutAnew)
{
    const std::string first = Cleared({"OriginDepths", "RuinedPassages", "GroveVault"});
    WriteSlot(Parts({{"gameProfile", Game(0, first + R"(,"TutorialProgress":22)")},
                     {"worldProfile", R"({"TileInventory":[{"t":6}],
                         "TileInfos":[{"t":1,"r":0,"c":0},{"t":1,"r":7,"c":7}]})"}}));
    UserProfile slot(0);
    EXPECT_EQ(slot.Game.DataTypeVersion, 8);
    EXPECT_EQ(slot.Game.TutorialProgress, 25);
    EXPECT_TRUE(Files::Exists(UserProfile::GetSavePath(0) += ".bak"));
    EXPECT_TRUE(ProfileLinks::ShowDemoIncompatibleSaveWarning);
    EXPECT_EQ(slot.Belongings().TileInfos.size(), 13u);
    EXPECT_TRUE(slot.World.HasBuildingUnlock(WorldMapBuildingType::Shop)) << "GroveVault gives it";
    for (const char* stage : {"RuinedPassages", "GroveVault", "Respite", "DustfallMines"})
        EXPECT_EQ(CardsOf(slot, stage), 1) << stage;
    // The land counts as given although the player doesn't get it here, so the sum is 2 + 1 + 1 =
    // 4.
    EXPECT_EQ(slot.Game.GetStageClearInfo("GroveVault")->GetFixedRewardCount(), 4)
        << "two stages, the shop, and land that isn't given again";
    // The hand was stored with a card of type 6, a desert, which has to go together with the old
    // map.
    EXPECT_TRUE(std::ranges::none_of(slot.Belongings().TileInventory, [](const auto& card) {
        return card->TileType == WorldMapTileType::Desert;
    }));
}

TEST_F(Migration, LeavesWorldMapsThatFitTheirStages)
{
    const std::string seven = Cleared({"OriginDepths", "RuinedPassages", "GroveVault", "Respite",
                                       "DustfallMines", "ShapersStand", "GridironFort"});
    // One desert card fits seven cleared stages, so this hand is kept as it is, unlike the one in
    // the test before, which is of version 0 as well.
    WriteSlot(Parts(
        {{"gameProfile", Game(0, seven)}, {"worldProfile", R"({"TileInventory":[{"t":6}]})"}}));
    UserProfile slot(0);
    EXPECT_TRUE(HasLogged("Migration Not Required: 7, Desert: 1, Forest: 0"));
    EXPECT_EQ(slot.Belongings().TileInventory.front()->TileType, WorldMapTileType::Desert);
}

TEST_F(Migration, OpensSlotsWithThingsThatNobodyKnows)
{
    // The number decides which steps run, so the same junk is stored under each of them: wrong
    // types, nulls, numbers out of range and names that are in no catalog.
    for (int version = 0; version <= 8; ++version)
    {
        WriteSlot(Parts(
            {{"gameProfile",
              Game(version, R"("StageClearInfo":{"Nowhere":{"gem":3},"OriginDepths":null,
                "Respite":7},"RuneDifficultyInventory":[null,{"dt":99}],"UnlockedTrapTypes":[99])")},
             {"stageProfile", R"({"NormalDeck":[99,-5,1],"RoguelikeDeck":[77],"RelicItems":[null,
                {"Data":{"index":"Gone"}},{}],"RoguelikeStageInfos":[null]})"},
             {"upgradeProfile", R"({"UpgradeLevel":{"Laser":3},"SkillMasteryLevel":null})"},
             {"worldProfile", R"({"TileInfos":[null,{"t":99,"b":99}],"TileInventory":[null,{"t":99},
                {"s":"Nowhere"}],"ShopItems":[null]})"}}));
        UserProfile slot(0);
        EXPECT_EQ(slot.Problem(), "") << version;
        // The stored 99 is no trap, so the place in the deck becomes empty, which is what Count
        // stands for there.
        EXPECT_EQ(slot.Stage.Deck()[0], TrapType::Count);
        slot.World.RefreshShop(false);
        slot.Upgrade.InitSkillMasteryRevealState();
        EXPECT_TRUE(slot.Stage.Run.Continue());
        slot.Stage.Run.ProcessLastStageClear();
        slot.Ascension(1);
        // The second opening reads whatever the first one and the calls above left on disk, and
        // that has to be readable too.
        EXPECT_EQ(UserProfile(0).Problem(), "") << version;
    }
}

TEST_F(Migration, IsNotHeldUpByNumbersThatSomebodyTypedIn)
{
    // Counts of 2000000000 become a trap for code that takes one step per level or multiplies them
    // by a price. The 2147483647 is the largest 32-bit int, so even adding 1 to it would overflow.
    WriteSlot(
        Parts({{"gameProfile", Game(8, R"("EXP":4000000000000000000,"LastRewardedLevel":-2000000000,
            "AscensionAccEXP":4000000000000000000)")},
               {"stageProfile",
                R"({"RoguelikeDeckSize":2000000000,"RoguelikeTrapLevels":{"Dart":2000000000},
            "RelicItemCount":{"Rare_CommonersCrate":2000000000},"RoguelikeStageInfos":[{}],
            "RoguelikePendingCommonRelicRewards":2000000000})"},
               {"upgradeProfile", R"({"UpgradeLevel":{"Dart":2000000000,"Spike":2147483647},
            "ConsumableMasteryLevel":[2000000000,2000000000],
            "ScalableUpgradeLevel":{"LifeBonus":2000000000},
            "SkillMasteryLevel":{"Brute":[0,2000000000,2000000000]}})"},
               {"worldProfile", R"({"ShopItemPurchaseCounts":{"TrapSlot":2000000000,
            "Card_Plains":2000000000}})"}}));
    // The clock starts before the slot is opened, so that loops over the stored numbers during the
    // opening are timed as well.
    const auto begin = std::chrono::steady_clock::now();
    UserProfile slot(0);
    slot.Game.SkillPoint();
    slot.Game.CalcRemainGemCount();
    slot.Game.CalcRemainConquerorSkillPoint();
    slot.Upgrade.CalcSpentGemCount();
    // A price that wrapped around could come out negative or small, which the lower bound would
    // reveal.
    for (const char* item : {"TrapSlot", "Card_Plains"})
        EXPECT_GT(slot.World.GetShopItemPrice(item), 1'000'000) << item;
    ASSERT_TRUE(slot.Stage.Run.Continue());
    slot.Stage.SetDeck({});
    slot.Stage.Run.ConsolidateBonusGems();
    slot.Stage.Run.ProcessStageClear(1, 20, 0);
    EXPECT_LE(slot.Stage.Run.PendingCommonRelicRewards, 100);
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2));
}

TEST_F(Migration, KnowsModernSlotsWithoutANumber)
{
    // A slot of the first layout has the number 0 too, so the other members have to tell that this
    // one is modern. It is then raised to 8 without the steps between.
    WriteSlot(Parts({{"gameProfile", Game(0, R"("profileUUID":"x","StageClearInfo":
        {"OriginDepths":{"gem":1,"firstCleared":false}})")}}));
    UserProfile slot(0);
    EXPECT_EQ(slot.Game.DataTypeVersion, 8);
    EXPECT_EQ(slot.Belongings().ShopGold, 0) << "no step may run";
}

TEST_F(Migration, GivesWhatLaterVersionsAddedToClearedStages)
{
    const struct
    {
        int Version;
        const char *Cleared, *Card;
    } Cases[] = {{1, "GroveVault", "Respite"},
                 {1, "GridironFort", "BubblePop"},
                 {2, "Octarium", "TheBurrow"},
                 {3, "CryptOfTheNecromancer", "Ironclad"},
                 {3, "SecretVault", "Triarch"}};
    // Each case writes slot 0 anew with a single cleared stage, so the card can only come from
    // that stage and the steps after the stored version.
    for (const auto& each : Cases)
    {
        WriteSlot(Parts({{"gameProfile", Game(each.Version, Cleared({each.Cleared}))}}));
        UserProfile slot(0);
        EXPECT_EQ(CardsOf(slot, each.Card), 1) << each.Card;
    }
}

TEST_F(Migration, PaysForFirstClears)
{
    const std::string four = Cleared({"OriginDepths", "RuinedPassages", "GroveVault", "Respite",
                                      "Random42_3"}); // the last one is in no catalog
    WriteSlot(Parts({{"gameProfile", Game(2, four)}}));
    // Four stages of the catalog bring 50 each, and the unknown fifth one brings nothing.
    EXPECT_EQ(UserProfile(0).Belongings().ShopGold, 200);
    // Had the gold been saved without the new version number, this opening would pay once more and
    // show 400.
    EXPECT_EQ(UserProfile(0).Belongings().ShopGold, 200) << "once is enough";
}

TEST_F(Migration, GivesTheAnimaLabOnce)
{
    WriteSlot(Parts({{"gameProfile", Game(4, Cleared({"Versura"}))}}));
    UserProfile slot(0);
    EXPECT_TRUE(slot.World.HasBuildingUnlock(WorldMapBuildingType::AnimaLab));
    // The reward is counted as well as given, so that the stage is known to have handed it out.
    EXPECT_EQ(slot.Game.GetStageClearInfo("Versura")->GetFixedRewardCount(), 1);
}

TEST_F(Migration, FindsTheBestScoreInTheHistory)
{
    // Each line is one run. The 1500 is the highest score but belongs to a defeat, the empty line
    // and the one that breaks off after 99 are passed over, and 1200 beats 900.
    Files::Write(UserStageProfile::GetRunLogPath(0), R"({"w":true,"s":900}
{"w":false,"s":1500}

{"w":true,"s":99
{"w":true,"s":1200}
)");
    WriteSlot(Parts({{"gameProfile", Game(5)}}));
    EXPECT_EQ(UserProfile(0).Stat.RoguelikeMaxScore, 1200);
}

TEST_F(Migration, RevertsLandThatIsNoLongerLaid)
{
    // Types 9 and 10 turn into plains and mountain, while type 5, a forest, stays what it is. The
    // visual index 99 has to be brought into range too and ends as 3.
    WriteSlot(Parts(
        {{"gameProfile", Game(6, R"("TutorialProgress":24)")},
         {"worldProfile", R"({"TileInfos":[{"t":9,"vi":99},{"t":10,"c":1},{"t":5,"c":2}]})"}}));
    UserProfile slot(0);
    EXPECT_EQ(slot.Belongings().TileInfos[0].TileType, WorldMapTileType::Plains);
    EXPECT_EQ(slot.Belongings().TileInfos[0].VisualIndex, 3);
    EXPECT_EQ(slot.Belongings().TileInfos[1].TileType, WorldMapTileType::Mountain);
    EXPECT_EQ(slot.Belongings().TileInfos[2].TileType, WorldMapTileType::Forest);
    EXPECT_FALSE(slot.Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::TerrainGroups));
}

TEST_F(Migration, GivesPointsForFormerAscensions)
{
    // The text ends with a comma because Cleared follows it as the next member.
    const std::string ascended = R"("BestAscensionCount":3,"AscensionCount":3,)";
    WriteSlot(Parts({{"gameProfile", Game(7, ascended + Cleared({"ThePeak"}))}}));
    EXPECT_EQ(UserProfile(0).Game.AscensionUpgradePoint, 4);
}

TEST_F(Migration, LetsAStageLieInOnePlaceOnly)
{
    // Two stages at one place, one on the board and in the hand, one twice in the hand.
    WriteSlot(
        Parts({{"gameProfile", Game(8, R"("StageClearInfo":{
            "OriginDepths":{"gem":1,"installedRow":0,"installedCol":0},
            "RuinedPassages":{"gem":1,"installedRow":1,"installedCol":0},
            "GroveVault":{"gem":1,"installedRow":1,"installedCol":0},
            "Respite":{"installedRow":50,"installedCol":50}})")},
               {"worldProfile", R"({"TileInventory":[{"s":"RuinedPassages"},{"s":"DustfallMines"},
            {"b":14},{"b":14},{"s":"DustfallMines"}]})"}}));
    // The second round opens what the first one left and must find nothing more to move. As the
    // slot has version 8 already, this repair can't depend on a step between versions.
    for (int opening = 0; opening < 2; ++opening)
    {
        UserProfile slot(0);
        // This stage and GroveVault both claim row 1, column 0. The first keeps the place and
        // loses its card in the hand, and the second becomes a card.
        EXPECT_TRUE(slot.IsStageInstalledOnBoard("RuinedPassages"));
        EXPECT_EQ(CardsOf(slot, "RuinedPassages"), 0);
        EXPECT_FALSE(slot.IsStageInstalledOnBoard("GroveVault"));
        EXPECT_EQ(CardsOf(slot, "GroveVault"), 1);
        EXPECT_EQ(CardsOf(slot, "Respite"), 1) << "there is no land where it lay";
        EXPECT_EQ(CardsOf(slot, "DustfallMines"), 1);
        // Of the 5 stored cards RuinedPassages and one DustfallMines go, and GroveVault and
        // Respite come: 5 - 2 + 2 = 5. The two equal buildings stay, since only stages have to be
        // unique.
        EXPECT_EQ(slot.Belongings().TileInventory.size(), 5u) << "other cards may be equal";
    }
}
