/*
 * Builds small fields from rows of signs, hangs the scenery on them and checks by picture name,
 * turn, shadow number or count what a cell shows. Rows are written from the top down while cells
 * count them from the bottom, so the first of three rows is row 2. Tests of change alter a tile,
 * call Step so that the scenery catches up, and look again; the wall fog alone is read without a
 * Step. The last tests use Step to let time pass for a gate and a health bar, and a few tests go
 * without a field and set up tables or a bare world themselves.
 */
#include "../../data/TablesInUse.h"
#include "../grid/FieldFixture.h"

#include "battle/control/Battle.h"
#include "battle/grid/Obstacle.h"
#include "battle/scenery/FieldBatcher.h"
#include "battle/scenery/FieldBatcher_WallFog.h"
#include "battle/scenery/FieldScenery.h"
#include "battle/scenery/FloorDecals.h"
#include "battle/scenery/FloorShadows.h"
#include "battle/scenery/Fluid.h"
#include "battle/scenery/Gate.h"
#include "battle/scenery/ObjectHPBar.h"
#include "battle/scenery/PitFluidBackground.h"
#include "battle/scenery/Portal.h"
#include "data/stages/TilesetData.h"
#include "engine/render/MeshRenderer.h"
#include "engine/sprites/shapes/TiledSprite.h"

#include <gtest/gtest.h>

namespace
{
// A field with its scenery attached. The base is constructed first, which Parts needs, because
// FieldScenery is added to the object of the finished field.
struct Scenery : FieldFixture
{
    // Takes rows of signs as well as a whole FieldData, so a test can set rails, pit type or
    // tileset before the field is built from them.
    template <class Level>
    explicit Scenery(Level level)
        : FieldFixture(std::move(level)), Parts(TheField->GetObject().Add<FieldScenery>(*TheField))
    {}
    // A braced list can't be deduced as Level, so rows written in place need this overload; it
    // turns them into a vector and hands that to the template.
    explicit Scenery(std::initializer_list<std::string> rows) : Scenery(std::vector(rows)) {}

    // What one sees of a cell: "dungeon_wall_1@90", turned ones with their angle.
    std::vector<std::string> At(Cell cell) const
    {
        std::vector<std::string> names;
        for (const StaticBatch::Piece& piece : Parts.Batcher().PiecesAt(cell))
        {
            // The angle comes from the piece's matrix and is rounded to whole degrees, so tiny
            // errors don't get into the name. A suffix such as "@90" is part of the picture's own
            // name; a piece turned by its matrix reads "name turned 90" instead.
            const int angle = static_cast<int>(std::lround(piece.Matrix.X.Angle()));
            names.push_back(std::string(piece.Sprite.Name()) +
                            (angle ? " turned " + std::to_string(angle) : ""));
        }
        return names;
    }
    bool Shows(Cell cell, std::string_view name) const
    {
        // Compares whole strings, so a piece that is turned by its matrix isn't found under its
        // bare name.
        const auto names = At(cell);
        return std::find(names.begin(), names.end(), name) != names.end();
    }

    FieldScenery& Parts;
};

// An empty name passes, as tables may leave a picture out; any other must have an id in the
// collection "InGame". Being an EXPECT, it goes on after a miss and reports all the missing names
// of a table in one run.
void ExpectPictures(const std::string& whose, const std::vector<std::string>& names)
{
    for (const std::string& name : names)
        EXPECT_TRUE(name.empty() || Collection::Get("InGame").IdOf(name) >= 0)
            << whose << " names '" << name << "'";
}
// Handles tables that keep several pictures under a key. The key type differs between tables and
// plays no part in the check, hence the template.
template <class Key>
void ExpectPictures(const std::string& whose,
                    const OrderedMap<Key, std::vector<std::string>>& pictures)
{
    for (const auto& [key, names] : pictures)
        ExpectPictures(whose, names);
}
} // namespace

// ---------------------------------------------------------------------------------------- tables

