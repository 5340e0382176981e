// Traits and charms that show only where something special happens around the trap.
#include "TraitTable.h"
#include "TrapScene.h"

#include "battle/control/GameManager.h"
#include "data/Creatures.h"

TEST(Trap_Bolt, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Bolt,
               .Rows = {"1111111", "A000009", "1000001", "1000001", "1111111"},
               .At = {3, 4},
               .Duration = 20,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // The test of the second stands inside the loop, so three peasants in the
                       // trap's column come at seconds 0, 4, 8, 12 and 16: fifteen in all.
                       for (int row : {3, 2, 1})
                           if (second % 4 == 0)
                               Stand(battle, {3, row}, UnitType::Peasant, 900);
                   }}
        .Try();
}

TEST(Trap_Grind, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Grind,
               .Duration = 40,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       const Cell cell = trap.ParentTile().GetCell();
                       // Knights with 700 health come at seconds 0, 16 and 32, between the weak
                       // peasants who come six a second.
                       if (second % 16 == 0)
                           Stand(battle, cell, UnitType::Knight, 700);
                       for (int i = 0; i < 6; ++i)
                           Stand(battle, cell, UnitType::Peasant, 4);
                       Stand(battle, {cell.Column + 1, 1}, UnitType::Peasant);
                   }}
        .Try();
}

TEST(Trap_Spring, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Spring,
               .Rows = {"1111111111111111", "A000000000000009", "1111111111111111"},
               .At = {3, 1},
               .Looks = Facing::Right,
               .Duration = 60,
               .Play =
                   [](BattleFixture& battle, Trap& trap, int second) {
                       // The neighbours are built at second 0 alone, since Play comes back to the
                       // same cells once a second.
                       if (second == 0)
                       {
                           battle.Build(TrapType::Dart, {3, 2});
                           battle.Build(TrapType::Harvester, {4, 1});
                       }
                       // No damage, but a kill: the trap's count of kills grows by one a second
                       // even if it kills nobody itself.
                       trap.NoteHit(0, true, AttackType::Physical); // somebody fell into a pit
                       for (int i = 0; i < 3 && second % 12 == 0; ++i)
                           Stand(battle, {3, 1}, UnitType::Knight);
                   }}
        .Try();
}

TEST(Trap_Tar, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Tar,
               .Duration = 25,
               .Play =
                   [](BattleFixture& battle, Trap&, int) {
                       Unit& unit = battle.Spawn(UnitType::Knight, {5, 1});
                       // The poison comes from the scene and not from the trap, so the fights
                       // without a trait have it as well.
                       unit.AddBuff({.Type = BuffType::Poison, .Duration = 5}, {});
                       battle.Spawn(UnitType::Peasant, {5, 1});
                   }}
        .Try();
}

TEST(Trap_Spin, HasNoIdleTraits)
{
    TraitTable{.Type = TrapType::Spin,
               .Duration = 40,
               .Play =
                   [](BattleFixture& battle, Trap&, int second) {
                       // Twelve seconds of each twenty are crowded and eight are quiet, so 24 of
                       // the 40 bring four peasants to the trap and four deaths nearby.
                       for (int i = 0; i < 4 && second % 20 < 12; ++i)
                       {
                           battle.Spawn(UnitType::Peasant, {5, 1});
                           battle.Spawn(UnitType::Peasant, {2, 1}).Dead(UnitDeathReason::Damage);
                       }
                   }}
        .Try();
}

TEST(Trap_Harvester, HasNoIdleTraits)
{
    // Lives outside the lambda and so outlasts a fight: the next one begins with the seven refs of
    // the last second before. The null check passes over those whose unit has gone.
    std::vector<Ref<Unit>> doomed;
    TraitTable{.Type = TrapType::Harvester,
               .Duration = 30,
               .Play =
                   [&doomed](BattleFixture& battle, Trap&, int second) {
                       int deaths = 0;
                       // The exchange empties the list before anybody dies, so the new victims
                       // below do not mix with the old. They live for one second in the trap's
                       // reach before their turn comes. Of seven still there, the first falls and
                       // six die by damage.
                       for (const Ref<Unit>& unit : std::exchange(doomed, {}))
                           if (unit)
                               unit->Dead(++deaths == 1 ? UnitDeathReason::Fall
                                                        : UnitDeathReason::Damage);
                       for (int i = 0; i < 7; ++i)
                           doomed.emplace_back(&Stand(battle, {5, 1}, UnitType::Peasant));
                       // Nobody holds this one back: it carries its mark away.
                       battle.Spawn(UnitType::Peasant, {6, 1});
                       if (second % 10 == 5)
                           Traps::OnWaveStarted(second);
                       if (second > 0)
                           return;
                       Unit& friendly = battle.Spawn(UnitType::Skeleton, {4, 1});
                       friendly.IncreaseMaxHP(100);
                       // Half of the health is missing, so that healing has room to show in the
                       // sum of friends.
                       friendly.SetHP(friendly.MaxHP() / 2);
                   }}
        .Try();
}
