/*
 * Plays short battles with machines that call creatures or send out lures, and checks who comes,
 * how strong they are and who is left when the machine has gone. Most spawner tests click a tile
 * beside the machine first, since without a rally point it calls nobody; then time passes and the
 * player's units are counted by type. The lure tests follow a guest instead, from the wisp or
 * ghost that meets him to the buff he carries. For the trait tests, a table gets a field, a
 * duration and a function that fills the field second by second.
 */
#include "TraitTable.h"
#include "TrapScene.h"

#include "battle/traps/Projectile.h"
#include "battle/traps/summoners/Projectile_Lure.h"
#include "battle/traps/summoners/Trap_Lure.h"
#include "battle/units/kinds/called/Unit_ArsenalSword.h"
#include "battle/units/kinds/called/Unit_LureGhost.h"
#include "data/Creatures.h"

namespace
{
// Demons wait below their gate for whoever comes by.
const std::vector<std::string> UnderTheGate = {"1111111", "A000009", "1000001", "1111111"};

// Entries may be empty, so each is tested before its type is read. The whole condition is a bool
// and adds 0 or 1.
int CountCalled(UnitType type)
{
    int count = 0;
    for (const Ref<Unit>& unit : Units::All(SideType::Player))
        count += unit && unit->GetType() == type;
    return count;
}
} // namespace

TEST(Trap_Spawner, CallsNewOnesForThoseWhoFallAndTakesThemAlong)
{
    BattleFixture battle(UnderTheGate);
    Trap& gate = battle.Build(TrapType::Spawner_Demon, {3, 3});
    battle.Wait(5);
    EXPECT_EQ(0, CountCalled(UnitType::Demon)) << "nobody knows where to go";

    // The gate is at {3, 3}: this tile is two below it and is refused, while {3, 2} touches it and
    // is taken.
    gate.OnClickAction(battle.At({3, 1}).Position()); // not beside it
    EXPECT_FALSE(gate.RallyPoint());
    gate.OnClickAction(battle.At({3, 2}).Position());
    battle.Wait(30);
    EXPECT_EQ(2, CountCalled(UnitType::Demon));
    EXPECT_TRUE(battle.At({3, 2}).IsOccupiedBySpawner());
    const Unit& first = *Units::All(SideType::Player).front();
    const float health = first.MaxHP();
    // Trait 1 of tier 1 gives 30% more health. The reference to the first demon must stay good
    // until here, as it shows that he gains without being called anew, and that his current health
    // rises along with the maximum.
    gate.AddTrait(1, 1, 0); // healthier, also those who are here
    EXPECT_NEAR(health * 1.3f, first.MaxHP(), 0.1f);
    EXPECT_EQ(first.HP(), first.MaxHP());

    battle.Wait(15);
    EXPECT_EQ(3, CountCalled(UnitType::Demon));
    // A death frees a place at once, without any wait, and 15 s are enough for the gate to fill it
    // again.
    Units::All(SideType::Player).front()->Dead(UnitDeathReason::Damage);
    EXPECT_EQ(2, CountCalled(UnitType::Demon));
    battle.Wait(15);
    EXPECT_EQ(3, CountCalled(UnitType::Demon));

    // Taking the demons away and freeing their tile is done within this call: no time passes
    // before the two checks.
    Traps::Remove(gate);
    EXPECT_EQ(0, CountCalled(UnitType::Demon));
    EXPECT_FALSE(battle.At({3, 2}).IsOccupiedBySpawner());
}

// A point of damage is one for each blow of theirs, as it is for machines that strike themselves.
TEST(Trap_Spawner, GivesItsCreaturesAPointForEachKillOfACollector)
{
    const RelicKit relics("Rare_SolitarySeal", 1);
    BattleFixture battle(UnderTheGate);
    battle.Rule().StartBattle();
    Trap& gate = battle.Build(TrapType::Spawner_Demon, {3, 3});
    gate.OnClickAction(battle.At({3, 2}).Position());
    battle.Wait(10);
    ASSERT_GT(CountCalled(UnitType::Demon), 0);
    const Unit& demon = *Units::All(SideType::Player).front();
    const float before = demon.GetDamage(AttackType::Physical);
    // The kills are reported to the gate directly, without a fight, so the gain can be foretold:
    // 50 kills are 50 points on top of the demon's damage before.
    for (int kill = 0; kill < 50; ++kill)
        gate.NoteHit(1, true, AttackType::Physical);
    battle.Wait(0.1f);
    EXPECT_NEAR(demon.GetDamage(AttackType::Physical), before + 50, 0.1f);
}