TEST(Scenery, HasAllPicturesThatTilesetsAndObstaclesName)
{
    DataManager::Init();
    // Without this the loop below would pass on an empty list of tilesets.
    ASSERT_GE(DataManager::GetTilesetNames().size(), 10u);
    for (const std::string& name : DataManager::GetTilesetNames())
    {
        const TilesetData& tileset = *DataManager::GetTilesetData(name);
        // The members of a braced list must share one type for the loop to deduce it, so tables of
        // different kinds have loops of their own. Pointers keep the tables from being copied.
        for (const auto* tiles : {&tileset.WallTiles, &tileset.SpikedWallTiles, &tileset.DirtTiles,
                                  &tileset.GrassTiles, &tileset.AbyssTiles, &tileset.RailTiles})
            ExpectPictures(name, *tiles);
        for (const auto* tiles : {&tileset.GateTiles, &tileset.EntranceTiles})
            ExpectPictures(name, *tiles);
        for (const auto* names : {&tileset.WallSides, &tileset.WallSideCorners, &tileset.Dirts})
            ExpectPictures(name, *names);
        for (const auto* tiles : {&tileset.FloorTiles, &tileset.OverlayTiles})
            for (const TileInfo& tile : *tiles)
                ExpectPictures(name, {tile.Name});
        for (const auto& [key, picture] : tileset.FluidTiles)
            ExpectPictures(name, {picture});

        // The fixed seed makes the draw of obstacles repeatable. One obstacle is drawn for each
        // type in a tileset's table, and its weight doesn't matter here.
        Random random(1);
        for (const auto& [type, weight] : tileset.ObstacleTable)
        {
            const ObstacleData* obstacle = DataManager::GetObstacleData(type, random);
            // An ASSERT, since the next line reads through the pointer.
            ASSERT_TRUE(obstacle) << name << " wants a " << type;
            ExpectPictures(type, obstacle->Sprites);
        }
    }
}

// ----------------------------------------------------------------------------------------- walls

TEST(Scenery, JoinsWallsWithTheRockAroundTheField)
{
    // The wall sign in the bottom row is cell {2, 0}. Cells with -1, column 5 or row 3 lie just
    // outside the field of 5 by 3, where the batcher draws the rock around it.
    Scenery scenery({"A0000", //
                     "00009", //
                     "00100"});
    EXPECT_TRUE(scenery.Shows({2, 0}, "dungeon_wall_3")); // open on three sides, joined below
    EXPECT_TRUE(scenery.Shows({0, -1}, "dungeon_wall_1"));
    EXPECT_TRUE(scenery.Shows({0, 3}, "dungeon_wall_1@180"));
    EXPECT_TRUE(scenery.Shows({-1, 1}, "dungeon_wall_1@270"));
    EXPECT_TRUE(scenery.Shows({5, 1}, "dungeon_wall_1@90"));

    // Below the wall, the ground to both sides of it leaves inner corners.
    EXPECT_TRUE(scenery.Shows({2, -1}, "dungeon_wall_corner"));
    EXPECT_TRUE(scenery.Shows({2, -1}, "dungeon_wall_corner@90"));
    // The corner pieces at {2, -1} belong to the ground at {1, 0} and {3, 0}, which touch it
    // diagonally. Nothing below it is open, so the lower corners must be missing.
    EXPECT_FALSE(scenery.Shows({2, -1}, "dungeon_wall_corner@270"));

    EXPECT_TRUE(scenery.Shows({-1, -1}, "dungeon_wall_corner"));
    EXPECT_TRUE(scenery.Shows({5, -1}, "dungeon_wall_corner@90"));
    EXPECT_TRUE(scenery.Shows({5, 3}, "dungeon_wall_corner@180"));
    EXPECT_TRUE(scenery.Shows({-1, 3}, "dungeon_wall_corner@270"));
    EXPECT_EQ(scenery.Parts.Batcher().Margin(), (Cell{24, 17}));
}

