/*
 * Checks what a player is shown of a stage: the painted map, and the words, facts and prizes of
 * its briefing. For the map, a hand-made FieldData goes through MapPreview::Paint, and the pixels
 * are turned back into rows of letters to compare. For the rest, StageBriefing is built from stage
 * data and reflects the shared UserProfile with its victories and its run. Tests change that
 * profile and then build a new briefing to see what has become different. The fixture initialises
 * the profile before each of its tests, while the language is set by those that compare literal
 * English words.
 */
#include "../../profile/SlotsInUse.h"

#include "battle/control/waves/StageWaves.h"
#include "battle/level/LevelSource.h"
#include "data/GameConstants.h"
#include "data/levels/FieldData.h"
#include "data/progress/DifficultyData.h"
#include "data/stages/StageMissionData.h"
#include "data/texts/TextManager.h"
#include "engine/math/Color.h"
#include "engine/math/Looks.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/tooltips/MapPreview.h"
#include "ui/tooltips/StageBriefing.h"

namespace
{
// Rows from the top: . black frame, o floor, r rock, y entrance, v vault, t thing, p platform.
std::vector<std::string> Seen(const Pixels& picture)
{
    // A pixel matches when its bytes equal those of a colour here. One that matches none adds no
    // letter, so its row comes out too short and the comparison fails.
    const std::pair<Color, char> letters[] = {
        {{0, 0, 0}, '.'},      {{0.8f, 0.7f, 0.5f}, 'o'}, {{0.35f, 0.2f, 0.05f}, 'r'},
        {{1, 1, 0}, 'y'},      {{0.7f, 0.3f, 0.7f}, 'v'}, {{0.3f, 0.7f, 0.3f}, 't'},
        {{0.3f, 0.5f, 1}, 'p'}};
    std::vector<std::string> rows;
    // Pixel row 0 is at the bottom, so counting down puts the top row first. The decrement is part
    // of the condition: a height of 5 visits 4 down to 0.
    for (int row = picture.Height(); row-- > 0;)
    {
        rows.emplace_back();
        for (int column = 0; column < picture.Width(); ++column)
            for (const auto& [color, letter] : letters)
                if (picture[{column, row}] == color.ToBytes())
                    rows.back() += letter;
    }
    return rows;
}

DecorationData Thing(const char* type, int row, int column)
{
    DecorationData thing;
    thing.Type = type;
    thing.Row = row;
    thing.Col = column;
    return thing;
}
} // namespace

TEST(MapPreview, ShowsGroundAndThingsAndNothingBeyond)
{
    using Rows = std::vector<std::string>;
    FieldData level;
    // The picture is four columns by three rows with a frame one cell wide. The second row is a
    // cell short and stays black there, the third is three cells too long and is cut: 1000111 is
    // seen as rooo.
    level.Field = {"A001", "000", "1000111"}; // as somebody may have drawn it
    EXPECT_EQ(Seen(MapPreview::Paint(level)),
              (Rows{"......", ".yoor.", ".ooo..", ".rooo.", "......"}));

    level.Field = {"0000", "0000"};
    // Rows of things count from the bottom. The vault at row 0, column 3 covers two by two cells
    // and so reaches over the right and the lower frame. The treasure shows at row 1, column 1,
    // the torch leaves plain floor, and the boulder lies outside the picture.
    level.Decorations = {{Thing("Vault", 0, 3), Thing("Torch", 1, 0), Thing("Treasure", 1, 1),
                          Thing("Boulder", 90, -7)}};
    level.MovingPlatformDatas.resize(1);
    // Terrain is written from the top, and a 0 in it covers nothing. With column -1 the platform
    // begins on the left frame: 10 colours the frame beside the upper row, 11 the frame and the
    // first cell of the lower row.
    level.MovingPlatformDatas[0].Terrain = {"10", "11"};
    level.MovingPlatformDatas[0].Col = -1;
    EXPECT_EQ(Seen(MapPreview::Paint(level)), (Rows{"......", "potoo.", "ppoovv", "....vv"}))
        << "what stands at the edge is seen on the frame";
}

