/*
 * Lays the player's one-use traps and checks what each kind does to units, traps and the tile it
 * lay on. Most cases go through Kit, which puts one kind into slot 0 and starts the battle; they
 * use it at a cell, let time pass and look at the outcome. Where several are needed,
 * Traps::InstallConsumable lays them without the slot and its single ready use. Player level lives
 * in the shared profile and has to be set before the Kit is made and reset afterwards, while
 * relics count for as long as their RelicKit is in scope.
 */
#include "TrapScene.h"

#include "battle/grid/Obstacle.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
using enum ConsumableTrapType;

const std::vector<std::string> TrappedGround = {"111111111111", "A00000000009", "100000000001",
                                                "100000000001", "111111111111"};

// Bears much, and has no shield.
Unit& Victim(BattleFixture& battle, Cell cell) { return Stand(battle, cell, UnitType::Peasant); }

// A battle that has begun, with a consumable at hand.
struct Kit
{
    explicit Kit(ConsumableTrapType type, std::vector<std::string> rows = TrappedGround)
        : Battle(std::move(rows)), Manager(Battle.Rule())
    {
        // The slot is filled before the battle starts, so that the kind is at hand from its first
        // moment.
        Manager.SetConsumableSkill(0, type);
        Manager.StartBattle();
    }
    // Gives back whether the use was accepted. A refusal leaves the slot's one use in place, which
    // the Repair and Boost cases rely on when they try wrong cells first.
    bool UseAt(Cell cell) { return Manager.UseConsumable(0, Battle.At(cell)); }

    // Must stay above Manager: members are built in the order of declaration, and Manager is bound
    // to what Battle.Rule() returns.
    BattleFixture Battle;
    GameManager& Manager;
};
} // namespace

TEST(Consumables, LieUntilSomebodyComesAndAreGoneAfterOneUse)
{
    Kit kit(Snare);
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(2);
    EXPECT_TRUE(kit.Battle.At({5, 2}).InstalledConsumableTrap());
    EXPECT_FALSE(kit.UseAt({6, 2})) << "its slot has only one use ready";
    // Put two cells away and before the victim, so that the same snare had the chance to take
    // either.
    Unit& far = Victim(kit.Battle, {7, 2});
    Unit& near = Victim(kit.Battle, {5, 2});
    kit.Battle.Wait(2);
    EXPECT_LT(near.HP(), near.MaxHP());
    EXPECT_EQ(far.HP(), far.MaxHP());
    EXPECT_FALSE(kit.Battle.At({5, 2}).InstalledConsumableTrap());
}

TEST(Consumable_Bomb, ThrowsAndHurtsAllAroundButThePlayersOwn)
{
    Kit kit(Bomb);
    // The cast to a reference throws if Build made anything else, so the barricade below is never
    // a null one.
    Trap_Barricade& barricade =
        dynamic_cast<Trap_Barricade&>(kit.Battle.Build(TrapType::Barricade, {6, 3}));
    std::vector<Ref<Unit>> crowd;
    for (Cell cell : {Cell{5, 2}, {5, 2}, {4, 2}, {5, 3}})
        crowd.emplace_back(&Victim(kit.Battle, cell));
    // Taken before the bomb is laid. This is the unit at column 4, one cell left of the bomb, so
    // being thrown away from it must lower its X.
    const Vec2 before = crowd[2]->Position();
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(0.8f);
    for (const Ref<Unit>& unit : crowd)
        EXPECT_LT(unit->HP(), unit->MaxHP());
    EXPECT_LT(crowd[2]->Position().X, before.X - 0.1f) << "away from it";
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
}

TEST(Consumable_Fear, LetsEverybodyNearRunAway)
{
    Kit kit(Fear);
    Unit& near = kit.Battle.Spawn(UnitType::Warrior, {5, 2});
    Unit& far = kit.Battle.Spawn(UnitType::Warrior, {1, 2});
    ASSERT_TRUE(kit.UseAt({6, 2}));
    // Two looks frame the length of the fear: it holds after one second and is over after four.
    // The far one, five cells off, must not catch it at all.
    kit.Battle.Wait(1);
    EXPECT_TRUE(near.IsFear());
    EXPECT_FALSE(far.IsFear());
    kit.Battle.Wait(3);
    EXPECT_FALSE(near.IsFear());
}