// However the ground came to be as it is, it looks the same.
TEST(Scenery, LooksAfterManyChangesAsIfItHadAlwaysBeenSo)
{
    // Pairs the sign in the rows with the tile type it stands for. Both are applied for each
    // change, so the rows keep describing the field as it is.
    constexpr std::array Signs = {std::pair('0', TileType::Floor),
                                  std::pair('1', TileType::Wall),
                                  std::pair('2', TileType::Lava),
                                  std::pair('#', TileType::DestroyableFloor),
                                  std::pair('@', TileType::DestroyableWall),
                                  std::pair('6', TileType::Rail)};
    const auto all = [](const Scenery& scenery) {
        std::vector<std::vector<std::string>> seen;
        // Goes one cell beyond the field of 12 by 9 on every side, because the rock there changes
        // its look with its neighbours. Shadow numbers are asked for only where there is a tile.
        for (int row = -1; row <= 9; ++row)
            for (int column = -1; column <= 12; ++column)
            {
                const Cell cell{column, row};
                seen.push_back(scenery.At(cell));
                if (scenery.TheField->GetTile(cell))
                    seen.back().push_back(std::to_string(scenery.Parts.Shadows().IndexAt(cell)));
            }
        return seen;
    };

    std::vector<std::string> rows(9, std::string(12, '1'));
    // The middle row keeps entrance, exit and the open way between them; the loop below leaves it
    // alone.
    rows[4] = "A00000000009";
    std::vector<std::vector<std::string>> changed;
    {
        Random random(7);
        Scenery scenery(rows);
        for (int change = 0; change < 120; ++change)
        {
            const Cell cell{random.Next(12), random.Next(9)};
            const auto [sign, type] =
                Signs[static_cast<std::size_t>(random.Next(std::size(Signs)))];
            if (cell.Row == 4)
                continue;
            // Rows count from the top and cells from the bottom: cell row 8 is rows[0], cell row 0
            // is rows[8].
            rows[static_cast<std::size_t>(8 - cell.Row)][static_cast<std::size_t>(cell.Column)] =
                sign;
            scenery.TheField->ChangeTile(*scenery.TheField->GetTile(cell), type);
            // Stepping only now and then lets several changes gather before the scenery catches
            // up, so changes that fall together are tried as well as single ones. The Step after
            // the loop takes in the rest.
            if (change % 7 == 0)
                scenery.Step();
        }
        scenery.Step();
        // Holds copies of the names, so it outlives the first scenery, which ends with this block
        // before the second one is built from the final rows.
        changed = all(scenery);
    }
    EXPECT_EQ(changed, all(Scenery(rows)));
}

TEST(Scenery, ShowsWhatIsLeftOfBridgesAndWeakWalls)
{
    // The weak floor is cell {2, 1}, with pits to both sides, and the weak wall is {3, 2}.
    Scenery scenery({"A00@0", //
                     "22#22", //
                     "00009"});
    const auto hasPlanks = [&] {
        const auto names = scenery.At({2, 1});
        return std::any_of(names.begin(), names.end(),
                           [](const std::string& name) { return name.starts_with("bridge_"); });
    };
    EXPECT_TRUE(hasPlanks());
    EXPECT_TRUE(scenery.Shows({3, 2}, "dungeon_dirt_4"));

    // The cast reaches the fixture's At, which returns the tile; the At in Scenery, which lists
    // names, hides it.
    static_cast<FieldFixture&>(scenery).At(2, 1).Break();
    static_cast<FieldFixture&>(scenery).At(3, 2).Break();
    scenery.Step();
    EXPECT_FALSE(hasPlanks());
    EXPECT_TRUE(scenery.Shows({2, 1}, "dungeon_abyss_edge")); // the rim of the hole that is left
    EXPECT_FALSE(scenery.Shows({3, 2}, "dungeon_dirt_4"));

    // The shadow of a wall falls over the rim of the hole, not on its ground.
    scenery.TheField->ChangeTile(*scenery.TheField->GetTile(Cell{2, 2}), TileType::Wall);
    scenery.Step();
    EXPECT_TRUE(Collection::Get("Shadows")
                    .At(scenery.Parts.Shadows().IndexAt({2, 1}))
                    .Name.starts_with("shadow_wall_abyss_"));
}

TEST(Scenery, TurnsStationsTowardsTheirTrack)
{
    FieldData level = LevelOf({"111111", //
                               "166661", //
                               "100061", //
                               "1A9061", //
                               "111111"});
    // Read as row and column, 3, 1 and 1, 4 are the two ends of the track, the cells {1, 3} and
    // {4, 1} checked below.
    level.Rails = {{RailType::Cart, 3, 1, 1, 4, 1, 0}};
    Scenery scenery(level);
    const auto angleOf = [&](Cell cell) {
        for (const StaticBatch::Piece& piece : scenery.Parts.Batcher().PiecesAt(cell))
            if (piece.Sprite.Name().find("station") != std::string_view::npos)
                return static_cast<int>(std::lround(piece.Matrix.X.Angle()));
        // No station gives -1, which can't be mistaken for either of the angles expected.
        return -1;
    };
    EXPECT_EQ(angleOf({1, 3}), 90) << "to the right";
    // A half turn may come out as 180 or as -180, so the sign is dropped.
    EXPECT_EQ(std::abs(angleOf({4, 1})), 180) << "up";
}

