/*
 * Builds fields from drawings and checks that tiles, wall colliders and flow fields still agree
 * after walls break, obstacles fall, platforms move or portals are placed. A change shows on the
 * tile at once, but most tests step the world before they ask for a way or touch a collider,
 * because those follow in the frame. Ways are read as direction numbers, 0 to the right and 4 to
 * the left, or Blocked. Row 0 is the last string of a drawing.
 */
#include "FieldFixture.h"

#include "battle/grid/Obstacle.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

#include <gtest/gtest.h>

using PathfindingLibrary::CentreOf;

namespace
{
// Stands in for a decoration that can block a tile. It destroys its own object when told that the
// tile is gone, so a Ref to it shows whether the field told it.
class PlainDoor : public Component, public ITileDecoration
{
public:
    Object& GetDecorationObject() const override { return GetObject(); }
    bool IsDoor() const override { return IsOne; }
    void OnTileDestroyed() override { GetObject().Destroy(); }
    bool IsOne = true;
};

// A platform that covers only cell (2, 0). The test switches Moves by hand, and the platform is no
// component, so the test owns it and takes it off the field itself.
class PlainPlatform : public IMovingPlatform
{
public:
    const std::vector<Cell>& OverlappedTiles() const override { return Cells; }
    bool IsMoving() const override { return Moves; }
    bool IsFakeWall() const override { return false; }
    bool IsBlockingFieldTile(Cell) const override { return false; }

    std::vector<Cell> Cells{{2, 0}};
    bool Moves = true;
};

// Remembers that spikes touched it, so that a test can ask after the step in which the contact
// happened.
class Flung : public HittableObject
{
public:
    void OnSpikesTouched(Tile&) override { IsImpaled = true; }
    bool IsImpaled = false;
};
} // namespace

TEST(Field, IsBuiltFromItsDrawing)
{
    // The top string is row 4, so the start A is at (1, 3), the finish 9 at (5, 3) and the
    // obstacle 5 at (5, 1).
    FieldFixture drawn({"1111111", //
                        "1A00391", //
                        "1022001", //
                        "1S@0051", //
                        "1111111"});
    Field& field = *drawn.TheField;
    EXPECT_EQ(Field::Instance(), &field);
    EXPECT_TRUE(drawn.At(1, 3).IsStartingPoint && drawn.At(2, 3).IsNearStartPoint);
    EXPECT_EQ(drawn.At(5, 3).FinishPointID(), 9);
    EXPECT_TRUE(drawn.At(4, 3).IsNearFinishPoint());
    EXPECT_TRUE(drawn.At(2, 2).IsHole && !drawn.At(2, 2).IsPassable());
    EXPECT_TRUE(drawn.At(5, 1).InstalledObstacle());
    EXPECT_EQ(drawn.At(1, 1).Direction, Facing::Up);
    // The route is A, then 9, so 9 has index 1.
    EXPECT_EQ(field.RoutePointIndex(9), 1);
    EXPECT_EQ(field.GetEntranceTileWithRouteIndex(0), &drawn.At(1, 3));
    EXPECT_EQ(field.Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 3}), 0);
    // A place less than one tile of 0.32 beyond the left edge still counts as column 0; at -0.4 it
    // is more than a tile away and there is none.
    EXPECT_EQ(field.GetTile(Vec2{-0.1f, 0.2f}), &drawn.At(0, 0));
    EXPECT_EQ(field.GetTile(Vec2{-0.4f, 0.2f}), nullptr);
}

TEST(Field, FollowsAChangeInTheSameStep)
{
    // Column 2 is rock in all three rows, so the start is cut off until one of them opens.
    FieldFixture drawn({"A01009", //
                        "001000", //
                        "111110"});
    Field& field = *drawn.TheField;
    const auto way = [&] {
        return field.Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 2});
    };
    EXPECT_EQ(way(), PathfindingLibrary::Blocked);
    // Adds up tiles over all calls, so a second report for the same tile, or a neighbour reported
    // along with it, would make this more than 1.
    int told = 0;
    field.TilesDirty.Add(
        &field, [&](const std::vector<Tile*>& tiles) { told += static_cast<int>(tiles.size()); });
    field.RemoveWall(drawn.At(2, 2));
    field.RemoveWall(drawn.At(2, 2)); // is none any more
    EXPECT_EQ(drawn.At(2, 2).BuildType(), TileType::Floor);
    // The flow field and the wall colliders are looked at only after this step; the tile's own
    // type has already changed above.
    drawn.Step();
    EXPECT_EQ(way(), 0);
    EXPECT_EQ(told, 1);
    EXPECT_FALSE(Physics::At(CentreOf(Cell{2, 2}), MaskOf(Layer::Wall)).First());
    EXPECT_TRUE(Physics::At(CentreOf(Cell{2, 1}), MaskOf(Layer::Wall)).First());
    // The bottom row has rock from column 0 to 4, and its tiles share one box instead of having
    // one each.
    EXPECT_EQ(drawn.At(1, 0).WallCollider(), drawn.At(3, 0).WallCollider());
}