// They come back where there is room, and those who are there stay alive.
TEST(Trap_Spawner, GathersElsewhereWhereABarricadeComesUp)
{
    BattleFixture battle(UnderTheGate);
    Trap& gate = battle.Build(TrapType::Spawner_Demon, {3, 3});
    gate.OnClickAction(battle.At({3, 2}).Position());
    // The rally tile is closed first, then its neighbours on either side. Each pass counts the two
    // before it builds, so the second and third passes show what the barricade before them has
    // done; the last one is judged after the loop.
    for (int column : {3, 2, 4})
    {
        battle.Wait(15);
        EXPECT_EQ(2, CountCalled(UnitType::Demon)) << column;
        battle.Build(TrapType::Barricade, {column, 2});
    }
    battle.Wait(15);
    // Read after a wait, so that what was still under way when the last tile closed doesn't count.
    // From then on the number must stand still for 15 s.
    const auto summoned = gate.GetStat(TrapCommonStatKey::Summon);
    battle.Wait(15);
    EXPECT_EQ(summoned, gate.GetStat(TrapCommonStatKey::Summon)) << "there is no room left";
}

TEST(Unit_ArsenalSword, FightsAsItsMachineTellsIt)
{
    BattleFixture battle(UnderTheGate);
    auto& demon = dynamic_cast<Unit_ArsenalSword&>(battle.Spawn(UnitType::Demon, {3, 1}));
    Unit& victim = Stand(battle, {3, 1}, UnitType::Warrior);

    demon.SetCraft({.Poisons = true});
    demon.Strike(victim, 1, AttackType::Physical);
    EXPECT_TRUE(victim.HasBuff(BuffType::Poison));

    // Who survives keeps his gold, and any blow breaks glass.
    demon.SetCraft({.Pillages = true, .IsFragile = true});
    demon.Strike(victim, 1, AttackType::Physical);
    EXPECT_EQ(0, victim.KillBonusGold);
    const int enemy = victim.DamageSourceIndex();
    // Being fragile needs a real blow: 0 leaves him standing, 0.1 ends him, though that is far
    // less than his health.
    EXPECT_FALSE(demon.Damage({.Damage = 0, .DamageSourceIndex = enemy}));
    EXPECT_TRUE(demon.Damage({.Damage = 0.1f, .DamageSourceIndex = enemy}));
}

// Sets the rally point in second 0, as nobody is called without one. In seconds 15, 35, 55 and so
// on a demon falls, which gives traits about replacing them something to do, and every five
// seconds two warriors of unlike health arrive.
static void SendVisitors(BattleFixture& battle, Trap& trap, int second)
{
    if (second == 0)
        trap.OnClickAction(battle.At({3, 2}).Position());
    if (const auto demons = Units::All(SideType::Player); second % 20 == 15 && !demons.empty())
        demons.front()->Dead(UnitDeathReason::Damage);
    if (second % 5 == 0)
        for (int i = 0; i < 2; ++i)
            battle.Spawn(UnitType::Warrior, {2, 1}).IncreaseMaxHP(0.5f + static_cast<float>(i));
}

TEST(Trap_Spawner_Demon, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Spawner_Demon,
               .Rows = UnderTheGate,
               .At = {3, 3},
               .Duration = 90,
               .Play = SendVisitors,
               .Below = {0, 2}}
        .Try();
}

TEST(Trap_Spawner_Necromancer, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Spawner_Necromancer,
               .Rows = UnderTheGate,
               .At = {3, 3},
               .Duration = 60,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       if (second == 0)
                           trap.OnClickAction(battle.At({3, 2}).Position());
                       // Nothing more until the next tenth second. Then there is one living
                       // peasant to fight and six dead ones to wake.
                       if (second % 10 != 0)
                           return;
                       Stand(battle, {2, 1}, UnitType::Peasant, 30);
                       for (int i = 0; i < 6; ++i) // for him to work with
                           battle.Spawn(UnitType::Peasant, {3, 1}).Dead(UnitDeathReason::Damage);
                   }}
        .Try();
}