TEST(Scenery, LetsTheGroundThrowShadowsIntoPits)
{
    FieldData level = LevelOf({"A000000", //
                               "0222200", //
                               "0022000", //
                               "0022209", //
                               "0000000"});
    level.PitType = PitType::Slime;
    Scenery scenery(level);
    // Cuts off the 13 letters of "shadow_abyss_" and joins what is left of all such pieces. A
    // second shadow in a cell would lengthen the text and fail the comparison, and an empty text
    // means none.
    const auto shadow = [&](int column, int row) {
        std::string found;
        for (const std::string& name : scenery.At({column, row}))
            if (name.starts_with("shadow_abyss_"))
                found += name.substr(13);
        return found;
    };
    // Ground throws its shadow down and to the right, so what counts is the ground above and to
    // the left. {1, 3} has both and gets the corner, {2, 3} has ground only above it, {2, 1} has
    // it to the left.
    EXPECT_EQ(shadow(1, 3), "corner");
    EXPECT_EQ(shadow(2, 3), "down"); // nothing from the ground below and to the left
    EXPECT_EQ(shadow(2, 2), "right_up");
    EXPECT_EQ(shadow(2, 1), "right");
    EXPECT_EQ(shadow(3, 1), ""); // nor from that above and to the right
    EXPECT_EQ(shadow(4, 1), "left_down");
    EXPECT_EQ(shadow(3, 2), "");
}

// ---------------------------------------------------------------------------------------- floor

TEST(Scenery, ThrowsShadowsDownAndToTheRight)
{
    // The wall stands in the middle; pictures are numbered as the collection "Shadows" lists them.
    Scenery scenery({"A0000", //
                     "00100", //
                     "00002", //
                     "00009"});
    const auto at = [&](int column, int row) {
        return scenery.Parts.Shadows().IndexAt({column, row});
    };
    // With the wall at {2, 2}, the first is the wall's own cell, then come the cells to its right,
    // below it and diagonally between them. The cells to its left get -1, no shadow.
    EXPECT_EQ(at(2, 2), 4);
    EXPECT_EQ(at(3, 2), 0);
    EXPECT_EQ(at(2, 1), 2);
    EXPECT_EQ(at(3, 1), 1);
    EXPECT_EQ(at(1, 1), -1);
    EXPECT_EQ(at(1, 2), -1);

    // Over the rim of a pit it has a picture of its own, by the sides where there is ground.
    scenery.TheField->ChangeTile(*scenery.TheField->GetTile(Cell{4, 2}), TileType::Wall);
    scenery.Step();
    const Tile& pit = *scenery.TheField->GetTile(Cell{4, 1});
    const auto name = [&](FloorShadows::Family family) {
        const int index = FloorShadows::GetLavaShadowIndex(pit, family);
        return Collection::Get("Shadows").At(index).Name;
    };
    // The pit at {4, 1} has the new wall above it and the edge of the field to its right, so
    // ground is left at {3, 1} and {4, 0}: left and down. Both families must agree on the sides
    // and differ only in the picture set.
    EXPECT_EQ(name(FloorShadows::Family::Light), "shadow_wall_abyss_left_down");
    EXPECT_EQ(name(FloorShadows::Family::Dark), "shadow_wall_abyss_1_left_down");
}

TEST(Scenery, GrowsTheSameGrassOnEveryStart)
{
    FieldData level = LevelOf(std::vector<std::string>(12, "000000000000"));
    level.Tileset = "forest";
    level.Field[0][0] = 'A';
    level.Field[11][11] = '9';
    const auto grass = [](const Scenery& meadow) {
        std::vector<std::size_t> counts;
        // Counts are listed in the order of Tiles(), so two fields of the same level can be
        // compared place by place.
        for (const Tile* tile : meadow.TheField->Tiles())
            counts.push_back(meadow.Parts.Decals().CountAt(tile->GetCell()));
        return counts;
    };
    const auto first = grass(Scenery(level));
    EXPECT_GT(std::count_if(first.begin(), first.end(), [](auto count) { return count > 0; }), 20);

    Scenery meadow(level);
    EXPECT_EQ(grass(meadow), first);
    const StaticBatch& floor = meadow.Parts.Batcher().Get(FieldBatcher::Batch::Floor);
    const std::size_t before = floor.Count();
    // The scenery has laid its decals already; a second call must replace them, which an unchanged
    // number of pieces in the floor batch shows.
    meadow.Parts.Decals().InitOverlayDecals();
    EXPECT_EQ(floor.Count(), before) << "decals pile up";

    const auto grown = std::find_if(first.begin(), first.end(), [](auto n) { return n > 0; });
    // The position in the list of counts serves as an index into Tiles(), as both have the same
    // order.
    Tile& tile = *meadow.TheField->Tiles()[static_cast<std::size_t>(grown - first.begin())];
    meadow.TheField->ChangeTile(tile, TileType::Lava);
    meadow.Step();
    EXPECT_EQ(meadow.Parts.Decals().CountAt(tile.GetCell()), 0u) << "grass over a pit";
}