TEST(Field, OpensWhereAWallOrAnObstacleBreaks)
{
    // From the top: a weak wall at (2, 2), an obstacle at (2, 1) and a floor that can break at (2,
    // 0), each broken in its turn.
    FieldFixture drawn({"A0@09", //
                        "11511", //
                        "00#00"});
    Tile& wall = drawn.At(2, 2);
    // Damage answers whether this hit broke the tile: 10 is too little and the wall stays, while
    // 1000 is enough.
    EXPECT_FALSE(wall.Damage({.Damage = 10}));
    EXPECT_TRUE(wall.Damage({.Damage = 1000}));
    EXPECT_TRUE(wall.IsPassable() && wall.IsDestroyed());
    EXPECT_TRUE(drawn.TheField->DestroyableWalls().empty());

    drawn.At(2, 1).InstalledObstacle()->Damage({.Damage = 10000});
    // The tile is floor as soon as the obstacle breaks, but the obstacle is looked for only after
    // the step below.
    EXPECT_EQ(drawn.At(2, 1).GetType(), TileType::Floor);
    drawn.At(2, 0).Damage({.Damage = 1000});
    EXPECT_TRUE(drawn.At(2, 0).IsHole);
    drawn.Step();
    EXPECT_FALSE(drawn.At(2, 1).InstalledObstacle());
    EXPECT_EQ(drawn.TheField->Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{0, 2}), 0);
}

TEST(Field, LosesAnObstacleOnce)
{
    FieldFixture drawn({"A55", //
                        "009"});
    // No step is made in this test, so the broken obstacle can still be hit through this
    // reference.
    Obstacle& first = *drawn.At(1, 1).InstalledObstacle();
    first.Damage({.Damage = 10000});
    drawn.TheField->ChangeTile(drawn.At(1, 1), TileType::Wall);
    first.Damage({.Damage = 1}); // a second shot in the same step
    // The late hit must not run the obstacle's end again, which would turn the new wall back into
    // floor.
    EXPECT_EQ(drawn.At(1, 1).GetType(), TileType::Wall);

    // The second obstacle was never hit: building a wall on its tile is enough to take it away.
    drawn.TheField->ChangeTile(drawn.At(2, 1), TileType::Wall);
    EXPECT_FALSE(drawn.At(2, 1).InstalledObstacle());
}

TEST(Field, ShowsDiggersTheWeakWallsThereAre)
{
    // Two weak walls, at columns 2 and 3. The crate has to be in the level before the fixture is
    // made, as its constructor builds the field.
    FieldData level = LevelOf({"A0@@09"});
    DecorationData& crate = level.Decorations.emplace().emplace_back();
    crate.Type = "Obstacle";
    crate.ObstacleType = "crate";
    crate.Col = 3;
    FieldFixture drawn(level);
    Field& field = *drawn.TheField;
    using Walls = std::vector<IPathfindingTile*>;
    EXPECT_EQ(field.DestroyableWalls(), Walls{&drawn.At(2, 0)}); // a crate stands on the other
    // Held by reference, so that Enabled is read afresh after each change: it goes off with the
    // last weak wall and comes on again with a new one.
    const auto& ways = *field.Paths().GetFlowField(PathfindingManager::SPECIAL_DIGGER);
    drawn.At(2, 0).Break();
    EXPECT_TRUE(field.DestroyableWalls().empty());
    EXPECT_FALSE(ways.Enabled);
    field.ChangeTile(drawn.At(4, 0), TileType::DestroyableWall);
    EXPECT_EQ(field.DestroyableWalls(), Walls{&drawn.At(4, 0)});
    EXPECT_TRUE(ways.Enabled);
}