// ------------------------------------------------------------------------------------------- lures

TEST(Trap_Lure, DrawsEverybodyOnceAndAroundWalls)
{
    // The trap lies in a bay: the straight way to it is closed.
    BattleFixture battle({"111111111", //
                          "A00000009", //
                          "111111101", //
                          "100000001", //
                          "111111111"});
    GameManager& manager = battle.Rule();
    manager.StartBattle();
    // The last string is row 0, so the trap is in the bay at row 1 and the guest in the corridor
    // at row 3. The one gap between them is at {7, 2}: he has to walk five tiles past the trap and
    // come back.
    Trap& trap = battle.Build(TrapType::Lure, {2, 1});
    Unit& guest = Stand(battle, {2, 3}, UnitType::Peasant, 100);
    guest.Resume();
    const auto source = EffectSourceContext::FromTrap(&trap);
    // The lure lasts 60 s, longer than the 40 s he is watched, so it can't run out on the way.
    const BuffProfile lure = {
        .Type = BuffType::Lure, .Duration = 60, .Effect = BuffEffectType::Lure, .Value = 1};
    guest.AddBuff(lure, source);
    const Ref<Unit> kept = &guest;
    float nearest = 100;
    for (int second = 0; second < 40 && kept; ++second)
    {
        battle.Wait(1);
        // He may have gone during the wait, so he is asked for again before his position is read.
        // The smallest distance is kept because he needn't stay near the trap.
        if (kept)
            nearest = std::min(nearest, Distance(kept->Position(), trap.Position()));
    }
    EXPECT_LT(nearest, TileSize);
}

TEST(Trap_Lure, SendsOneGhostThatBurstsAmongThem)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    battle.Rule().StartBattle();
    Trap& trap = battle.Build(TrapType::Lure, {6, 1});
    Unit& guest = Stand(battle, {3, 1});
    battle.Wait(1);
    EXPECT_EQ(1, CountCalled(UnitType::LureGhost));
    battle.Wait(3);
    EXPECT_TRUE(guest.IsLured());
    EXPECT_EQ(0, CountCalled(UnitType::LureGhost));
    EXPECT_TRUE(dynamic_cast<Trap_Lure&>(trap).IsGuest(guest));
}

TEST(Projectile_Lure, FollowsWhoeverItMeetsAndLuresHim)
{
    BattleFixture battle({"111111111", "A00000009", "111111111"});
    auto& trap = dynamic_cast<Trap_Lure&>(battle.Build(TrapType::Lure, {7, 1}));
    Unit& guest = Stand(battle, {3, 1});
    const Ref<Projectile_Lure> wisp = SpawnAt<Projectile_Lure>(
        "Projectile_Lure", trap.Position(), *battle.Place, trap,
        BuffProfile{
            .Type = BuffType::Lure, .Duration = 5, .Effect = BuffEffectType::Lure, .Value = 1});
    // Half a second is enough for the wisp to be on its way, and it must still exist for its state
    // to be read. Two seconds later it has spent itself on the guest.
    battle.Wait(0.5f);
    EXPECT_EQ(Projectile_Lure::State::Move, wisp->CurrentState());
    battle.Wait(2);
    EXPECT_FALSE(wisp);
    EXPECT_TRUE(guest.IsLured());
}

TEST(Trap_Lure, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Lure,
               .Rows = {"1111111111111", "A000000000009", "1111111111111"},
               .At = {10, 1},
               .Duration = 100,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       trap.Rearm(2);
                       // The old crowd is cleared before the new one is set down, so fourteen
                       // fresh peasants are there in second 15 as well.
                       for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                           if (second % 15 == 0) // there's no room for more
                               unit->Dead(UnitDeathReason::Skill);
                       for (int i = 0; i < 14 && second % 5 == 0; ++i)
                           Stand(battle, {3, 1}, UnitType::Peasant, 50);
                       // Tiny blows from two different sources, for traits that ask who struck.
                       // The first may end a unit, hence the test before the second.
                       for (int source : {0, 1})
                           for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
                               if (unit)
                                   unit->Damage({.Damage = 0.1f, .DamageSourceIndex = source});
                   }}
        .Try();
}