class Briefings : public Slots
{
protected:
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::InitForTitle();
    }
};

TEST_F(Briefings, TellEveryStageInWordsThatAreThere)
{
    for (const LanguageType language : {LanguageType::German, LanguageType::English})
    {
        TextManager::SetLanguage(language);
        for (const StageData& stage : DataManager::GetStageDatas())
        {
            const StageBriefing briefing(stage);
            const TooltipText tooltip = briefing.Tooltip();
            std::string all = tooltip.Title + tooltip.Text + briefing.Goal().Text;
            for (const ItemFace& visitor : briefing.Visitors())
                all += visitor.Name;
            // An '@' begins a text key and a '{' a placeholder, so one that is left over means a
            // key without a text or a value that was not filled in.
            EXPECT_EQ(all.find_first_of("@{"), all.npos) << stage.UniqueID << ": " << all;
            EXPECT_TRUE(tooltip.Picture);
        }
    }
}

TEST_F(Briefings, ChangeNothingByLooking)
{
    const StageData& stage = *DataManager::GetStageData("MillCrossing");
    // A copy of the generator, not a reference. Both draw their next number at the end, and the
    // two agree if the briefings have taken nothing from the shared one.
    Random before = Looks::Random();
    StageBriefing(stage).Tooltip();
    StageBriefing(*DataManager::GetStageData("Labyrinth_Lesser")).Tooltip();
    EXPECT_EQ(Looks::Random().Next(), before.Next());
}

TEST_F(Briefings, PromiseNothingThatARunDoesNotKeep)
{
    const StageData& stage = *DataManager::GetStageData("SaltTerraces");
    // Builds a briefing for each question, so that the answer follows the profile as it is at that
    // moment.
    const auto tells = [&](const std::string& words) {
        return StageBriefing(stage).Tooltip().Text.find(words) != std::string::npos;
    };
    const std::string vault = TextManager::GetLocalizedText("@UI_MapMod_AdditionalVault");
    // Asked without a run first, otherwise the vault's absence below could simply mean that this
    // stage does not offer one.
    EXPECT_TRUE(tells(vault));

    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.IsOn = true;
    run.Gold = 3000;
    run.AddRelicItem("Common_CreditCard"); // its gold comes with the first wave
    EXPECT_FALSE(tells(vault)) << "nobody saves so much there";
    EXPECT_TRUE(tells(TextManager::Format("@UI_StageStartGold", 3000)));
    run.IsOn = false;
}

TEST_F(Briefings, KnowWhatAVictoryHasChanged)
{
    const StageData& stage = *DataManager::GetStageData("MillCrossing");
    EXPECT_FALSE(StageBriefing(stage).IsDone(0));
    // Missions count from zero: this record has the first one done and the second one not.
    UserProfile::Instance()->Game.SetStageClearInfo("MillCrossing",
                                                    {.Gem = 1, .MissionClearState = {true, false}});
    // The bonus is written into the stored record, so the victory has to be entered before it.
    UserProfile::Instance()->Game.GetStageClearInfo("MillCrossing")->TierBonus = 2;
    const StageBriefing after(stage);
    EXPECT_TRUE(after.IsDone(0));
    EXPECT_FALSE(after.IsDone(1));
    // Shown contains the bonus of 2 and Plain does not.
    EXPECT_EQ(StageBriefing::TierOf(stage).Shown, StageBriefing::TierOf(stage).Plain + 2);
    EXPECT_TRUE(StageBriefing::PrizeOf("MillCrossing", 2)) << "a charm for Bolt";
    // A number without a prize behind it gives an empty face, which counts as false.
    EXPECT_FALSE(StageBriefing::PrizeOf("MillCrossing", 4));
}

