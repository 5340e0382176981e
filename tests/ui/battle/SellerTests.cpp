/*
 * Plays the buying of soldiers through the interface, from the tap on a thing in the field to the
 * press on a choice in its ring. The first test goes through the stages of the game and compares
 * the ring with what each decoration has to sell. The others build a small level with one ware and
 * follow its gold, its soldiers and its cooldown. A choice takes two presses, the first to explain
 * and the second to buy, and the ring must be open before either.
 */
#include "InterfaceFixture.h"

#include "battle/control/economy/ISeller.h"
#include "battle/decorations/Decoration.h"
#include "battle/level/LevelSource.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/stages/StageData.h"
#include "engine/render/Renderer.h"
#include "profile/UserProfile.h"
#include "ui/battle/field/UI_PortalPreview.h"
#include "ui/battle/menus/SellerMenu.h"
#include "ui/battle/panels/news/BattleMessages.h"

#include <gtest/gtest.h>

// Strongholds are portals of the other side as well, whose ways a click would show.
TEST(Sellers, AnswerAClickOnEveryStage)
{
    UserProfile::InitForTitle();
    int sellers = 0;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        if (!LevelSource::ReadText(stage.Level)) // it is made by lot
            continue;
        SCOPED_TRACE(stage.UniqueID);
        Interface game(LevelSource::GetFieldData(stage.Level));
        if (UI_PortalPreview::MustComeFirst())
            continue;
        game.Rules.AddGold(10000, GoldChangeReason::Cheat);
        auto& ring = *GameUIManager::Panel<SellerMenu>();
        // The list is gathered before the first tap, since a tap may destroy decorations. A Ref
        // turns empty then, where a plain pointer would dangle.
        std::vector<Ref<Decoration>> things;
        for (Decoration* thing :
             Field::Instance()->ParentOfDecorations().GetAllInChildren<Decoration>())
            things.emplace_back(thing);
        for (const Ref<Decoration>& thing : things)
        {
            if (!thing)
                continue; // the last click has set it off
            const auto* seller = dynamic_cast<const ISeller*>(thing.Get());
            // A seller with nothing to offer counts as none, so its ring has to stay shut like
            // that of a mere ornament.
            const bool sells = seller && seller->WareCount() > 0;
            game.Hub.Tap(thing->Position());
            EXPECT_EQ(ring.IsOpen(), sells) << thing->Data().Type;
            // Without this a ring left open would be taken for the answer to the next tap.
            game.Hub.CloseTools();
            sellers += sells;
        }
    }
    // Guards against a pass in which no seller was ever met.
    EXPECT_GE(sellers, 2);
}

TEST(Sellers, SendASoldierForEachPress)
{
    FieldData level = LevelOf({"11111111111", "1+0000000-1", "11111111111"}, {});
    level.ManualSpawnItems = {{.Type = UnitType::Skeleton, .Price = 80, .Cooldown = 5}};
    Interface game(std::move(level));
    game.Rules.AddGold(100, GoldChangeReason::Cheat);
    // Read after the gift, so that the check below measures only the purchase, whatever the battle
    // began with.
    const int gold = game.Rules.WholeGold();
    game.Tap({1, 1});
    ASSERT_TRUE(GameUIManager::Panel<SellerMenu>()->IsOpen());
    game.Press(1); // which explains it
    game.Press(1);
    // One price for two presses: had the first one sold as well, 160 would be asked for.
    EXPECT_EQ(game.Rules.WholeGold(), gold - 80);
    EXPECT_EQ(Units::All(SideType::Player).size(), 1u);
}

// The ring stays open meanwhile.
TEST(Sellers, TellThatASoldierIsNotReadyAndSellHimAsSoonAsHeIs)
{
    FieldData level = LevelOf({"11111111111", "1+0000000-1", "11111111111"}, {});
    level.ManualSpawnItems = {{.Type = UnitType::Skeleton, .Price = 80, .Cooldown = 5}};
    Interface game(std::move(level));
    // Enough for many soldiers at 80 each, so that only the cooldown can stand in the way of the
    // second.
    game.Rules.AddGold(1000, GoldChangeReason::Cheat);
    const auto soldiers = [] { return Units::All(SideType::Player).size(); };
    const auto pressTwice = [&game] {
        game.Press(1);
        game.Press(1);
    };
    game.Tap({1, 1});
    pressTwice();
    ASSERT_EQ(soldiers(), 1u);
    game.Tap({1, 1});
    ASSERT_TRUE(GameUIManager::Panel<SellerMenu>()->IsOpen());
    const Object& button = game.Choice(1)->GetObject();
    const auto& picture = *button.FindChild("Picture")->GetComponent<Renderer>();
    // Taken while the soldier is not ready, to be compared with the same picture after the wait.
    const float dim = picture.Alpha();
    // Waiting differs from being locked: the price stays in view and no padlock appears.
    EXPECT_TRUE(button.FindChild("Price")->IsActive());
    EXPECT_FALSE(button.FindChild("Padlock")->IsActive());
    pressTwice();
    EXPECT_EQ(soldiers(), 1u);
    EXPECT_TRUE(GameUIManager::Panel<BattleMessages>()
                    ->GetObject()
                    .FindChild("News/Warning/Warning")
                    ->IsActive());
    // Far beyond the cooldown of 5.
    game.Wait(30);
    EXPECT_GT(picture.Alpha(), dim);
    // There is no new tap before this, so the sale works only if the ring has stayed open.
    pressTwice();
    EXPECT_EQ(soldiers(), 2u);
}