TEST(Projectile_NecroballFire, SetsOnFireWhomItHits)
{
    BattleFixture battle(UnderTheGate);
    Unit& victim = battle.Spawn(UnitType::Golem, {3, 1});
    ::SpawnAt<Projectile>("Projectile_NecroballFire", battle.At({2, 1}).Position(),
                          Battle::Instance()->ParentOfShots(),
                          Projectile::Flight{.Direction = {1, 0}, .Damage = 1});
    battle.Wait(0.5f);
    EXPECT_TRUE(victim.HasBuff(BuffType::Flame));
}

// Nobody stays whom nobody owns.
TEST(Summoners, TakeTheirOwnAlongWhenTheyAreSold)
{
    const std::pair<TrapType, TraitID> kinds[] = {{TrapType::Spawner_Demon, {3, 1}},
                                                  {TrapType::Spawner_Necromancer, {3, 0}},
                                                  {TrapType::Tar, {3, 0}},
                                                  {TrapType::Lure, {1, 0}},
                                                  {TrapType::Inferno, {3, 0}}};
    for (const auto& [type, trait] : kinds)
    {
        BattleFixture battle(UnderTheGate);
        const bool isOnWall = DataManager::GetTrapData(type)->InstallOnWall;
        const Cell cell = {3, isOnWall ? 3 : 2};
        Trap& trap = battle.Build(type, cell);
        // Lower tiers take trait 0, and the one under test comes last: {3, 1} means 0, 0 and then
        // 1.
        for (int tier = 1; tier <= trait.Tier; ++tier)
            trap.AddTrait(tier, tier == trait.Tier ? trait.Index : 0, 0);
        trap.OnClickAction(battle.At({3, isOnWall ? 2 : 1}).Position());
        battle.Wait(25);
        Traps::Sell(battle.At(cell));
        battle.Wait(10);
        EXPECT_TRUE(Units::All(SideType::Player).empty()) << NameOf(type);
    }
}

// Those whom his necromancers wake are as strong as his machine makes them.
TEST(Trap_Spawner, StrengthensTheWokenDeadAndKeepsItsPlaces)
{
    BattleFixture battle({"111111111", "A00000009", "100000001", "111111111"});
    Trap& pulpit = battle.Build(TrapType::Spawner_Necromancer, {3, 3});
    pulpit.OnClickAction(battle.At({3, 2}).Position());
    battle.Wait(30);
    const int called = CountCalled(UnitType::Necromancer);
    ASSERT_GT(called, 0);
    // Spawned by hand before the trait is added, this skeleton gives the health to compare with.
    // The check for a root trap below is there to leave such a one out.
    const float plain = battle.Spawn(UnitType::Skeleton, {7, 1}).MaxHP();
    pulpit.AddTrait(1, 1, 0); // healthier by 0.3
    for (int i = 0; i < 40 && CountCalled(UnitType::Skeleton) < 2; ++i)
    {
        Stand(battle, {4, 1}, UnitType::Peasant, 10).Dead(UnitDeathReason::Damage);
        battle.Wait(1);
    }
    ASSERT_GE(CountCalled(UnitType::Skeleton), 2);
    for (const Ref<Unit>& unit : Units::All(SideType::Player))
        if (unit->GetType() == UnitType::Skeleton && unit->EffectSource().RootTrap())
        {
            EXPECT_NEAR(unit->MaxHP(), plain * 1.3f, 0.1f);
        }
    // The woken dead take none of the places meant for necromancers, so their number is what it
    // was.
    EXPECT_EQ(CountCalled(UnitType::Necromancer), called);
}

TEST(Trap_Spawner, FindsAFreeTileBesideABarricade)
{
    BattleFixture battle(UnderTheGate);
    battle.Build(TrapType::Barricade, {3, 2});
    // The barricade fills the tile right below the gate's place, so the search has to come up with
    // another one, and a click there must be accepted.
    const Tile* tile = Field::Instance()->FindNearestSuitableUnitSummonTile({3, 3});
    ASSERT_TRUE(tile);
    Trap& gate = battle.Build(TrapType::Spawner_Demon, {3, 3});
    gate.OnClickAction(tile->Position());
    EXPECT_TRUE(gate.RallyPoint());
}