TEST(Field, HasWallsThatAreHitOneByOne)
{
    FieldFixture drawn({"A0@09", //
                        "00W00", //
                        "00100"});
    // Asks physics, not the grid, what stands at the centre of a cell, and gives the tile that
    // owns the collider, or null where nothing is hit.
    const auto hit = [](Cell cell) {
        return Physics::At(CentreOf(cell), MaskOf(Layer::Wall, Layer::BreakableWall))
            .First()
            .Owner<Tile>();
    };
    Tile& wall = drawn.At(2, 2);
    EXPECT_EQ(hit({2, 2}), &wall);
    EXPECT_EQ(hit({2, 1}), &drawn.At(2, 1));
    wall.Damage({.Damage = 1000});
    EXPECT_EQ(hit({2, 2}), nullptr);

    auto& flung = drawn.TheWorld.Battle().AddChild("Flung").Add<Flung>();
    flung.GetObject().SetLayer(Layer::GroundUnit);
    flung.GetObject().Add<Body>();
    flung.GetObject().Add<BoxCollider>().SetSize({0.1f, 0.1f});
    // The centre of row 1 is at 0.48, so the box sits at 0.28 and reaches up to 0.33, just over
    // the lower edge of the spiked tile at 0.32.
    flung.SetPosition(CentreOf(Cell{2, 1}) - Vec2{0, 0.2f});
    drawn.Step();
    EXPECT_TRUE(flung.IsImpaled);

    // Rock that becomes a weak wall, and a fallen wall that is built anew.
    drawn.TheField->ChangeTile(drawn.At(2, 0), TileType::DestroyableWall);
    drawn.TheField->ChangeTile(wall, TileType::DestroyableWall);
    drawn.Step();
    EXPECT_EQ(hit({2, 0}), &drawn.At(2, 0));
    EXPECT_TRUE(wall.IsDestroyable() && !wall.IsPassable());
    // The rebuilt wall can be broken a second time, so its earlier fall leaves no mark on it.
    EXPECT_TRUE(wall.Damage({.Damage = 1000}));
    EXPECT_TRUE(wall.IsPassable());
}

// Whatever breaks, is built or falls in one step: walls can be touched just where they stand, and a
// way is known from just those tiles that have one.
TEST(Field, StaysWholeWhateverChanges)
{
    // Wall is listed twice and so comes up in two of seven picks, which keeps enough rock on the
    // field for ways to be cut.
    constexpr TileType Types[] = {
        TileType::Floor,           TileType::Wall, TileType::SpikedWall,      TileType::Lava,
        TileType::DestroyableWall, TileType::Wall, TileType::DestroyableFloor};
    FieldFixture drawn(std::vector<std::string>(12, "A00010020051009"), {{"A", "9"}});
    Field& field = *drawn.TheField;
    // A fixed seed gives the same changes on each run, so the round named in a failure can be
    // played again.
    Random random(7);
    for (int round = 0; round < 300; ++round)
    {
        // Makes 1 to 12 changes before the one step, so that several may fall on the same tile or
        // on neighbours.
        for (int changes = random.Next(12); changes >= 0; --changes)
        {
            // Columns 1 to 13 only: the starts in column 0 and the finishes in column 14 stay as
            // drawn.
            Tile& tile = drawn.At(1 + random.Next(13), random.Next(12));
            // About a quarter of the changes are hits, three sixteenths clear the tile, and the
            // rest lay a new type.
            if (random.Next(4) == 0)
                tile.Damage({.Damage = 1000});
            else if (random.Next(4) == 0)
                field.RemoveOtherOnTile(tile);
            else
                field.ChangeTile(tile, Types[random.Next(std::size(Types))]);
        }
        drawn.Step();

        // Finds the tiles with a way independently of the flow field, by spreading from the finish
        // column over passable tiles in four directions. The list is also the queue.
        std::vector<const Tile*> reached;
        Grid<char> hasWay(field.Width(), field.Height());
        const auto reach = [&](const Tile& tile) {
            // Marks the cell and learns in one go whether it was marked before, so no tile is
            // queued twice and the search ends.
            if (!std::exchange(hasWay[tile.GetCell()], true))
                reached.push_back(&tile);
        };
        for (int row = 0; row < 12; ++row)
            reach(drawn.At(14, row));
        // Goes by index, since reach appends to the list during the loop and could leave an
        // iterator dangling.
        for (std::size_t next = 0; next < reached.size(); ++next)
            for (Cell step : {Cell{1, 0}, Cell{0, 1}, Cell{-1, 0}, Cell{0, -1}})
                if (const Tile* tile = field.GetTile(reached[next]->GetCell() + step);
                    tile && tile->IsPassable())
                    reach(*tile);

        for (const Tile* tile : field.Tiles())
        {
            const Cell cell = tile->GetCell();
            const Contact wall =
                Physics::At(tile->Position(), MaskOf(Layer::Wall, Layer::BreakableWall)).First();
            ASSERT_EQ(static_cast<bool>(wall), tile->IsWall()) << round << ": " << cell.Column;
            // Holds for open tiles too: there both sides must be null, so no tile may keep a
            // collider that is gone.
            ASSERT_EQ(wall.Other.Get(), tile->WallCollider());
            // Closed tiles are not asked for a way, and a finish is where ways end.
            if (!tile->IsPassable() || tile->IsFinishPoint())
                continue;
            const auto way = field.Paths().GetFlowField(0)->GetRecentFlowVector(false, cell);
            ASSERT_EQ(way != PathfindingLibrary::Blocked, hasWay[cell] != 0);
        }
    }
}

