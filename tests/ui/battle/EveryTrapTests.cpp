// What holds for each kind of trap: where it may stand, and that what the player was shown before
// he built or sold it is what he gets.
#include "InterfaceFixture.h"
#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/traps/Traps.h"
#include "data/options/OptionManager.h"
#include "data/traps/TrapData.h"
#include "engine/sprites/shapes/SizedSprite.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/TrapOffers.h"

namespace
{
// A player who owns all there is, in a hall with a pillar.
struct EveryTrap : testing::Test
{
    // IsTrapUnlocked is asked of the profile as it is at this moment, so the profile is made anew
    // and BestAscensionCount set before the loop. What is still locked then stays out of Kinds.
    EveryTrap()
    {
        OptionManager::SetSetSpawnerRallyPointAutomatically(true);
        UserProfile::InitForTitle();
        UserProfile::GameProfile()->BestAscensionCount = 1;
        for (const auto& [type, trap] : DataManager::GetTrapDatas())
            if (UserProfile::GameProfile()->IsTrapUnlocked(type))
                Kinds.push_back(&trap);
    }
    // Option and profile are static and outlive the fixture. Put back here rather than at the end
    // of a test, they are restored even when an ASSERT has left the test early.
    ~EveryTrap() override
    {
        OptionManager::SetSetSpawnerRallyPointAutomatically(false);
        UserProfile::InitForTitle();
    }

    std::vector<const TrapData*> Kinds;
};

// The rows read the same upside down. The single 1 inside the middle row is the pillar, at column
// 4 of row 3, with open floor on its four sides.
const std::vector<std::string> Hall = {"11111111111", "10000000001", "10000000001", "A0001000009",
                                       "10000000001", "10000000001", "11111111111"};

MovingPlatformData RaftOf(std::string row, Cell place)
{
    MovingPlatformData raft;
    raft.Terrain = {std::move(row)};
    raft.Col = place.Column;
    raft.Row = place.Row;
    return raft;
}

// Drops whatever is no digit before it reads the number, so "1,250" gives 1250. A text without
// digits gives -1, which can't be mistaken for a price of 0.
int NumberOn(const UISlot& button)
{
    std::string digits =
        button.GetObject().FindChild("Price/Text")->GetComponent<TextMesh>()->Text();
    std::erase_if(digits, [](char sign) { return !std::isdigit(sign); });
    return digits.empty() ? -1 : std::stoi(digits);
}
} // namespace

TEST(Belt, ShowsThePriceThatIsPaidAfterASale)
{
    Interface battle(Hall);
    battle.Rules.AddGold(100000, GoldChangeReason::Cheat);
    const Object& place = *GameUIManager::Panel<UI_TrapSlot>()->SlotOf(TrapType::Spike);
    const int first = battle.Rules.PriceOf(TrapType::Spike);
    int column = 1;
    // Buys one Spike after another along row 1 until the price leaves its first step; the limit
    // keeps the columns within 1 to 9, inside the walls. Selling one then takes the count back
    // below the step, so the first price must return.
    while (battle.Rules.PriceOf(TrapType::Spike) == first && column < 10)
        battle.Rules.InstallTrap(battle.At({column++, 1}), TrapType::Spike);
    const auto shown = [&] { return NumberOn(*place.GetComponent<UISlot>()); };
    // Had the price never risen in the loop, the last check would pass without showing anything;
    // this one fails then.
    EXPECT_GT(shown(), first);
    Traps::Sell(battle.At({1, 1}));
    EXPECT_EQ(shown(), first);
}

