/*
 * Plays the second stage to its end by the rules alone, with no screens and no input. The rules
 * are built in a bare World, one trap is swapped for a barricade, and then frames of 0.1 run while
 * traps are bought in a fixed order of wishes. The push traps come first, and the rest waits for
 * them.
 */
#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/waves/SpawnManager.h"
#include "battle/grid/Field.h"
#include "battle/level/LevelSource.h"
#include "battle/traps/Traps.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/scene/World.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "scenes/battle/BattleScene.h"

#include <gtest/gtest.h>

// What a stage hands out must do to win it.
TEST(RuinedPassages, IsWonByPushingIntoTheWater)
{
    UserProfile::MakeEmpty(-1);
    UserProfile& player = *UserProfile::Instance();
    player.Reset();
    player.Game.SetStageClearInfo(std::string(GameConstants::Stage_L1), {.Gem = 2, .EXP = 3000});
    const StageData& stage = *DataManager::GetStageData(GameConstants::Stage_L2);
    UserProfile::SelectedStageData = stage;

    World world;
    BattleScene::BuildRules(world.Battle().AddChild("Field"), LevelSource::LevelOf(stage), stage,
                            1);
    world.Frame(0.1);
    Field& field = *Field::Instance();
    GameManager& battle = *GameManager::Instance();
    // Gives false for a tile that is taken or a trap that WhyNotBuild objects to, so the same wish
    // can be repeated in each round until it comes true.
    const auto build = [&](Cell cell, TrapType type, Facing facing) {
        Tile& tile = *field.GetTile(cell);
        return !tile.InstalledTrap() && battle.WhyNotBuild(type) == GameManager::WhyNot::Nothing &&
               battle.InstallTrap(tile, type, facing);
    };
    // The stage must begin with a trap on this tile, for the cast is dereferenced unchecked.
    Traps::Remove(*dynamic_cast<Trap*>(field.GetTile(Cell{8, 8})->InstalledTrap()));
    world.Frame(0.1);
    ASSERT_TRUE(build({8, 8}, TrapType::Barricade, Facing::Down)); // so that all take the long way

    // Beside the water; then along the last passage, for those who fly over it.
    const Cell pushes[] = {{17, 10}, {17, 9}, {17, 11}, {17, 8}};
    battle.StartBattle();
    // At most 10000 frames of 0.1, or 1000 seconds; the shopping is done in every tenth, once a
    // second.
    for (int frame = 0; !battle.IsOver() && frame < 10000; ++frame)
    {
        world.Frame(0.1);
        if (frame % 10 != 0)
            continue;
        bool hasBuilt = false;
        for (const Cell cell : pushes)
            hasBuilt |= build(cell, TrapType::Push, Facing::Left);
        // Nothing else may take the gold before the push trap at {17, 8} stands.
        if (!field.GetTile(pushes[3])->InstalledTrap())
            continue;
        hasBuilt |= build({17, 12}, TrapType::Dart, Facing::Left) || // nothing drowns a balloon
                    build({2, 6}, TrapType::Dart, Facing::Right) ||
                    build({2, 7}, TrapType::Dart, Facing::Right);
        // One spike at most in a round, at rows 11 to 8, and none if something was built before
        // it.
        for (int row = 11; row > 7 && !hasBuilt; --row) // under those who wait to be pushed
            hasBuilt = build({16, row}, TrapType::Spike, Facing::Down);
        for (int column = 12; column > 4 && !hasBuilt; --column)
            hasBuilt = build({column, 5}, TrapType::Dart, Facing::Up) ||
                       build({column, 8}, TrapType::Dart, Facing::Down);
    }
    EXPECT_EQ(battle.State(), BattleState::Won)
        << "wave " << SpawnManager::Instance()->CurrentWave() + 1 << ", gold "
        << battle.WholeGold();
    UserProfile::InitForTitle();
}