TEST(Field, OpensTheGroundAPlatformHasLeft)
{
    FieldFixture drawn({"A0009"}, {{"A", "9"}});
    Field& field = *drawn.TheField;
    // Steps first, so the answer takes in whatever was changed just before the call.
    const auto isOpen = [&] {
        drawn.Step();
        return field.Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{0, 0}) !=
               PathfindingLibrary::Blocked;
    };
    PlainPlatform platform;
    field.AddMovingPlatform(platform);
    // The field is one row high, so a platform over column 2 cuts the only way.
    EXPECT_FALSE(isOpen());
    EXPECT_FALSE(field.IsStopMovingWall({2, 0}));
    platform.Moves = false;
    // The platform counts as such a wall only while it stands still; nothing but Moves has changed
    // since the check above.
    EXPECT_TRUE(field.IsStopMovingWall({2, 0}));
    field.RemoveMovingPlatform(platform);
    EXPECT_TRUE(isOpen());
}

TEST(Field, MakesRoomForABoulder)
{
    FieldFixture drawn({"A0109"}, {{"A", "9"}});
    auto& door = drawn.TheField->ParentOfDecorations().AddChild("Door").Add<PlainDoor>();
    door.GetObject().SetLayer(Layer::Object);
    door.GetObject().Add<BoxCollider>().SetSize({0.32f, 0.1f});
    // Puts the door on the edge between columns 2 and 3, so it covers half of each.
    door.GetTransform().SetPosition(CentreOf(Cell{2, 0}) + Vec2{0.16f, 0});
    auto& vault = drawn.TheField->ParentOfDecorations().AddChild("Vault").Add<PlainDoor>();
    vault.IsOne = false;
    vault.GetObject().SetLayer(Layer::Object);
    vault.GetObject().Add<BoxCollider>().SetSize({0.32f, 0.32f});
    // The vault spans 0.91 to 1.23 and column 2 ends at 0.96, so it overlaps the cleared tile by
    // 0.05 and is spared for not being a door, not for being out of reach.
    vault.GetTransform().SetPosition(CentreOf(Cell{3, 0}) - Vec2{0.05f, 0}); // reaches over
    Ref<PlainDoor> standing = &door, beside = &vault;
    drawn.TheField->RemoveOtherOnTile(drawn.At(2, 0));
    EXPECT_FALSE(standing);
    EXPECT_TRUE(beside) << "only doors and clutter are in the way";
    EXPECT_TRUE(drawn.At(2, 0).IsPassable());
}

TEST(Field, LeadsToBuildingsThatStand)
{
    // The route names no finish. Buildings stand at columns 3 and 7, so from column 4 the nearer
    // one is to the left.
    FieldFixture drawn({"A00+0-0+"}, {{"A"}});
    Field& field = *drawn.TheField;
    EXPECT_TRUE(field.InstallablePortalDatas().empty());
    const auto way = [&](int column) {
        return field.Paths()
            .GetFlowField(PathfindingManager::SPECIAL_BUILDING)
            ->GetRecentFlowVector(false, Cell{column, 0});
    };
    EXPECT_EQ(way(4), 4); // to the left
    drawn.At(3, 0).SetFinishPoint(true);
    // The override is given in cells, not in world units, and goes back to zero once the building
    // is removed.
    EXPECT_EQ(drawn.At(4, 0).TargetPointOverride(), (Vec2{3, 0}));
    field.RemoveBuildingTile(0, drawn.At(3, 0));
    drawn.Step();
    // With column 3 gone, the way turns right towards column 7.
    EXPECT_EQ(way(4), 0);
    EXPECT_EQ(drawn.At(4, 0).TargetPointOverride(), Vec2{});
}

