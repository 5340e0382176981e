// The player's companions: where they go, whom they strike, what they say.
#include "../BattleFixture.h"

#include "battle/decorations/Decoration_Cage.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "battle/units/heroes/Remarks.h"
#include "data/Creatures.h"
#include "data/texts/TextManager.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/input/IBattleView.h"

#include <gtest/gtest.h>

#include <set>

// The cast to a reference throws std::bad_cast when the unit of this type is no HeroicUnit, so a
// wrong type fails here and not at some later step.
static HeroicUnit& SpawnHero(BattleFixture& battle, UnitType type, Cell cell)
{
    return dynamic_cast<HeroicUnit&>(battle.Spawn(type, cell));
}

// ------------------------------------------------------------------------------------------ heroes

TEST(Hero, WalksRoundWhatStandsInHisWay)
{
    // A pocket opens towards him: whoever only heads for the goal is caught in it.
    BattleFixture battle({"1111111111", "1000000001", "1000110001", "A000010009", "1000110001",
                          "1000000001", "1111111111"});
    // The straight way from (3,3) to (8,3) leads into (4,3), a dead end with walls above, below
    // and ahead. He has to take the free row at the top or at the bottom.
    HeroicUnit& hero = SpawnHero(battle, UnitType::Heroic_Fisherman, {3, 3});
    hero.SetMoveTarget(battle.At({8, 3}).Position());
    battle.Wait(10);
    EXPECT_LT(Distance(hero.Position(), battle.At({8, 3}).Position()), 0.1f);
    EXPECT_EQ(hero.State(), Unit::UnitState::Idle);
}

// Two passages join the upper and the lower hall, in columns 1 and 7. From column 3 the left one
// is nearer: two tiles to it, two across and two back make six, while the other way round makes
// ten. Column 5 is the mirror image. The barricade shuts the nearer one.
TEST(Hero, GoesRoundWhatWasBuiltMeanwhileAtTheCorner)
{
    for (int column : {3, 5})
        for (int row : {1, 3})
        {
            BattleFixture battle({"111111111", "A00000009", "101111101", "100000001", "111111111"});
            HeroicUnit& hero = SpawnHero(battle, UnitType::Heroic_Fisherman, {column, row});
            const Vec2 target = battle.At({column, 4 - row}).Position();
            hero.SetMoveTarget(target);
            // He has to be under way when the barricade goes up. Otherwise he could choose the
            // longer way from the start, and nothing would show that he thinks again.
            battle.Wait(0.1f);
            const Cell corner = {column == 3 ? 1 : 7, row};
            battle.Build(TrapType::Barricade, corner);
            battle.Wait(15);
            EXPECT_LT(Distance(hero.Position(), target), 0.1f) << corner.Column << ", " << row;
        }
}

TEST(Hero, IgnoresWallsAndWaitsForAWayThatIsClosed)
{
    BattleFixture battle({"11111111", "A0000019", "11111111"});
    HeroicUnit& hero = SpawnHero(battle, UnitType::Heroic_Fisherman, {2, 1});
    const Vec2 post = hero.SpawnedPosition;
    hero.SetMoveTarget(battle.At({3, 0}).Position());
    battle.Wait(1);
    EXPECT_EQ(hero.SpawnedPosition, post);

    const Vec2 beyond = battle.At({7, 1}).Position();
    // The wall in column 6 cuts off column 7, so the order is answered with false and the post
    // stays where it was. It isn't forgotten, though: once the wall is gone he sets out without
    // being told again.
    EXPECT_FALSE(hero.SetMoveTarget(beyond));
    battle.Wait(1);
    EXPECT_EQ(hero.SpawnedPosition, post);
    Field::Instance()->RemoveWall(battle.At({6, 1}));
    battle.Wait(6);
    EXPECT_LT(Distance(hero.Position(), beyond), 0.1f);
}