TEST(Scenery, LeavesNoOverlayHangingOverAPit)
{
    Scenery{{"A09"}}; // loads what the other folder hasn't got
    OtherTables tables;
    // Makes the crack cover two by two cells. DataManager must be initialised again after this, or
    // the scenery would be built from the tables loaded before.
    tables.Replace("Tileset/Tileset_dungeon", R"("name": "dungeon_crack")",
                   R"("width": 2, "height": 2, "name": "dungeon_crack")");
    DataManager::Init();
    std::vector<std::string> rows(14, "00000000000000");
    rows[0][0] = 'A';
    rows[13][13] = '9';
    Scenery scenery(rows);
    const FloorDecals& decals = scenery.Parts.Decals();
    int large = 0; // ones that went with a cell beside the first
    for (Tile* tile : scenery.TheField->Tiles())
    {
        // An overlay two cells wide and high also covers the cell up and to the right. Tiles in
        // the top row and last column have no such neighbour and are passed over.
        const Cell above = tile->GetCell() + Cell{1, 1};
        if (!decals.CountAt(tile->GetCell()) || !scenery.TheField->GetTile(above))
            continue;
        const std::size_t before = decals.CountAt(above);
        scenery.TheField->ChangeTile(*tile, TileType::Lava);
        scenery.Step();
        // Only the first cell lost its ground, so a lower count in the other one means an overlay
        // was taken away whole. At least one must turn up, or the test has proved nothing.
        large += decals.CountAt(above) < before;
    }
    EXPECT_GT(large, 0);
}

TEST(PitFluidBackground, KeepsNothingOfTheLevelBefore)
{
    Template::SetFolders({Resources::Root() / "templates"});
    World world;
    // The same object takes on one type after the other, so the glow of lava would still be there
    // if SetType only ever switched it on.
    auto& fluid = *Spawn<PitFluidBackground>("PitFluidBackground", world.Battle());
    fluid.SetType(PitType::Lava);
    EXPECT_TRUE(fluid.IsLuminous());
    fluid.SetType(PitType::Slime);
    EXPECT_FALSE(fluid.IsLuminous());
    EXPECT_EQ(PitFluidBackground::SplashEffectName(PitType::Slime), "Splash_Liquid_Slime");
    EXPECT_EQ(PitFluidBackground::SplashEffectName(PitType::Abyss), "");
}

TEST(PitFluidBackground, LiesOnlyWhereThereIsNoGround)
{
    Scenery scenery({"A00000009", "000000000", "000000000"});
    const auto& surface = *scenery.Parts.GetObject()
                               .GetInChildren<PitFluidBackground>()
                               ->GetObject()
                               .GetInChildren<MeshRenderer>(Object::Whose::All);
    // The field has no pit yet, so the surface must be empty rather than lie hidden under the
    // floor.
    EXPECT_TRUE(surface.LocalBounds().IsEmpty());

    for (Cell cell : {Cell{3, 1}, Cell{4, 1}})
        scenery.TheField->ChangeTile(*scenery.TheField->GetTile(cell), TileType::Lava);
    scenery.Step();
    const Rect pits = surface.LocalBounds();
    // Cells 3 and 4 reach from the left edge of column 3 to the right edge of column 4, which is 5
    // tiles from the origin; in height they take up one tile.
    EXPECT_NEAR(pits.Min.X, 3 * GameConstants::TileSize, 0.03f);
    EXPECT_NEAR(pits.Max.X, 5 * GameConstants::TileSize, 0.03f);
    EXPECT_NEAR(pits.Size().Y, GameConstants::TileSize, 0.05f);
}