TEST(Field, LaysRailsAndPitsAsTheLevelSays)
{
    FieldData level = LevelOf({"A0029", "66666"});
    // Pit and rails must be set before the fixture takes the level, as it builds the field at
    // once.
    level.PitType = PitType::Slime;
    level.Rails = {{RailType::Bison, 0, 0, 0, 4, 4, 0}, {RailType::Cart, 9, 9, 1, 1, 4, 0}};
    FieldFixture drawn(level);
    EXPECT_FLOAT_EQ(drawn.At(3, 1).BaseHeight(), -0.7f);
    EXPECT_EQ(drawn.At(4, 0).RailTileType, RailTileType::Exit);
    EXPECT_EQ(drawn.At(1, 1).RailTileType, RailTileType::None);

    PathfindingManager& paths = drawn.TheField->Paths();
    FlowField* run = paths.GetFlowField(PathfindingManager::SPECIAL_BISON);
    // This flow field exists from the start but is switched off, so the test enables it and
    // updates it by hand before reading a way.
    ASSERT_TRUE(run && !run->Enabled);
    run->Enabled = true;
    paths.UpdateFlowField(PathfindingManager::SPECIAL_BISON);
    EXPECT_EQ(run->GetRecentFlowVector(false, Cell{1, 0}), 0);
}

TEST(Field, TakesAPortalWhereThePlayerPutsIt)
{
    // The route asks for 9 but the drawing has none, which leaves one portal to be placed.
    FieldFixture drawn({"11111111", //
                        "1A000001", //
                        "10000001", //
                        "10011001", //
                        "11111111"});
    ASSERT_EQ(drawn.TheField->InstallablePortalDatas().size(), 1u);
    // Added before the portal is placed, so it hears of each tile cleared for it.
    drawn.TheField->TileClearing.Add(drawn.TheField, [](TileBase&, Field::Leaving how) {
        EXPECT_EQ(how, Field::Leaving::Erased) << "nobody pays for what stood there";
    });
    drawn.TheField->InstallPortal(drawn.At(5, 1), 9);
    drawn.Step();
    // The portal is 3 wide around column 5, so it also takes column 4, which was rock.
    EXPECT_EQ(drawn.At(4, 1).GetType(), TileType::Portal);
    EXPECT_TRUE(drawn.At(4, 2).IsNearFinishPoint());
    EXPECT_EQ(drawn.TheField->GetPortalState({5, 1}).Size, 3);
    EXPECT_NE(drawn.TheField->Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{1, 3}),
              PathfindingLibrary::Blocked);
}

