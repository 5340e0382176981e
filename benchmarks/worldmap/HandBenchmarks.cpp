/*
 * Times frames of the world map with a hand of cards, without showing it. The profile gets its
 * land and cards first, then the board is built, and the hand is built last because it is given
 * that board.
 */
#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/storage/Resources.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/cards/WorldMapTileHand.h"

#include <benchmark/benchmark.h>

// A frame of the map with so many different cards in the hand, not drawn.
static void FrameOfHand(benchmark::State& state)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    Template::SetFolders({Resources::Root() / "templates"});
    // Replaces the whole land with a single tile, so the board adds little to the time of the
    // hand.
    UserProfile::Instance()->Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0}};
    // IntValue is what tells the cards apart: 11 of them carry 0 to 10.
    for (int i = 0; i < state.range(0); ++i)
        UserProfile::Instance()->Belongings().TileInventory.push_back(
            std::make_shared<WorldMapTileItem>(
                WorldMapTileItem{.SpellType = WorldMapSpellType::Gem, .IntValue = i}));
    World world;
    world.IsSeen = false;
    auto& board = *Spawn<WorldMapBoard>("WorldMapBoard", world.Screen());
    board.Build(WorldMapSession());
    Spawn<WorldMapTileHand>("WorldMapTileHand", world.Screen())->Build(board);
    for (auto _ : state)
        world.Frame(0.02);
}
// The run with no cards shows what the frame costs anyway, to compare the others with.
BENCHMARK(FrameOfHand)->Arg(0)->Arg(11)->Arg(40)->Unit(benchmark::kMillisecond);