TEST(Consumable_Frost, HoldsWhoeverIsNear)
{
    Kit kit(Frost);
    Unit& unit = kit.Battle.Spawn(UnitType::Warrior, {5, 2});
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(1);
    EXPECT_TRUE(unit.IsStun());
    EXPECT_TRUE(unit.HasBuff(BuffType::Ice));
}

TEST(Consumable_Midas, MakesOneWorthMore)
{
    Kit kit(Midas);
    Unit& golden = Victim(kit.Battle, {5, 2});
    Unit& plain = Victim(kit.Battle, {1, 2});
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(1);
    EXPECT_TRUE(golden.IsStun());
    // Counts just what one death brings, by reading the purse before and shortly after it. Both
    // measurements are independent of each other, so it doesn't matter which argument of the
    // comparison below is worked out first.
    const auto earnedBy = [&](Unit& unit) {
        const float before = kit.Manager.Gold();
        unit.Dead(UnitDeathReason::Damage);
        kit.Battle.Wait(0.1f);
        return kit.Manager.Gold() - before;
    };
    EXPECT_GE(earnedBy(golden), earnedBy(plain) + 50);
}

TEST(Consumable_Curse, MakesBlowsWorse)
{
    Kit kit(Curse);
    Unit& cursed = Victim(kit.Battle, {5, 2});
    Unit& plain = Victim(kit.Battle, {1, 2});
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(1.5f);
    for (Unit* unit : {&cursed, &plain})
        unit->Damage({.Damage = 100, .Type = AttackType::Magic});
    // Both take the same blow of 100, so whatever weakens it for both cancels out in the ratio:
    // 150 against 100 gives 1.5. Harm done by the curse itself would show here too.
    EXPECT_NEAR((cursed.MaxHP() - cursed.HP()) / (plain.MaxHP() - plain.HP()), 1.5f, 0.01f);
}

TEST(Consumable_Recall, SendsOneBackToTheEntrance)
{
    Kit kit(Recall);
    Unit& first = kit.Battle.Spawn(UnitType::Peasant, {6, 2});
    Unit& second = kit.Battle.Spawn(UnitType::Peasant, {6, 2});
    ASSERT_TRUE(kit.UseAt({6, 2}));
    kit.Battle.Wait(0.6f);
    // Only the X is used, so any row of column 0 would do.
    const float entrance = kit.Battle.At({0, 3}).Position().X;
    // The two comparisons must differ, so exactly one has been sent back. Which of the two it is
    // stays open, as they stood in the same cell.
    EXPECT_NE(first.Position().X < entrance + 1, second.Position().X < entrance + 1);
}

// One that has lost its entrance is left alone.
TEST(Consumable_Recall, LeavesWhoHasNoWayWhereHeIs)
{
    Kit kit(Recall);
    Unit& unit = Victim(kit.Battle, {6, 2});
    unit.SetRoute(99);
    const Vec2 place = unit.Position();
    // The use is accepted even though there is nowhere to send him; only its effect stays out.
    ASSERT_TRUE(kit.UseAt({6, 2}));
    kit.Battle.Wait(1);
    EXPECT_LT(Distance(unit.Position(), place), 0.1f);
}

TEST(Consumable_Firebat, FightsForThePlayer)
{
    Kit kit(Firebat);
    Victim(kit.Battle, {6, 2});
    ASSERT_TRUE(kit.UseAt({5, 2}));
    kit.Battle.Wait(1);
    // Stops here if there is no unit, since front() of an empty list is undefined.
    ASSERT_EQ(Units::All(SideType::Player).size(), 1);
    EXPECT_EQ(Units::All(SideType::Player).front()->GetType(), UnitType::Firebat);
}