TEST_F(EveryTrap, IsOfferedWhereItCanDoItsWork)
{
    struct Ground
    {
        const char* Name;
        Cell Place;
        bool TakesFloor, TakesWall, HasOpenSide;
    };
    // Rows count from below: the pit at row 2 is the 2 in the fifth string. The corner touches the
    // hall only diagonally, so it is a wall without a side to face, while the rock has nothing but
    // rock around it.
    const Ground grounds[] = {
        {"floor", {2, 2}, true, false, true},      {"wall", {2, 0}, false, true, true},
        {"pillar", {4, 3}, false, true, true},     {"corner", {0, 0}, false, true, false},
        {"rock", {12, 3}, false, false, false},    {"pit", {6, 2}, false, false, false},
        {"entrance", {0, 3}, false, false, false}, {"portal", {10, 3}, false, false, false},
    };
    Interface battle({"11111111111111", "10000000001111", "10000000001111", "A0001000009111",
                      "10000020001111", "10000000001111", "11111111111111"});
    for (const TrapData* trap : Kinds)
        for (const Ground& ground : grounds)
        {
            const bool isOffered = !TrapOffers::On(battle.At(ground.Place), {trap->Type}).empty();
            // A trap for walls that has a direction also needs an open side to turn to, so the
            // corner takes only those without one. For a trap for floors the open side doesn't
            // matter.
            const bool fits = trap->InstallOnWall
                                  ? ground.TakesWall && (ground.HasOpenSide || !trap->UseDirection)
                                  : ground.TakesFloor;
            EXPECT_EQ(isOffered, fits) << NameOf(trap->Type) << " on " << ground.Name;
        }
}

TEST_F(EveryTrap, IsOfferedOnWhatMovesAsOnTheGround)
{
    FieldData level = LevelOf({"111111111", "122222221", "A00000009", "111111111"});
    MovingPlatformData raft = RaftOf("100", {2, 2});
    // A long stop and a route of zeros hold the raft in place over the pit while all the kinds are
    // tried.
    raft.StopTime = 1000;
    raft.RouteH = {0};
    raft.RouteV = {0};
    level.MovingPlatformDatas = {raft};
    Interface battle(std::move(level));
    const auto tileAt = [](Cell cell) {
        return Field::Instance()->GetMovingTile(Field::Instance()->GetTile(cell)->Position());
    };
    TileBase *wall = tileAt({2, 2}), *floor = tileAt({4, 2});
    ASSERT_TRUE(wall && floor);
    for (const TrapData* trap : Kinds)
    {
        const bool rides = trap->InstallableOnMovingPlatform;
        EXPECT_EQ(!TrapOffers::On(*wall, {trap->Type}).empty(), rides && trap->InstallOnWall)
            << NameOf(trap->Type);
        EXPECT_EQ(!TrapOffers::On(*floor, {trap->Type}).empty(), rides && !trap->InstallOnWall)
            << NameOf(trap->Type);
    }
}

TEST(Preview, RidesAlongWithItsTrap)
{
    FieldData level = LevelOf({"111111111111", "122222222221", "A00000000009", "111111111111"});
    MovingPlatformData raft = RaftOf("00", {1, 2});
    raft.MoveSpeed = 0.5f;
    raft.RouteH = std::vector<int>(7, 1);
    raft.RouteV = std::vector<int>(7, 0);
    level.MovingPlatformDatas = {raft};
    Interface battle(std::move(level));
    TileBase* tile = Field::Instance()->GetMovingTile(battle.At({1, 2}).Position());
    ASSERT_TRUE(tile);
    const Trap* trap = Traps::Install(*tile, TrapType::Spike, Facing::Down, {});
    ASSERT_TRUE(trap);
    battle.Rules.StartBattle();
    battle.Wait(0.5f);
    battle.Hub.Tap(trap->Position());
    const Vec2 before = trap->Position();
    battle.Wait(2);
    // A preview left behind at the place of the tap would now be more than 0.1 away, well outside
    // the 0.02 allowed below. Without this motion the last check couldn't tell the difference.
    ASSERT_GT(Distance(trap->Position(), before), 0.1f);
    const auto& preview = *GameUIManager::Panel<TrapPreviewRange>();
    ASSERT_TRUE(preview.GetObject().IsActive());
    EXPECT_NEAR(Distance(preview.GetTransform().LocalPosition(), trap->Position()), 0, 0.02f);
}