// Whoever has no way back stays on guard where he is.
TEST(Hero, ComesBackRoundThePitOverWhichHeWasThrown)
{
    for (const auto& [type, comesBack] :
         {std::pair{UnitType::Heroic_Fisherman, true}, {UnitType::Demon, false}})
    {
        // The pit fills columns 2 to 7 of the middle row, and the floor in columns 1 and 8 leads
        // round it. The hero goes that way and the demon doesn't, yet both must end up Idle.
        BattleFixture battle(
            {"1111111111", "A000000009", "1022222201", "1000000001", "1111111111"});
        battle.Rule().StartBattle();
        Unit& who = battle.Spawn(type, {4, 3});
        const Vec2 post = who.SpawnedPosition;
        who.SetPlace(battle.At({4, 1}).Position());
        battle.Wait(15);
        EXPECT_EQ(who.State(), Unit::UnitState::Idle) << NameOf(type);
        EXPECT_EQ(Distance(who.Position(), post) < 0.12f, comesBack) << NameOf(type);
    }
}

TEST(Hero, HasTheKeysToHisOwnDoors)
{
    // The door, a 4, stands in column 3 of a passage one tile wide, so the target in column 6 can
    // be reached only through it.
    BattleFixture battle({"11111111", "A0040009", "11111111"});
    battle.Wait(0.1f);
    HeroicUnit& hero = SpawnHero(battle, UnitType::Heroic_Fisherman, {1, 1});
    hero.SetMoveTarget(battle.At({6, 1}).Position());
    battle.Wait(6);
    EXPECT_LT(Distance(hero.Position(), battle.At({6, 1}).Position()), 0.1f);
}

TEST(Hero, ComesBackHalfAMinuteAfterHisDeath)
{
    BattleFixture battle({"1111111", "A000009", "1111111"});
    GameManager& manager = battle.Rule();
    manager.InitHeroicUnit(UnitType::Heroic_Necromancer, battle.At({2, 1}).Position());
    battle.Wait(0.1f);
    ASSERT_TRUE(manager.Hero());
    manager.Hero()->Dead(UnitDeathReason::Damage);
    EXPECT_FALSE(manager.Hero());
    // Twenty-nine seconds are too few and thirty and a half are enough, so the two checks close in
    // on the half minute from both sides.
    battle.Wait(29);
    EXPECT_FALSE(manager.Hero());
    battle.Wait(1.5f);
    ASSERT_TRUE(manager.Hero());
    battle.Wait(8); // to where he fell
    EXPECT_LT(Distance(manager.Hero()->Position(), battle.At({2, 1}).Position()), 0.1f);
}

TEST(Hero, TellsTheLevelThatHeHasFromThePlayer)
{
    TextManager::SetLanguage(LanguageType::English);
    UserProfile::InitForTitle();
    // This much experience makes a hero of level 50. It has to be in the profile before nameOf
    // asks for his name.
    UserProfile::Instance()->Game.SetEXP(100'000'000);
    BattleFixture battle({"A0009", "11111"});
    const auto nameOf = [&](UnitType type) {
        return battle.Spawn(type, {2, 1}).GetTopPanelNameString();
    };
    EXPECT_EQ(nameOf(UnitType::Heroic_Necromancer), "Mortimer the Necromancer, level 50");
    EXPECT_EQ(nameOf(UnitType::Demon).find("level"), std::string::npos) << "they don't grow";
    EXPECT_NE(nameOf(UnitType::Knight).find(", level 1"), std::string::npos);
    UserProfile::InitForTitle(); // as others found it
}

TEST(Fisherman, HooksOnlyThoseBeyondAPit)
{
    for (const bool isPit : {false, true})
    {
        // The passages differ only in the pit in columns 3 and 4, between the fisherman in column
        // 2 and the knight in column 5. So the pit alone decides whether he is hooked.
        BattleFixture battle({"11111111", isPit ? "A0022009" : "A0000009", "11111111"});
        SpawnHero(battle, UnitType::Heroic_Fisherman, {2, 1});
        // A Ref becomes empty when its unit is gone, where a plain reference would dangle. The
        // stun outlasts the five seconds, so the knight can't walk into the pit by himself.
        const Ref<Unit> knight = &battle.Spawn(UnitType::Knight, {5, 1});
        knight->ApplyStun(20, {});
        battle.Wait(5);
        EXPECT_EQ(!knight, isPit); // pulled into it
    }
}