// It leaps from one to the next, as far as they stand near enough, and leaves its tile free.
TEST(Consumable_Arc, LeapsOnAndIsGone)
{
    // The gaps decide: two cells from the first to the second are near enough, four more to the
    // last are not.
    Kit kit(Arc);
    Unit& first = Victim(kit.Battle, {4, 2});
    Unit& second = Victim(kit.Battle, {6, 2});
    Unit& far = Victim(kit.Battle, {10, 2});
    ASSERT_TRUE(kit.UseAt({4, 2}));
    kit.Battle.Wait(2);
    EXPECT_LT(first.HP(), first.MaxHP());
    EXPECT_LT(second.HP(), second.MaxHP());
    EXPECT_EQ(far.HP(), far.MaxHP());
    EXPECT_FALSE(kit.Battle.At({4, 2}).InstalledConsumableTrap());
}

// Whoever set it off may have died meanwhile.
TEST(Consumable_Arc, IsGoneAlsoWhenNobodyIsLeft)
{
    Kit kit(Arc);
    Unit& unit = Victim(kit.Battle, {4, 2});
    ASSERT_TRUE(kit.UseAt({4, 2}));
    // Just long enough for the trap to be set off, so that the victim dies while it is still at
    // work.
    kit.Battle.Wait(0.04f);
    unit.Dead(UnitDeathReason::Skill);
    kit.Battle.Wait(2);
    EXPECT_FALSE(kit.Battle.At({4, 2}).InstalledConsumableTrap());
}

TEST(Consumable_Repair, MendsOnlyWhatHasSuffered)
{
    Kit kit(Repair);
    auto& barricade = dynamic_cast<Trap_Barricade&>(kit.Battle.Build(TrapType::Barricade, {5, 2}));
    kit.Battle.Wait(0.1f);
    EXPECT_FALSE(kit.UseAt({5, 2}));
    EXPECT_FALSE(kit.UseAt({7, 2}));
    // The harm is dealt through the colliders at the barricade's place, as an enemy would find it.
    // Contacts whose owner is no HittableObject are skipped.
    for (const Contact& found :
         Physics::InCircle(barricade.Position(), 0.1f, MaskOf(Layer::Object)))
        if (auto* stand = found.Owner<HittableObject>())
            stand->Damage({.Damage = 5});
    // Without real harm the next use would only repeat the refusal above.
    ASSERT_LT(barricade.HP(), barricade.GetMaxHP());
    EXPECT_TRUE(kit.UseAt({5, 2}));
    EXPECT_EQ(barricade.HP(), barricade.GetMaxHP());
}

TEST(Consumable_Boost, LetsATrapLoadTwiceAsFast)
{
    Kit kit(Boost);
    Trap& trap = kit.Battle.Build(TrapType::Spike, {5, 2});
    kit.Battle.Build(TrapType::Tar, {7, 2});
    kit.Battle.Wait(0.1f);
    const float speed = trap.ReloadSpeed();
    EXPECT_FALSE(kit.UseAt({7, 2})) << "tar has nothing to load";
    EXPECT_FALSE(kit.UseAt({8, 2}));
    ASSERT_TRUE(kit.UseAt({5, 2}));
    // One is added, not multiplied: from 1 to 2 is twice as fast, while 1.2 would become 2.2.
    EXPECT_FLOAT_EQ(trap.ReloadSpeed(), speed + 1);
    kit.Battle.Wait(10);
    EXPECT_FLOAT_EQ(trap.ReloadSpeed(), speed);
}

TEST(Consumable_SummonSkeleton, StandsUpMoreOfThemWithMastery)
{
    // Pairs of player level and expected skeletons. The last two agree, so the number no longer
    // grows between levels 20 and 50.
    for (const auto& [level, count] : {std::pair{1, 2}, {5, 3}, {10, 4}, {20, 6}, {50, 6}})
    {
        UserProfile::InitForTitle();
        UserGameProfile& player = *UserProfile::GameProfile();
        player.SetEXP(DataManager::CalcLevelRequiredEXP(level, 0));
        // Makes sure that the experience just given really amounts to this level, or the count
        // below would be held against the wrong one.
        ASSERT_EQ(player.Level(), level);
        Kit kit(SummonSkeleton);
        EXPECT_FALSE(kit.UseAt({5, 4})) << "not in a wall";
        ASSERT_TRUE(kit.UseAt({5, 2}));
        kit.Battle.Wait(1);
        EXPECT_EQ(std::ssize(Units::All(SideType::Player)), count) << "at level " << level;
        EXPECT_FALSE(kit.Battle.At({5, 2}).InstalledConsumableTrap());
    }
    UserProfile::InitForTitle();
}

