/*
 * Sets up small halls from rows of characters, puts a pushing trap into a wall and somebody before
 * it, lets the battle run for a given time and then compares places and health. Rows count from
 * the bottom, so a trap in the top wall throws towards lower Y, and distances are taken as the
 * start minus the present place. Nearly every test builds a battle of its own for each case, and
 * those that change the profile empty it again. Where somebody may die, he is held by a reference
 * that is checked before use.
 */
#include "TraitTable.h"
#include "TrapScene.h"

#include "data/Creatures.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
// The first row is the top one: traps on the wall there look down.
const std::vector<std::string> Narrow = {"1111111111", "A000000009", "1111111111"};
// Three free rows, so whoever stands at the top has two more behind him to fly over.
const std::vector<std::string> Wide = {"1111111111", "A000000009", "1000000001", "1000000001",
                                       "1111111111"};
} // namespace

TEST(Trap_Push, HasNoIdleTraits)
{
    // One stands opposite a wall, another one before open ground.
    TraitTable{.Type = TrapType::Push,
               .Rows = {"1111111111111111", "A000000000000009", "1000111111111111",
                        "1000111111111111", "1111111111111111"},
               .At = {6, 4},
               .Duration = 30,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // The extra traps are set up once, in the first second: a second pusher
                       // before open ground, and spikes right in front of the one under test.
                       if (second == 0)
                       {
                           battle.Build(TrapType::Push, {2, 4});
                           battle.Build(TrapType::Spike, {6, 3});
                       }
                       // Heavy visitors come every third second, one to the open ground and two to
                       // the spikes; light ones crowd onto the spikes every second.
                       if (second % 3 == 0)
                           for (int column : {2, 6, 6})
                               Stand(battle, {column, 3}, UnitType::Knight);
                       for (int i = 0; i < 5; ++i)
                           battle.Spawn(UnitType::Peasant, {6, 3});
                   }}
        .Try();
}

TEST(Trap_Push, HurtsOnlyAgainstSomethingSolid)
{
    for (const auto& [rows, hurts] : {std::pair{Narrow, true}, {Wide, false}})
    {
        BattleFixture battle(rows);
        // The trap is in the last row and its victim one below. In the narrow hall the opposite
        // wall is next to him at once.
        const int top = static_cast<int>(rows.size()) - 1;
        battle.Build(TrapType::Push, {5, top});
        Unit& unit = Stand(battle, {5, top - 1}, UnitType::Peasant);
        const float from = unit.Position().Y;
        battle.Wait(2);
        EXPECT_EQ(unit.HP() < unit.MaxHP(), hurts);
        // In the wide hall it must also be shown that he flew, or unhurt could mean that nothing
        // had struck him.
        if (!hurts)
        {
            EXPECT_LT(unit.Position().Y, from - TileSize / 2);
        }
    }
}

TEST(Trap_Push, ThrowsAsFarAsItShows)
{
    constexpr float Harder = 4; // where visitors weigh more
    // The pusher is in the wall above the victim, the spring on the floor under his feet.
    for (const auto& [type, row, harder] : {std::tuple{TrapType::Push, 9, 0.f},
                                            {TrapType::Push, 9, Harder},
                                            {TrapType::Spring, 8, 0.f},
                                            {TrapType::Spring, 8, Harder}})
    {
        BattleFixture battle({"111111111", "A00000009", "111000111", "111000111", "111000111",
                              "111000111", "111000111", "111000111", "111000111", "111111111"});
        battle.Rule().SacrificeDifficulty = harder;
        const Trap& trap = battle.Build(type, {4, row});
        const Unit& unit = Stand(battle, {4, 8}, UnitType::Peasant);
        const float from = unit.Position().Y;
        float way = 0;
        for (int i = 0; i < 30; ++i)
        {
            battle.Wait(0.1f);
            // Keeps the farthest point, because he may walk back within the three seconds.
            way = std::max(way, from - unit.Position().Y);
        }
        // The flight shown includes the tile he starts from, so the way he covers is one tile
        // less. It must hold for heavy visitors as well.
        EXPECT_NEAR(way, trap.Range().Flight.Size().Y - TileSize, 0.05f)
            << NameOf(type) << ", " << harder;
        EXPECT_NEAR(trap.Range().Sight.Size().Y, TileSize, 0.001f) << "the tile that sets it off";
    }
}

