/*
 * Checks the box that counts up a rune's experience, first alone with made-up levels, then as part
 * of the results of a won battle. Time passes only through Wait, so the tests step it in small
 * slices and look after each, with a limit on the steps lest a missing window hang them. The two
 * tests with a whole battle share the user profile and the selected stage, which are global. Both
 * are set up before the battle is built and put away after the inner block has destroyed it.
 */
#include "InterfaceFixture.h"

#include "data/DataManager.h"
#include "data/progress/DifficultyData.h"
#include "engine/render/SortingGroup.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/battle/panels/results/gains/RuneLevelBox.h"
#include "ui/framework/MessageBox.h"

TEST(RuneLevelBox, CountsLevelByLevelAndGoes)
{
    DifficultyData levels;
    for (int level = 0; level < 3; ++level)
        levels.LevelValues.emplace_back()["EXPToNextLevel"] = 100;
    RuneItem rune;
    // The rune only points to the levels, which are declared first and so outlive both it and the
    // battle.
    rune.DifficultyData = &levels;
    rune.PreviousEXP = 50;
    // The gain is 250 - 50 = 200 points, and each level takes 100.
    rune.EXP = 250; // two levels at once
    Interface battle;
    const Ref<RuneLevelBox> box = Spawn<RuneLevelBox>("RuneLevelBox", battle.TheWorld.Screen());
    box->Count(rune, "icon_gem", 0.5f);
    const auto& experience =
        *box->GetObject().FindChild("Box/Experience")->GetComponent<TextMesh>();
    std::vector<std::string> told;
    // The box removes itself, which empties the Ref. The loop therefore asks the Ref before it
    // reads the text, which belongs to the box, and gives up after 100 frames, or 2 seconds.
    for (int frame = 0; frame < 100 && box; ++frame)
    {
        // Only changes are kept, so the length of the list tells how many steps the count showed.
        // The first entry is read before any time has passed.
        if (told.empty() || told.back() != experience.Text())
            told.push_back(experience.Text());
        battle.Wait(0.02f);
    }
    EXPECT_FALSE(box);
    // A jump straight to the end would leave fewer texts. Stopping here also keeps front and back
    // from being called on an empty list.
    ASSERT_GT(told.size(), 5u);
    EXPECT_NE(told.front().find("50"), std::string::npos) << told.front();
    EXPECT_EQ(told.back().find('0'), std::string::npos) << "it knows all: " << told.back();
}

TEST(RuneLevelBox, CountsInFrontOfTheResults)
{
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    UserGameProfile& game = UserProfile::Instance()->Game;
    game.AddRuneItem(RuneItem::GenerateDifficultyRune(DifficultyType::Swarm));
    game.GetDifficultyRuneLevels("OriginDepths")[DifficultyType::Swarm] = 1;
    {
        FieldData level = LevelOf({"11111", "A0009", "11111"});
        level.VictoryCondition = VictoryCondition::CollectGold;
        level.VictoryParameters["gold"] = 50000;
        Interface battle(std::move(level));
        battle.Rules.StartBattle();
        battle.Rules.AddExperience(1000);
        // This reaches the 50000 the level asks for and so wins the battle. The experience is
        // added before, while the battle still runs.
        battle.Rules.AddGold(50000, GoldChangeReason::Cheat);
        const Object& screen = battle.TheWorld.Screen();
        // Waits up to 8 seconds for the results to bring up the box.
        for (int i = 0; i < 80 && !screen.GetInChildren<RuneLevelBox>(); ++i)
            battle.Wait(0.1f);
        const auto* box = screen.GetInChildren<RuneLevelBox>();
        ASSERT_TRUE(box);
        const auto orderOf = [](const Component& window) {
            return window.GetObject().GetComponent<SortingGroup>()->Order();
        };
        // The window with the higher order is drawn in front.
        EXPECT_GT(orderOf(*box), orderOf(*GameUIManager::Panel<GameOverMenu>()));
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}

// A rune that still counts when the player skips closes no box that he hasn't read.
TEST(RuneLevelBox, LeavesTheNewsToTheReader)
{
    UserProfile::InitForTitle();
    UserProfile::SelectedStageData = *DataManager::GetStageData("OriginDepths");
    UserGameProfile& game = UserProfile::Instance()->Game;
    constexpr DifficultyType Runes[] = {DifficultyType::Swarm, DifficultyType::Helm};
    for (const DifficultyType type : Runes)
    {
        game.AddRuneItem(RuneItem::GenerateDifficultyRune(type));
        game.GetDifficultyRuneLevels("OriginDepths")[type] = 1;
    }
    {
        FieldData level = LevelOf({"11111", "A0009", "11111"});
        level.VictoryCondition = VictoryCondition::CollectGold;
        level.VictoryParameters["gold"] = 50000;
        Interface battle(std::move(level));
        battle.Rules.StartBattle();
        battle.Rules.AddGold(50000, GoldChangeReason::Cheat);
        battle.Wait(0.2f);
        for (const DifficultyType type : Runes) // the second one rises by several levels
        {
            RuneItem& rune = *game.GetDifficultyRuneItem(type);
            rune.PreviousEXP = 1;
            // The first rune gains a single point, from 1 to 2, and is soon done. The second has
            // far more to count, so it is still at it when the first box goes.
            rune.EXP = type == Runes[0] ? 2 : rune.GetNeedExp(4) + 1;
        }
        const Object& screen = battle.TheWorld.Screen();
        const auto boxes = [&] { return screen.GetAllInChildren<RuneLevelBox>().size(); };
        // Both boxes have to be seen before the next loop waits for one to go; otherwise it would
        // end at once, with none open yet.
        for (int i = 0; i < 200 && boxes() < 2; ++i)
            battle.Wait(0.05f);
        for (int i = 0; i < 200 && boxes() > 1; ++i)
            battle.Wait(0.05f);
        // Skips at the moment when one box is left and still counting.
        GameUIManager::Panel<GameOverMenu>()->SkipShow();
        Ref<MessageBox> news;
        // The wait stands in the loop's step, so it follows each look, and a message that closed
        // during it would empty the Ref and keep the search going.
        for (int i = 0; i < 200 && !news; ++i, battle.Wait(0.05f))
            news = MessageBox::CurrentMessageBox();
        ASSERT_TRUE(news);
        // Five seconds are ample for the remaining count to end, and the Ref would be empty if
        // that had closed the message.
        battle.Wait(5);
        EXPECT_TRUE(news);
    }
    UserProfile::SelectedStageData.reset();
    UserProfile::Close();
}