TEST(Uncommon_HoardersHandbook, MakesWhatKillsStronger)
{
    const RelicKit relics("Uncommon_HoardersHandbook", 2);
    Kit kit(Snare);
    const auto lay = [&](Cell cell) -> Trap& {
        return *Traps::InstallConsumable(kit.Battle.At(cell), Snare);
    };
    // Measured before anything has been killed, and laid far from the three columns where the
    // victims will stand.
    const float plain = lay({9, 1}).ModifiedDamage();
    for (int column : {4, 5, 6})
    {
        Stand(kit.Battle, {column, 3}, UnitType::Peasant, 1);
        lay({column, 3});
        kit.Battle.Wait(1);
    }
    // Two handbooks give a tenth each for a kill, and three snares have killed: 1 + 2 * 0.1 * 3 =
    // 1.6.
    EXPECT_FLOAT_EQ(lay({8, 1}).ModifiedDamage(), plain * 1.6f);
}

TEST(Uncommon_HoardersHandbook, CountsABombOnceHoweverManyItKills)
{
    const RelicKit relics("Uncommon_HoardersHandbook", 1);
    Kit kit(Bomb);
    const auto lay = [&](Cell cell) -> Trap& {
        return *Traps::InstallConsumable(kit.Battle.At(cell), Bomb);
    };
    const float plain = lay({9, 1}).ModifiedDamage();
    for (int i = 0; i < 4; ++i)
        Stand(kit.Battle, {5, 3}, UnitType::Peasant, 1);
    lay({5, 3});
    kit.Battle.Wait(2);
    ASSERT_EQ(Units::EnemyCount(), 0);
    // Four died, but from one bomb, so it is 1.1 and not 1.4.
    EXPECT_FLOAT_EQ(lay({8, 1}).ModifiedDamage(), plain * 1.1f);
}

// With four of them it happens every time, but what they leave behind leaves nothing.
TEST(Uncommon_Replicator, LeavesAnotherOneBehind)
{
    const RelicKit relics("Uncommon_Replicator", 4);
    Kit kit(Repair);
    Victim(kit.Battle, {5, 2});
    // Recall is laid directly; the Repair in the slot is not used here.
    Trap* first = Traps::InstallConsumable(kit.Battle.At({5, 2}), Recall);
    const Ref<Trap> gone = first;
    // Steps finely and stops as soon as the first one is gone, so that its successor is looked at
    // before it has had much time to go off itself.
    for (float time = 0; time < 3 && gone; time += 0.02f)
        kit.Battle.Wait(0.02f);
    ASSERT_FALSE(gone);
    const Object* left = kit.Battle.At({5, 2}).InstalledConsumableTrap();
    // The successor may be of a kind that has already turned into a unit of the player, so either
    // sign will do.
    EXPECT_TRUE(left || !Units::All(SideType::Player).empty());
    if (left)
    {
        // A copy is marked as not laid by the player, which keeps one from leaving another without
        // end.
        EXPECT_FALSE(left->GetComponent<ConsumableTrap>()->IsPlayers);
    }
}

TEST(Consumables, AreAllKnownToBattlesAndTellTheirNumbersBeforehand)
{
    BattleFixture battle(TrappedGround);
    // Walks the values from 0 up to Count, so a kind added before Count is checked without a
    // change here.
    for (int i = 0; i < static_cast<int>(ConsumableTrapType::Count); ++i)
    {
        const auto type = static_cast<ConsumableTrapType>(i);
        ASSERT_TRUE(DataManager::IsBuildable(type)) << NameOf(type);
        ASSERT_TRUE(ConsumableTrap::Of(type)) << NameOf(type);
        EXPECT_GE(ConsumableTrap::Of(type)->ModifiedDamage(), 0);
    }
    EXPECT_GT(ConsumableTrap::Of(Bomb)->ModifiedDamage(), 0);
}