TEST(FieldGrid, KnowsWhatSurroundsACell)
{
    FieldFixture drawn({"11111111", //
                        "0AAA0601", //
                        "00006661", //
                        "10100101", //
                        "11111111"});
    const Field& field = *drawn.TheField;
    // Left of (0, 2) the field ends, which counts as wall, and below it is rock: the bits 1 and 4.
    EXPECT_EQ(field.GetWallSimpleState({0, 2}), 1 + 4);
    EXPECT_TRUE(FieldGrid::CheckSimpleWallState(1 + 4, Facing::Left));
    EXPECT_FALSE(FieldGrid::CheckSimpleWallState(1 + 4, Facing::Right));
    EXPECT_EQ(field.GetWallFullState({0, 0}) & (1 | 4 | 16 | 32 | 64), 1 | 4 | 16 | 32 | 64);
    // Only the tile below (2, 2) is closed, which gives the single bit 4.
    EXPECT_EQ(field.GetBlockState({2, 2}), 4);
    using Wall = GameConstants::WallState;
    EXPECT_EQ(field.GetWallState({2, 2}), (Wall{Wall::Piece::Straight, 90})); // below a gate
    Grid<char> checked(field.Width(), field.Height());
    // All 22 rock tiles hang together: 8 in the top row, 1, 1, 4, and 8 in the bottom row. They
    // are now marked in checked, so the next search from (0, 0) finds nothing.
    EXPECT_EQ(field.GetSameTileGroup(*field.GetTile(Cell{2, 1}), checked).size(), 22u);
    EXPECT_TRUE(field.GetSameTileGroup(*field.GetTile(Cell{0, 0}), checked).empty());
    // The gate covers columns 1 to 3, and only its first tile gives the length; the others answer
    // -1.
    EXPECT_EQ(field.IsGateTile({1, 3}).Length, 3);
    EXPECT_EQ(field.IsGateTile({2, 3}).Length, -1);
    EXPECT_EQ(field.IsGateTile({3, 3}).Length, -1);
    EXPECT_TRUE(field.GetRailState({5, 2}).IsCurve);
    EXPECT_FALSE(field.GetRailState({4, 2}).IsCurve);
    EXPECT_EQ(field.GetNearRailCount({5, 2}), 3);
    EXPECT_FALSE(field.IsRailExtendable({5, 1}));
    // Rock stands left, right and below, but the rail above leaves one side open.
    EXPECT_FALSE(field.IsBlocked({6, 1}).ByFour);
    EXPECT_TRUE(field.IsRallyPointAvailable({2, 1}));
    // Halves are cut to whole cells: 1 + 4 / 2 is 3 and 2 + 1 / 2 is 2. The next rectangle would
    // end at column 9 of 8, so it has no centre.
    EXPECT_EQ(field.GetCenterOfRect(1, 2, 4, 1), field.CornerOf({3, 2}));
    EXPECT_EQ(field.GetCenterOfRect(1, 2, 8, 1), Vec2{});

    Tile& gathering = drawn.At(3, 1);
    EXPECT_EQ(field.FindNearestSuitableUnitSummonTile({3, 1}), &gathering);
    // One spawner is enough to send the search to another tile, until the relic below lets the
    // same tile be used again.
    gathering.OccupySpawnerCount = 1;
    EXPECT_NE(field.FindNearestSuitableUnitSummonTile({3, 1}), &gathering);
    UserProfile::InitForTitle();
    UserProfile::RunProfile()->IsOn = true;
    UserProfile::RunProfile()->RelicItemLevels["Uncommon_WarlordsCompass"] = 1;
    EXPECT_EQ(field.FindNearestSuitableUnitSummonTile({3, 1}), &gathering);
    // The profile is shared beyond this test, so the relic is taken back out.
    UserProfile::InitForTitle();
}

TEST(FieldGrid, PushesUnitsAwayFromWhatTheyCannotEnter)
{
    FieldFixture drawn({"A0009", //
                        "01020", //
                        "00000"});
    const Field& field = *drawn.TheField;
    const auto push = [&](Cell cell, Vec2 offset, bool isFlying = false) {
        return field.GetObstacleAvoidance(CentreOf(cell) + offset, isFlying);
    };
    // Between rock on the left and a pit on the right, a unit near the middle is left alone. At
    // 0.12 it is 0.04 from the edge and is pushed straight back.
    EXPECT_EQ(push({2, 1}, {-0.02f, 0}), Vec2{});
    EXPECT_NEAR(push({2, 1}, {-0.12f, 0}).X, 1, 1e-4f);
    EXPECT_NEAR(push({2, 1}, {0.12f, 0}).X, -1, 1e-4f);
    EXPECT_EQ(push({2, 1}, {0.12f, 0}, true), Vec2{}); // over the pit
    // Only the diagonal neighbour (1, 1) is closed here, so the push goes both right and up.
    const Vec2 corner = push({2, 2}, {-0.1f, -0.1f});
    EXPECT_TRUE(corner.X > 0 && corner.Y > 0);
    EXPECT_EQ(field.GetObstacleAvoidance({-3, 50}, false), Vec2{});
}

TEST(WallColliders, CoverAllWallsWithLargeBoxes)
{
    Grid<char> walls(5, 4);
    // An L of three cells holds two boxes of two cells each; the one along the row is taken.
    for (Cell cell : {Cell{0, 0}, {1, 0}, {0, 1}})
        walls[cell] = true;
    const auto first = WallColliders::FindLargest(walls);
    EXPECT_EQ(first.Min, (Cell{0, 0}));
    EXPECT_EQ(first.Max, (Cell{1, 0}));
    for (char& cell : walls.Cells())
        cell = true;
    EXPECT_EQ(WallColliders::FindLargest(walls).Max, (Cell{4, 3}));
    walls[{2, 2}] = false;
    // With (2, 2) open, the two lower rows give 10 cells, more than the 8 of two full columns on
    // either side.
    EXPECT_EQ(WallColliders::FindLargest(walls).Max, (Cell{4, 1}));
}