TEST(Necromancer, RaisesThoseWhoFallNearHim)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    SpawnHero(battle, UnitType::Heroic_Necromancer, {2, 1});
    battle.Spawn(UnitType::Peasant, {4, 1}).Damage({.Damage = 1000});
    battle.Wait(4);
    // The necromancer is one, and the peasant, who came as an enemy and rose for the player, is
    // the other.
    EXPECT_EQ(Units::All(SideType::Player).size(), 2u);
}

// ---------------------------------------------------------------------------------------- familiar

TEST(Familiar, StrikesWhoeverComesNearIt)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    Unit& knight = battle.Spawn(UnitType::Knight, {3, 1});
    knight.ApplyStun(60, {});
    familiar.SetGuardState(battle.At({3, 1}).Position());
    battle.Wait(10);
    const float lost = knight.MaxHP() - knight.HP();
    // At least two strokes must fall within the ten seconds. Each is reckoned as damage less
    // armour, but not below 1: damage 3 against armour 5 would count as 1, and the two as 2.
    EXPECT_GE(lost, 2 * std::max(familiar.Damage() - knight.ModifiedArmor(), 1.0f));
    EXPECT_LT(Distance(familiar.Position(), battle.At({3, 1}).Position()), 0.5f);
}

TEST(Familiar, ChainsToAsManyAsItHasLearntAndToEachOnce)
{
    UserProfile::InitForTitle();
    UserProfile::Instance()->Upgrade.SetHeroSkillLevel("Familiar_Chain", 2);
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    familiar.MoveAndWait(battle.At({2, 1}).Position());
    std::vector<Ref<Unit>> knights;
    for (int column : {3, 4, 5, 6})
    {
        knights.push_back(&battle.Spawn(UnitType::Knight, {column, 1}));
        knights.back()->ApplyStun(60, {});
    }
    battle.Wait(4.5f); // one stroke
    std::vector<bool> wereHit;
    for (const Ref<Unit>& knight : knights)
        wereHit.push_back(knight->HP() < knight->MaxHP());
    // At skill level 2 one stroke reaches three: the knights in columns 3, 4 and 5 are hurt, and
    // the one in column 6 keeps his full health.
    EXPECT_EQ(wereHit, (std::vector{true, true, true, false}));
    UserProfile::InitForTitle(); // as others found it
}