TEST(Fluid, FillsItsBasinAndDrifts)
{
    Template::SetFolders({Resources::Root() / "templates"});
    World world;
    auto& fluid = *Spawn<Fluid>("Fluid", world.Battle(), Cell{6, 4}, Cell{7, 4});
    // The middle of the basin: columns 6 and 7 meet at 7 tiles and row 4 has its centre at 4.5,
    // which with tiles of 0.32 gives 2.24 and 1.44.
    EXPECT_NEAR(fluid.Position().X, 2.24f, 1e-5f);
    EXPECT_NEAR(fluid.Position().Y, 1.44f, 1e-5f);
    const auto& surface = *fluid.GetObject().GetInChildren<TiledSprite>();
    EXPECT_NEAR(surface.Size().X, 128, 1e-3f);
    EXPECT_NEAR(surface.Size().Y, 96, 1e-3f);

    const Transform& drifting = fluid.GetObject().FindChild("Distortion")->GetTransform();
    // Twenty frames of 0.02 s make 0.4 s, so the drift is 0.08 s into its second round.
    for (int step = 0; step < 20; ++step)
        world.Frame(0.02);
    EXPECT_NEAR(drifting.LocalPosition().X, 0.08f, 1e-3f); // it began anew after 0.32 s
    EXPECT_NEAR(drifting.LocalPosition().Y, 0.2f, 1e-3f);
}

TEST(FieldBatcher_WallFog, OpensWhereAWallFalls)
{
    Scenery scenery({"111111111", //
                     "111111111", //
                     "111111111", //
                     "A00000009"});
    const auto& fog = *scenery.TheField->GetObject().GetInChildren<FieldBatcher_WallFog>();
    // The wall next to the way is clear, and it gets darker with each row away from it. Row 8 lies
    // outside the field, whose top row is 3, and is darker still.
    EXPECT_EQ(fog.DarknessAt({4, 1}), 0);
    EXPECT_GT(fog.DarknessAt({4, 3}), fog.DarknessAt({4, 2}));
    EXPECT_GT(fog.DarknessAt({4, 8}), fog.DarknessAt({4, 3}));
    scenery.TheField->RemoveWall(*scenery.TheField->GetTile(Cell{4, 2}));
    // {4, 3} now borders on open ground. No Step comes between, so the fog has to be right as soon
    // as RemoveWall returns.
    EXPECT_EQ(fog.DarknessAt({4, 3}), 0);
}

// ---------------------------------------------------------------------------------------- things

TEST(Gate, SendsPhantomsUntilTheBattleBegins)
{
    Scenery scenery({"1A00", //
                     "1A00", //
                     "1119"});
    auto gates = scenery.TheField->GetObject().GetAllInChildren<Gate>();
    ASSERT_EQ(gates.size(), 1u) << "two entrances side by side have one gate";
    const auto ghosts = [&] {
        std::size_t count = 0;
        // The phantom that serves as the pattern is a child of the gate under the same name, so
        // one is taken off. The count is unsigned and relies on the pattern staying there.
        for (std::size_t i = 0; i < gates[0]->GetObject().ChildCount(); ++i)
            count += gates[0]->GetObject().Child(i).Name() == "Phantom";
        return count - 1; // the one that is copied
    };
    scenery.TheWorld.Battle().AddChild("Battle").Add<Battle>(1);
    scenery.Step(50);
    EXPECT_GE(ghosts(), 3u);
    // From here on no new phantoms may come; the hundred steps give those already on their way
    // time to vanish.
    scenery.TheWorld.IsBattleOn = true;
    scenery.Step(100); // the last ones fade
    EXPECT_EQ(ghosts(), 0u);
}

TEST(ObjectHPBar, ShowsForAWhileAfterABlow)
{
    Scenery scenery({"A050", //
                     "1119"});
    Obstacle& obstacle = *static_cast<FieldFixture&>(scenery).At(2, 1).InstalledObstacle();
    auto& bar = *obstacle.GetObject().GetInChildren<ObjectHPBar>();
    scenery.Step(10);
    EXPECT_EQ(bar.Alpha(), 0);
    // The change of health brings the bar up. Later it fades although the obstacle is still at
    // half, so it is the blow that shows it and not the damage.
    obstacle.SetHP(obstacle.MaxHP() / 2);
    scenery.Step(10);
    EXPECT_EQ(bar.Alpha(), 1);
    EXPECT_EQ(bar.Value(), 0.5f);
    scenery.Step(60);
    EXPECT_EQ(bar.Alpha(), 0);
    bar.SetAlwaysShow(true);
    scenery.Step(10);
    EXPECT_EQ(bar.Alpha(), 1);
}
