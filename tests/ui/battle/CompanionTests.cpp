// How the player sends his companions.
#include "../../battle/BattleFixture.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/Creatures.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/companions/FamiliarMenu.h"
#include "ui/battle/companions/MoveCommand.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/panels/UI_HeroStatus.h"
#include "ui/framework/widgets/UISlot.h"

#include <gtest/gtest.h>

namespace
{
// A corridor one tile high between two walls, with a hero, a familiar and the HUD. Rules is
// declared first and so made first; the constructor's body then uses it to bring in the hero.
struct Companions : BattleFixture, testing::Test
{
    Companions()
        : BattleFixture({"11111111", "A0000009", "11111111"}), Rules(Rule()),
          Pet(*::Spawn<Familiar>("Familiar", *Place)),
          Hub(*::Spawn<GameUIManager>("HUD", TheWorld.Screen()))
    {
        Rules.InitHeroicUnit(UnitType::Heroic_Fisherman, At({2, 1}).Position());
        Wait(0.2f);
    }
    // Looks him up afresh at each call and dereferences the result, so it may be called only while
    // he lives.
    HeroicUnit& Hero() const { return *MoveCommand::LivingHero(); }
    void Tap(Cell cell)
    {
        Hub.Tap(At(cell).Position());
        Wait(0.1f);
    }
    // ASSERT_TRUE leaves just this method when the button is absent or hidden; the test itself
    // goes on. The path starts at the HUD and names the menu that the tap before should have
    // opened.
    void Press(std::string_view button)
    {
        Object* found = Hub.GetObject().FindChild(button);
        ASSERT_TRUE(found && found->IsActive()) << button;
        found->GetComponent<UISlot>()->Click();
        Wait(0.25f);
    }

    GameManager& Rules;
    Familiar& Pet;
    GameUIManager& Hub;
};
} // namespace

TEST_F(Companions, AreSentFromTheRingOfATile)
{
    Tap({5, 1});
    Press("BuildMenu/Ring/Company/Hero");
    EXPECT_EQ(Hero().SpawnedPosition, At({5, 1}).Position());
    EXPECT_TRUE(Hub.IsPlayerIdle());

    Tap({4, 1});
    Press("BuildMenu/Ring/Company/Familiar");
    EXPECT_TRUE(Pet.IsGuardingTile(&At({4, 1})));
    Tap({4, 1}); // where it is already, it is let go
    Press("BuildMenu/Ring/Company/Familiar");
    EXPECT_FALSE(Pet.IsGuardingTile(&At({4, 1})));
}

TEST_F(Companions, TellThatNoWayLeadsThereYetAndGoLater)
{
    // Hears what the battle tells its screens: the last message, and how often the hero was really
    // sent.
    struct Listener : Component, BattleScreen
    {
        void ShowMessage(Message, const std::string& text, float) override { Last = text; }
        void OnHeroSent(Vec2) override { ++Sent; }
        std::string Last;
        int Sent = 0;
    };
    auto& told = Place->Add<Listener>();
    Battle::Instance()->AddScreen(told);
    Field& field = *Field::Instance();
    // The hero stands at column 2 and is sent to column 5, so a wall at 4 cuts the one row he can
    // walk in.
    field.ChangeTile(At({4, 1}), TileType::Wall);
    Wait(0.1f);
    Tap({5, 1});
    Press("BuildMenu/Ring/Company/Hero");
    EXPECT_EQ(told.Last, "@UI_NoWayYet");
    EXPECT_EQ(told.Sent, 0);
    // Nobody presses again: the order was kept, and once the way is open he sets out by himself.
    // Six seconds leave him time to arrive.
    field.RemoveWall(At({4, 1}));
    Wait(6);
    EXPECT_EQ(told.Sent, 1);
    EXPECT_LT(Distance(Hero().Position(), At({5, 1}).Position()), 0.1f);
}

TEST_F(Companions, AreSentToATrapByItsRing)
{
    // With a trap on it the tile opens TrapMenu instead of BuildMenu, and the choices there have
    // to give the same orders.
    Build(TrapType::Spike, {5, 1});
    Tap({5, 1});
    Press("TrapMenu/Ring/Company/Hero");
    EXPECT_EQ(Hero().SpawnedPosition, At({5, 1}).Position());
    EXPECT_TRUE(Hub.IsPlayerIdle());
    Tap({5, 1});
    Press("TrapMenu/Ring/Company/Familiar");
    EXPECT_TRUE(Pet.IsGuardingTile(&At({5, 1})));
}

TEST_F(Companions, AskForAPlaceWhenTheyAreCalled)
{
    // A click on his status panel selects him and leaves the HUD waiting for a tile. A wall keeps
    // the question open; a tile he can stand on ends it and the selection.
    GameUIManager::Panel<UI_HeroStatus>()->OnClick();
    EXPECT_TRUE(Hero().IsSelected());
    Tap({3, 2}); // a wall: he is asked again
    EXPECT_FALSE(Hub.IsPlayerIdle());
    Tap({6, 1});
    EXPECT_EQ(Hero().SpawnedPosition, At({6, 1}).Position());
    EXPECT_FALSE(Hero().IsSelected());
    EXPECT_TRUE(Hub.IsPlayerIdle());

    GameUIManager::Panel<FamiliarMenu>()->Show();
    Press("FamiliarMenu/Ring/Choice1");
    Tap({3, 2}); // it flies, so any place will do
    EXPECT_TRUE(Pet.IsGuardingTile(&At({3, 2})));
}

TEST_F(Companions, AreAskedForNothingOnceTheHeroHasDied)
{
    // His death has to withdraw a question already put, and a new one must not be put at all, or
    // the player would be left choosing a place for nobody.
    GameUIManager::Panel<MoveCommand>()->Ask(MoveCommand::Who::Hero);
    Hero().Dead(UnitDeathReason::Damage);
    Wait(0.1f);
    EXPECT_TRUE(Hub.IsPlayerIdle());
    GameUIManager::Panel<MoveCommand>()->Ask(MoveCommand::Who::Hero);
    EXPECT_TRUE(Hub.IsPlayerIdle());
}

// The field is still seen for a while, and so is the mark above the familiar.
TEST_F(Companions, ExplainNothingBeforeTheResults)
{
    Pet.QueueHint(StandaloneTutorialType::Combo);
    Wait(1);
    ASSERT_TRUE(Pet.HasReservedTutorial());
    Rules.StartBattle();
    Rules.GiveUp();
    Wait(0.1f);
    ASSERT_TRUE(Rules.IsOver());
    // The familiar is tapped and its menu is opened as well; after both the tutorial must still be
    // waiting.
    Hub.Tap(Pet.Position());
    GameUIManager::Panel<FamiliarMenu>()->Show();
    EXPECT_TRUE(Pet.HasReservedTutorial());
}