TEST(Familiar, TellsOneHintAfterTheOther)
{
    BattleFixture battle({"A00000000009", "1111@1111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    struct : Component, BattleScreen
    {
        void ShowHint(const std::string& tutorial) override { Shown.push_back(tutorial); }
        std::vector<std::string> Shown;
    } listener;
    Battle::Instance()->AddScreen(listener);
    familiar.QueueHint(StandaloneTutorialType::DestroyableWall);
    familiar.QueueHint(StandaloneTutorialType::Combo);
    battle.Wait(15);
    // Rows are counted from the last string upwards, so the breakable wall, the @ in the second
    // string, is at (4,0). The first hint is about it, and the familiar waits there for a click.
    EXPECT_EQ(familiar.FocusingTile(), &battle.At({4, 0}));
    EXPECT_TRUE(familiar.IsEmoteVisible());
    ASSERT_TRUE(familiar.IsClicked(&battle.At({4, 0})));
    familiar.DoTutorial();
    EXPECT_TRUE(
        familiar.HasReservedTutorial()); // the second one is about nothing that stands there
    familiar.DoTutorial();
    EXPECT_TRUE(familiar.CanBeSent());
    EXPECT_EQ(listener.Shown, (std::vector<std::string>{"DestroyableWall", "Combo"}));
}

TEST(Familiar, LeavesClicksToTheTrapsThatItFliesOver)
{
    BattleFixture battle({"A00000000009", "111111111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    familiar.QueueHint(StandaloneTutorialType::Combo); // which is about nothing that stands there
    battle.Wait(0.1f);
    Tile& below = battle.At({5, 1});
    familiar.SetPosition(below.Position());
    EXPECT_TRUE(familiar.IsClicked(&below));
    // The familiar stays where it is and keeps its hint; only the trap is new. So it must be the
    // trap that now takes the click.
    Traps::Install(below, TrapType::Spike, Facing::Down, {});
    EXPECT_FALSE(familiar.IsClicked(&below));
}

TEST(Familiar, WarnsOfWhoNearsThePortalAndNotOfWhoWalksBehindItsWall)
{
    // The guest begins three rows above the portal's passage, behind its wall. On foot he has 15
    // tiles to the right, 3 down and 16 back, 34 in all. Nearness must follow the way; a straight
    // line would have the familiar warn of him.
    BattleFixture battle({"111111111111111111", "A00000000000000001", "111111111111111101",
                          "111111111111111101", "900000000000000001", "111111111111111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    const auto* remarks = familiar.GetObject().GetComponent<Remarks>();
    Unit& guest = battle.Spawn(UnitType::Peasant, {1, 4});
    guest.ApplyStun(60, {});
    battle.Wait(4); // of which it is silent for two
    EXPECT_FALSE(remarks->IsSpeaking());
    guest.SetPosition(battle.At({4, 1}).Position());
    battle.Wait(1.2f);
    EXPECT_TRUE(remarks->IsSpeaking());
}

TEST(Familiar, GivesNoHiddenVaultAway)
{
    for (const bool isHidden : {true, false})
    {
        UserProfile::InitForTitle(); // to whom all is new
        FieldData level = LevelOf({"A00000000009", "110000000011", "110000000011", "111111111111"});
        DecorationData vault;
        vault.Type = "Vault";
        vault.Col = 5;
        vault.Row = 2;
        level.Decorations = {vault};
        MovingPlatformData wall;
        wall.Terrain = {"11", "11"};
        wall.Col = 5;
        wall.Row = 1;
        // The platform hides the vault until the ninth wave, and no battle is started here. The
        // pass without it shows that the vault does yield a hint when it lies open.
        wall.CoverObjectsBelow = true;
        wall.UncoverConditions = {
            {.EventCondition = InGameEventData::EventConditionType::Wave, .Value = 9}};
        if (isHidden)
            level.MovingPlatformDatas = {wall};
        BattleFixture battle(std::move(level));
        auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
        familiar.QueueHints();
        battle.Wait(0.1f);
        EXPECT_EQ(familiar.HasReservedTutorial(), !isHidden);
    }
}

TEST(Familiar, LeadsToATileAndTellsOnceThatItIsThere)
{
    BattleFixture battle({"A00000000009", "111111111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    Unit& enemy = battle.Spawn(UnitType::Golem, {2, 1}); // whom it would rather follow
    enemy.ApplyStun(60, {});
    battle.Wait(2);
    int arrivals = 0;
    familiar.FocusOnTile(&battle.At({10, 1}), [&] { ++arrivals; });
    battle.Wait(15);
    EXPECT_EQ(arrivals, 1);
    EXPECT_EQ(familiar.CurrentState(), Familiar::State::Focusing);
    EXPECT_FALSE(familiar.CanBeSent());
    EXPECT_NEAR(Distance(familiar.Position(), battle.At({10, 1}).Position()), 0.16f, 0.01f);
}

TEST(Familiar, SitsInItsCageUntilTheEighthClick)
{
    BattleFixture battle({"11111111", "A0000009", "11111111"});
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    Tile& tile = battle.At({3, 1});
    const Ref<Decoration> cage = Decoration::Install("Cage", tile);
    ASSERT_TRUE(cage);
    battle.Wait(0.1f);
    EXPECT_FALSE(tile.IsPassable());
    const auto picture = [&] { return cage->GetObject().GetInChildren<Sprite>()->GetSprite(); };
    // Numbers of the clicks that changed the picture. Of the seven in the loop only the second and
    // the fifth may do so; the eighth, after the loop, opens the cage.
    std::set<int> changes;
    for (int click = 1; click < 8; ++click)
    {
        const auto before = picture();
        EXPECT_TRUE(cage->OnClick());
        if (picture() != before)
            changes.insert(click);
    }
    EXPECT_EQ(changes, (std::set{2, 5}));
    battle.Wait(0.1f);
    EXPECT_FALSE(familiar.CanBeSent());
    cage->OnClick();
    battle.Wait(0.1f);
    EXPECT_FALSE(cage);
    EXPECT_TRUE(tile.IsPassable());
    EXPECT_TRUE(familiar.CanBeSent());
    EXPECT_LT(Distance(familiar.Position(), tile.Position()), 0.1f);
}

// --------------------------------------------------------------------------------------- its words

namespace
{
// Places on the field and in the interface are the same to this view, so the bounds of a text can
// be compared with the position of a unit. Texts hang below its own object, where the tests look
// for them.
class NarrowView : public Component, public IBattleView
{
public:
    void ShakeCamera(float, float) override {}
    Object& ParentOfTexts() const override { return GetObject(); }
    Vec2 FieldToInterface(Vec2 place) const override { return place; }
    Vec2 RealPosition() const override { return {}; }
    Vec2 WayIntoView(const Rect& area) const override
    {
        // With the edge at 10, an area that ends at 10.5 is moved by -0.5, and one that ends at 9
        // by 0: the minimum lets nothing be moved to the right.
        return {std::min(RightEdge - area.Max.X, 0.0f), 0};
    }

    float RightEdge = 1000; // of what no panel covers
};
} // namespace

TEST(Remarks, StayWhereTheyCanBeRead)
{
    BattleFixture battle({"A0009", "11111"});
    auto& view = battle.TheWorld.Battle().AddChild("Screen").Add<NarrowView>();
    IBattleView::Present = &view;
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    familiar.MoveAndWait(battle.At({3, 1}).Position());
    // The edge runs through the familiar itself, so a line centred on it would stick out and has
    // to be shifted to the left.
    view.RightEdge = familiar.Position().X;
    familiar.GetObject().GetComponent<Remarks>()->SayLine("Mind the gap in the middle", 2);
    battle.Wait(0.5f);
    const auto* words = view.GetObject().GetInChildren<TextMesh>();
    ASSERT_TRUE(words);
    EXPECT_LT(words->Bounds().Max.X, view.RightEdge + 0.01f);
}

TEST(Remarks, SayEverythingBeforeTheyRepeatThemselves)
{
    constexpr int Lines = 10; // on a battle's beginning
    BattleFixture battle({"A0009", "11111"});
    Object& screen = battle.TheWorld.Battle().AddChild("Screen");
    IBattleView::Present = &screen.Add<NarrowView>();
    auto& familiar = *Spawn<Familiar>("Familiar", *battle.Place);
    auto& remarks = *familiar.GetObject().GetComponent<Remarks>();
    std::vector<std::string> said;
    for (int tries = 0; tries < 100 && said.size() < 2 * Lines; ++tries)
    {
        battle.Wait(3.5f); // the former one is gone
        remarks.Say(Remarks::DialogueType::GameStart);
        if (const auto* text = screen.GetInChildren<TextMesh>())
            said.push_back(text->Text());
    }
    ASSERT_EQ(said.size(), 2u * Lines);
    // Ten lines without a repeat show that the whole stock is used before it begins anew, in the
    // second round as in the first. The last check guards the seam: the line that ended one round
    // mustn't open the next.
    EXPECT_EQ(std::set(said.begin(), said.begin() + Lines).size(), 1u * Lines);
    EXPECT_EQ(std::set(said.begin() + Lines, said.end()).size(), 1u * Lines);
    EXPECT_NE(said[Lines - 1], said[Lines]);
}