TEST_F(Briefings, TellHowManySocketsASigilTakes)
{
    TextManager::SetLanguage(LanguageType::English);
    const ItemFace sigil = StageBriefing::PrizeOf("CryptOfTheNecromancer", 0);
    EXPECT_TRUE(sigil.Words().ends_with("Takes 2 sockets")) << sigil.Words();
}

TEST_F(Briefings, TellWhenTimeIsUp)
{
    TextManager::SetLanguage(LanguageType::English);
    // Taking front() also demands that the goal comes first among the facts.
    EXPECT_EQ(StageBriefing(*DataManager::GetStageData("SunkenCourt")).Facts().front().Text,
              "Gather 20,000 gold within 20 minutes.");
}

TEST_F(Briefings, PromiseNothingThatOneHas)
{
    const StageData& stage = *DataManager::GetStageData(GameConstants::Stage_L2);
    // Counts what is told as still to be had. The open icon alone is not enough, the text must
    // begin with the green colour code too.
    const auto promises = [&] {
        const std::vector<StageBriefing::Fact> facts = StageBriefing(stage).Facts();
        return std::ranges::count_if(facts, [](const StageBriefing::Fact& fact) {
            return fact.Icon == "icon_open" && fact.Text.starts_with("^C9FE56EFF"); // green
        });
    };
    EXPECT_GT(promises(), 0);
    const auto promisesGems = [&] {
        return StageBriefing(stage).Tooltip().Text.find(
                   TextManager::GetLocalizedText("@UI_GemReward")) != std::string::npos;
    };
    EXPECT_FALSE(StageBriefing::PrizeOf(stage.UniqueID, 0).IsOwned);

    UserProfile& player = *UserProfile::Instance();
    // Two gems leave something to win, so the reward is still promised; with three it is gone.
    player.Game.SetStageClearInfo(stage.UniqueID, {.Gem = 2});
    EXPECT_TRUE(promisesGems());
    player.Game.SetStageClearInfo(stage.UniqueID, {.Gem = 3});
    EXPECT_FALSE(promisesGems());
    // The ascension settles the traps and the unlocking settles the sigil, which is prize 0 of
    // this stage. With both, no green promise is left.
    player.Game.AscensionStack = 1; // after which all traps are his
    player.Upgrade.UnlockSigil("Gold");
    EXPECT_EQ(promises(), 0);
    EXPECT_TRUE(StageBriefing::PrizeOf(stage.UniqueID, 0).IsOwned);
}

// The last ascension takes away what helps the player, but for what a mission speaks of.
TEST_F(Briefings, PromiseOnlyVaultsThatStandThere)
{
    const auto hasVault = [](const char* stage) {
        const auto facts = StageBriefing(*DataManager::GetStageData(stage)).Facts();
        return std::ranges::count(facts, "icon_vault", &StageBriefing::Fact::Icon) > 0;
    };
    EXPECT_TRUE(hasVault("GroveVault"));
    EXPECT_TRUE(hasVault("Octarium"));
    // Both stages have shown their vault by now, so a change below comes from the ascensions
    // alone.
    UserProfile::Instance()->Game.AscensionCount = 20;
    EXPECT_TRUE(hasVault("GroveVault"));
    EXPECT_FALSE(hasVault("Octarium"));
}

TEST_F(Briefings, NameTheRunesThatAStageOfARunHasTakenOn)
{
    const StageData& stage = *DataManager::GetStageData("MillCrossing");
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.IsOn = true;
    // The reference is written to after a briefing has been made; no other stage is added to the
    // run meanwhile that could move the record.
    RoguelikeStageInfo& record = run.StageInfos.emplace_back();
    record.StageUniqueID = stage.UniqueID;
    const auto tellsOf = [&](DifficultyType rune) {
        const std::string name = TextManager::GetText(DataManager::GetDifficultyData(rune)->Name());
        // The second argument picks the run's record by its index, here the one added above.
        return StageBriefing(stage, 0).Tooltip().Text.find(name) != std::string::npos;
    };
    EXPECT_FALSE(tellsOf(DifficultyType::Swarm));
    record.DifficultyRunes[DifficultyType::Swarm] = 1;
    EXPECT_TRUE(tellsOf(DifficultyType::Swarm));
}