// Builds it by the ring of the tile, and sells it by its own.
static void BuildAndSell(Interface& battle, Cell cell, int turn, bool hasTurns)
{
    auto& preview = *GameUIManager::Panel<TrapPreviewRange>();
    battle.Tap(cell);
    ASSERT_TRUE(battle.Choice(1));
    // Price, gold and, further down, the bounds of the range are taken before the button is
    // pressed, so that the promise is compared with the result and not with itself.
    const int price = NumberOn(*battle.Choice(1)), before = battle.Rules.WholeGold();
    battle.Choice(1)->HoverBegan.Raise();
    const Object* range = preview.GetObject().FindChild(Format("Range{0}", turn + 1));
    const bool isRangeShown = range->IsSelfActive();
    const Rect shown = range->GetComponent<SizedSprite>()->Bounds();
    battle.Press(1);
    if (hasTurns)
        battle.Press(turn + 1);
    const Trap* built = battle.TrapOn(cell);
    ASSERT_TRUE(built);
    EXPECT_EQ(before - battle.Rules.WholeGold(), price);
    // Sight is relative to the trap, the bounds of the sprite are not. Once moved, they are
    // compared corner by corner, and the sum is 0 when both corners agree.
    const Rect reach = built->Range().Sight.Moved(built->Position());
    const float missed = Distance(shown.Min, reach.Min) + Distance(shown.Max, reach.Max);
    EXPECT_NEAR(isRangeShown ? missed : 0, 0, 0.002f);

    battle.Wait(0.2f); // until the ring has gone
    const int beforeSale = battle.Rules.WholeGold();
    battle.Tap(cell);
    const int refund = NumberOn(*battle.Choice(1));
    battle.Press(1);
    if (battle.TrapOn(cell)) // that loses much by it
        battle.Press(1);
    battle.Wait(0.2f);
    ASSERT_FALSE(battle.TrapOn(cell));
    EXPECT_EQ(battle.Rules.WholeGold() - beforeSale, refund);
    // Before the battle the refund must be the whole price; once it has started it must differ,
    // except for a free trap, where both are 0.
    EXPECT_EQ(refund == price, !battle.Rules.IsStarted() || price == 0);
}

TEST_F(EveryTrap, ReachesCostsAndBringsBackWhatWasShown)
{
    const Cell floor = {2, 2}, pillar = {4, 3};
    // The round with charm -1 always runs, and the test for below zero keeps GetCharmData from
    // being asked about it. From 0 on, the loop ends at the first number without data.
    for (const TrapData* trap : Kinds)
        for (int charm = -1; charm < 0 || trap->GetCharmData(charm); ++charm)
        {
            UserProfile::UpgradeProfile()->SetActiveCharm(trap->Type, charm);
            UserProfile::StageProfile()->SetDeck({trap->Type});
            Interface battle(Hall);
            battle.Rules.AddGold(10000, GoldChangeReason::Cheat);
            // Changed so that the range and the price shown must take account of the battle's
            // stats as the built trap does; figures from the plain tables would show up as a
            // difference.
            Battle::ChangeStat(StatType::ProjectileTrapRange, {1.25f, 0.1f});
            Battle::ChangeStat(StatType::TrapCostPenaltyThresshold,
                               {1, -5}); // the first costs more
            const Cell cell = trap->InstallOnWall ? pillar : floor;
            const int turns = static_cast<int>(TrapOffers::Turns(*trap, battle.At(cell)).size());
            // A trap without turns gives 0 and still gets its one round. A failed ASSERT in
            // BuildAndSell leaves only that function and may leave a trap on the tile, so the loop
            // asks for it before it goes on.
            for (int turn = 0; turn < std::max(turns, 1) && !HasFatalFailure(); ++turn)
            {
                SCOPED_TRACE(Format("{0}, charm {1}, turn {2}", trap->Type, charm, turn));
                BuildAndSell(battle, cell, turn, turns > 1);
            }
            battle.Rules.StartBattle();
            SCOPED_TRACE(Format("{0}, charm {1}, during the battle", trap->Type, charm));
            BuildAndSell(battle, cell, 0, turns > 1);
        }
}
