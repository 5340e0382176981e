#include "InterfaceFixture.h"

#include "data/progress/DifficultyData.h"
#include "engine/text/TextMesh.h"
#include "ui/battle/panels/results/RuneLevelBox.h"

TEST(RuneLevelBox, CountsLevelByLevelAndGoes)
{
    DifficultyData levels;
    for (int level = 0; level < 3; ++level)
        levels.LevelValues.emplace_back()["EXPToNextLevel"] = 100;
    RuneItem rune;
    rune.DifficultyData = &levels;
    rune.PreviousEXP = 50;
    rune.EXP = 250; // two levels at once
    Interface battle;
    const Ref<RuneLevelBox> box = Spawn<RuneLevelBox>("RuneLevelBox", battle.TheWorld.Screen());
    bool hasEnded = false;
    box->Ended.Add(&battle.Hub, [&] { hasEnded = true; });
    box->Count(rune, "icon_gem", 0.5f);
    const auto& experience =
        *box->GetObject().FindChild("Box/Experience")->GetComponent<TextMesh>();
    std::vector<std::string> told;
    for (int frame = 0; frame < 100 && box; ++frame)
    {
        if (told.empty() || told.back() != experience.Text())
            told.push_back(experience.Text());
        battle.Wait(0.02f);
    }
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(box);
    ASSERT_GT(told.size(), 5u);
    EXPECT_NE(told.front().find("50"), std::string::npos) << told.front();
    EXPECT_EQ(told.back().find('0'), std::string::npos) << "it knows all: " << told.back();
}