// More than four have to share its force.
TEST(Trap_Push, ThrowsACrowdLessFar)
{
    float ways[2];
    for (bool isCrowd : {false, true})
    {
        BattleFixture battle(Wide);
        battle.Build(TrapType::Push, {5, 4});
        Unit& unit = Stand(battle, {5, 3}, UnitType::Peasant);
        // The flag counts as 0 or 1, so either nobody joins him or eleven do, which makes twelve
        // to share the force.
        for (int i = 0; i < 11 * isCrowd; ++i)
            Stand(battle, {5, 3}, UnitType::Peasant);
        battle.Wait(0.1f);
        const float from = unit.Position().Y;
        battle.Wait(1.5f);
        ways[isCrowd] = from - unit.Position().Y;
    }
    EXPECT_LT(ways[1], ways[0] * 0.7f);
}

TEST(Trap_Push, HoldsNobodyInTheAirWhenASqueezeIsCutShort)
{
    BattleFixture battle(Narrow);
    Trap& trap = battle.Build(TrapType::Push, {5, 2});
    Trap& other = battle.Build(TrapType::Push, {5, 0}, Facing::Up);
    // Both fists, facing each other across one tile, are raised to tier 5 before they are linked;
    // together they squeeze whoever is between.
    trap.SetTier(5);
    other.SetTier(5);
    trap.Link(other);
    Unit& unit = Stand(battle, {5, 1});
    // Steps finely so as to stop while he is still held; the stun then comes in the middle of the
    // squeeze. Without the check below, a squeeze that never began would pass.
    for (float time = 0; time < 4 && unit.State() != Unit::UnitState::Impaled; time += 0.02f)
        battle.Wait(0.02f);
    ASSERT_EQ(unit.State(), Unit::UnitState::Impaled);
    trap.Stun(1);
    battle.Wait(0.5f);
    EXPECT_NE(unit.State(), Unit::UnitState::Impaled);
}

// A wall trap beside water is worth its price only if those who pass drown.
TEST(Trap_Push, ThrowsAPatrolIntoThePit)
{
    BattleFixture battle({"1111111111", "A000000009", "1222222221", "1111111111"});
    battle.Build(TrapType::Push, {5, 3});
    std::vector<Ref<Unit>> patrol;
    for (UnitType type : {UnitType::Peasant, UnitType::Warrior, UnitType::Knight})
        patrol.push_back(&Stand(battle, {5, 2}, type));
    battle.Wait(4);
    // Someone who has drowned may be gone already, so an empty reference counts as dead.
    for (const Ref<Unit>& unit : patrol)
        EXPECT_TRUE(!unit || unit->IsDead());
}

// Visitors weigh more with every stage, so a master's fist has to grow as fast.
TEST(Trap_Push, ThrowsKnightsOfALateStageOntoSpikes)
{
    constexpr float LateWeight = 5; // times as much as on the first stage
    // The knight is made five times as heavy in both rounds: at mastery 1 he has to survive, at 15
    // the push has to carry him onto the spikes.
    for (int mastery : {1, 15})
    {
        UserProfile::MakeEmpty(-1);
        UserProfile::UpgradeProfile()->SetUpgradeLevel(TrapType::Push, mastery);
        BattleFixture battle({"1111111111", "A000000009", "1SSSSSSSS1", "1111111111"});
        battle.Build(TrapType::Push, {5, 3});
        const Ref<Unit> knight = &Stand(battle, {5, 2}, UnitType::Knight);
        // Made heavier before any time passes, so the first push meets the full weight.
        knight->IncreaseWeight(LateWeight);
        battle.Wait(1);
        EXPECT_EQ(!knight || knight->IsDead(), mastery > 1) << mastery;
    }
    UserProfile::MakeEmpty(-1);
}
