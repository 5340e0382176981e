/*
 * Checks which stages the grid shows: the catalog's open as others are won, and map tokens add
 * random ones that go once they are won. Shows builds a new StageGrid from Player at each call, so
 * a change to the profile counts from the next question on.
 */
#include "SlotsInUse.h"

#include "data/progress/RuneItem.h"
#include "engine/math/Looks.h"
#include "profile/attic/StageGrid.h"

class StageGrids : public Slots
{
protected:
    UserProfile Player{-1};

    bool Shows(std::string_view id)
    {
        const StageGrid grid(Player);
        return std::ranges::any_of(grid.VisibleStages(),
                                   [&](const StageData* stage) { return stage->UniqueID == id; });
    }
};

TEST_F(StageGrids, OpenFromVictoryToVictory)
{
    EXPECT_TRUE(Shows("OriginDepths"));
    EXPECT_FALSE(Shows("RuinedPassages"));
    Player.Game.SetStageClearInfo("OriginDepths", {.Gem = 1});
    EXPECT_TRUE(Shows("RuinedPassages"));
    EXPECT_FALSE(Shows("GroveVault"));
    EXPECT_FALSE(Shows("QuietPond")) << "nobody has found it";
}

TEST_F(StageGrids, TakeTokensAndGiveTheirCellsBack)
{
    RuneItem token;
    token.RandomSeed = 42;
    token.DifficultyFactor = 2.5f;
    RuneItemData kind;
    kind.ActionType = RuneItemActionType::MapToken;
    token.Data = &kind;
    // A copy of the generator as it stands now. If the token drew from the shared one, the two
    // next numbers compared below would differ.
    Random before = Looks::Random();
    EXPECT_TRUE(StageGrid(Player).CreateStageByToken(token));
    ASSERT_EQ(Player.Game.RandomStages.size(), 1u);
    EXPECT_EQ(Looks::Random().Next(), before.Next()) << "a token's seed is its own";
    const std::string id = Player.Game.RandomStages[0].UniqueID();
    EXPECT_EQ(id, "Random42_2");
    EXPECT_TRUE(Shows(id));

    // What a damaged save may hold.
    Player.Game.RandomStages.resize(3);
    // Entry 0 stays sound, entry 1 lies far off and entry 2 names a map that isn't there. The
    // damaged ones must be passed over without hiding entry 0.
    Player.Game.RandomStages[1].Row = 1'000'000;
    Player.Game.RandomStages[2].CustomMapID = "Gone";
    EXPECT_TRUE(Shows(id));
    EXPECT_TRUE(HasLogged("a map token is passed over"));

    Player.Game.SetStageClearInfo(id, {.Gem = 1});
    EXPECT_EQ(StageGrid(Player).RemoveWonTokens(), std::vector{id});
    EXPECT_FALSE(Shows(id));
}
