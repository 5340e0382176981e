/*
 * Follows what a won stage gives, from StageRewards::Take into the player's hand and on to the
 * map. Win records a victory and then comes back from the stage; Return alone comes back without
 * recording one. LastPlayedStageID names the stage, so it has to be set before Take is called. The
 * tests repeat a victory to see that rewards come once, then walk through the whole campaign and
 * reopen a saved slot.
 */
#include "SlotsInUse.h"

#include "data/GameConstants.h"
#include "profile/SamplePlayer.h"
#include "profile/world/CampaignRoad.h"
#include "profile/world/StageRewards.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>

class Rewards : public Slots
{
protected:
    std::vector<WorldMapCard> Win(const char* stage)
    {
        Slot.Game.SetStageClearInfo(stage, {.Gem = 1});
        return Return(stage);
    }
    std::vector<WorldMapCard> Return(const char* stage) // won or lost
    {
        Slot.Game.LastPlayedStageID = stage;
        return StageRewards::Take(Slot);
    }
    static std::vector<std::string> StagesOf(const std::vector<WorldMapCard>& cards)
    {
        std::vector<std::string> stages;
        // Keeps the order of the cards and leaves out those that carry no stage, such as land.
        for (const WorldMapCard& card : cards)
            if (!card->StageUniqueID.empty())
                stages.push_back(card->StageUniqueID);
        return stages;
    }

    UserProfile Slot{-1};
};

TEST_F(Rewards, OpenTheWayOnce)
{
    EXPECT_TRUE(Return("OriginDepths").empty()) << "a lost battle opens nothing";
    const std::vector<WorldMapCard> won = Win("OriginDepths");
    EXPECT_EQ(StagesOf(won), std::vector<std::string>{"RuinedPassages"});
    EXPECT_EQ(WorldMapSession(Slot).Cards(), won) << "they are the player's at once";
    // Won again while its card still lies in the hand; the last check repeats this with the card
    // laid on the map.
    EXPECT_TRUE(Win("OriginDepths").empty());
    EXPECT_TRUE(WorldMapSession(Slot).Play(won[0], {1, 0}));
    EXPECT_TRUE(Win("OriginDepths").empty()) << "it stands on the map";
}

TEST_F(Rewards, BringLandAndBuildingsOnce)
{
    for (const char* stage : {"OriginDepths", "RuinedPassages"})
        Win(stage);
    const std::vector<WorldMapCard> won = Win("GroveVault");
    ASSERT_EQ(won.size(), 4u);
    EXPECT_TRUE(won[0]->IsTile());
    EXPECT_EQ(won[1]->BuildingType, WorldMapBuildingType::Shop);
    EXPECT_EQ(StagesOf(won), (std::vector<std::string>{"Respite", "DustfallMines"}));
    EXPECT_TRUE(Win("GroveVault").empty());

    // Older saves counted all that a stage gave: no card is given again, and no way is lost.
    Slot.Game.GetStageClearInfo("GroveVault")->SetFixedRewardCount(9);
    // The stage cards of the earlier wins were never laid, so with the hand emptied those ways
    // exist nowhere. Take has to give the four again, although a count of 9 says that everything
    // was given.
    Slot.Belongings().TileInventory.clear();
    EXPECT_EQ(StagesOf(Win("GroveVault")).size(), 4u);
    EXPECT_EQ(Slot.Game.GetStageClearInfo("GroveVault")->GetFixedRewardCount(), 9);
}

TEST_F(Rewards, PaySoulFragmentsOnceAndSpadesToTheirPile)
{
    Win("FoundryRow");
    const int gold = Slot.Belongings().ShopGold;
    EXPECT_GT(gold, 0);
    // The spade adds one to the pile, and the second win must leave it at one.
    EXPECT_EQ(WorldMapSession(Slot).ReclaimCards(), 1);
    Slot.Upgrade.UnlockHiddenStage("QuietPond");
    EXPECT_EQ(StagesOf(Win("FoundryRow")), std::vector<std::string>{"QuietPond"})
        << "who finds a secret place gets there";
    EXPECT_EQ(Slot.Belongings().ShopGold, gold);
    EXPECT_EQ(WorldMapSession(Slot).ReclaimCards(), 1);
}

// Who wins whatever he enters comes from the first dungeon to the last one, and always finds room
// for the next.
TEST_F(Rewards, LeadThroughTheWholeCampaign)
{
    const WorldMapSession map(Slot);
    // Finds the first stage on the map that is open and not won. The session works on Slot itself,
    // so it sees what Win and LayCards have changed since the last call.
    const auto next = [&]() -> const StageData* {
        for (const WorldMapSession::PlacedStage& placed : map.Stages())
            if (placed.IsOpen && !placed.IsWon)
                return placed.Stage;
        return nullptr;
    };
    int won = 0;
    for (; const StageData* stage = next(); ++won)
    {
        ASSERT_FALSE(map.MustLayStages());
        Win(stage->UniqueID.c_str());
        SamplePlayer::LayCards(Slot);
    }
    EXPECT_TRUE(Slot.Progress().HasClearedStage(GameConstants::Stage_Last));
    EXPECT_EQ(won, std::ssize(CampaignRoad::OpenStages(Slot)));
}

// Whenever the program ends, the next visit has all of it, and once.
TEST_F(Rewards, OutliveTheProgram)
{
    {
        UserProfile player(0);
        player.Game.SetStageClearInfo("GroveVault", {.Gem = 1});
        player.Game.LastPlayedStageID = "GroveVault";
        player.Save();
    }
    std::size_t before = 0;
    for (int visit = 0; visit < 3; ++visit)
    {
        // Finishes pending writes, so that the constructor below reads the newest state.
        SaveFile::Flush();
        UserProfile again(0); // as it is on the disk
        StageRewards::Take(again);
        EXPECT_TRUE(again.Game.IsConsumableTrapUnlocked(ConsumableTrapType::Snare));
        const std::size_t now = WorldMapSession(again).Cards().size();
        EXPECT_GT(now, 0u);
        // The first visit has nothing to compare with. Afterwards the hand may neither shrink nor
        // grow, whether Take gives the cards anew or finds them kept.
        EXPECT_TRUE(visit == 0 || now == before);
        before = now;
    }
}