TEST_F(Briefings, TellOfAStageThatARunHasWonAsItWas)
{
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.IsOn = true;
    for (const char* name : {"OriginDepths", "MillCrossing", "BubblePop", "Frostgate", "Ironclad"})
    {
        // Used within its own round only, as adding the next stage may move the records. Later
        // lines reach them by index instead.
        RoguelikeStageInfo& stage = run.StageInfos.emplace_back();
        stage.StageUniqueID = name;
        stage.StageIndex = run.StageCursor();
        stage.Gem = 3;
    }
    run.StageInfos[1].IsHardMode = true;
    run.StageInfos.back().Gem = 0; // it comes next
    const auto tierOf = [&](int index) {
        return StageBriefing(*run.StageInfos[std::size_t(index)].StageData(), index).TierText();
    };
    EXPECT_NE(tierOf(0).find('1'), std::string::npos) << tierOf(0);
    // The 2 has to be followed directly by ^R, a mark within the text, which the checks of the
    // other stages do not ask for.
    EXPECT_NE(tierOf(1).find("2^R"), std::string::npos) << "it was hard: " << tierOf(1);
    EXPECT_NE(tierOf(4).find('3'), std::string::npos) << tierOf(4);
    const auto startsWithGold = [&](int index) {
        const auto facts =
            StageBriefing(*run.StageInfos[std::size_t(index)].StageData(), index).Facts();
        return std::ranges::count(facts, "coin", &StageBriefing::Fact::Icon) > 0;
    };
    // Gold to start with is told for the stage that comes next, not for one that is already won.
    EXPECT_FALSE(startsWithGold(0));
    EXPECT_TRUE(startsWithGold(4));
}

TEST_F(Briefings, ShowTheLabyrinthThatARunHasBeenTo)
{
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.IsOn = true;
    const StageData& labyrinth = *DataManager::GetStageData("Labyrinth");
    // Returns a copy of the rows, which outlives the briefing they are taken from.
    const auto field = [&] { return StageBriefing(labyrinth, 0).Level()->Field; };
    // Without gems the labyrinth counts as not yet won. Its field is read now, after the victory
    // and after the run has moved on, and must stay the same since index 0 still means this
    // record.
    run.SetNextStage(StageCard("Labyrinth"), run.PeekNextStageSeed("Labyrinth")).Gem = 0;
    const auto played = field();
    run.CurrentStageInfo()->Gem = 3;
    EXPECT_EQ(field(), played);
    run.SetNextStage(StageCard("Frostgate"), run.PeekNextStageSeed("Frostgate"));
    EXPECT_EQ(field(), played);
    // Without an index the briefing is not bound to the run's record, so the field may differ.
    EXPECT_NE(StageBriefing(labyrinth).Level()->Field, played) << "another one may come";
}

TEST_F(Briefings, CountEachVictoryInALabyrinth)
{
    const StageData& labyrinth = *DataManager::GetStageData("Labyrinth_Lesser");
    UserProfile& player = *UserProfile::Instance();
    for (const int exp : {500, 300})
    {
        // The second victory brings less than the first, so the expected 800 can be neither the
        // last nor the best: it is the sum of 500 and 300.
        player.Game.SetStageClearInfo(labyrinth.UniqueID, {.Gem = 3, .EXP = exp});
        player.Stat.AddStageCommonStat(labyrinth.UniqueID, StageCommonStatKey::TotalEXPGain,
                                       static_cast<float>(exp));
    }
    EXPECT_EQ(StageBriefing(labyrinth).TotalEXP(), 800);
}
