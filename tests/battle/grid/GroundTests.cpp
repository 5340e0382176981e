// How ground is closed, opened and cleared, and how far one comes on it.
#include "FieldFixture.h"

#include "battle/grid/ProxyHittableObject.h"

#include <gtest/gtest.h>

using PathfindingLibrary::CentreOf;

namespace
{
// A decoration that closes its tile as a vault does, or as a door once IsOne is set, which changes
// whether ways may lead through it.
class PlainDecoration : public Component, public ITileDecoration
{
public:
    Object& GetDecorationObject() const override { return GetObject(); }
    bool IsDoor() const override { return IsOne; }
    // True only to the right of its middle, so a test can tell that the tile passes the question
    // on with the place.
    bool IsStuckIgnored(Vec2 place) const override { return place.X > GetTransform().Position().X; }
    bool IsOne = false;
};

struct Ground : FieldFixture
{
    explicit Ground(std::initializer_list<std::string> rows)
        : FieldFixture(std::vector<std::string>(rows))
    {}
    // Puts the component on an object of its own in the middle of the cell. The tile knows nothing
    // of it until the test installs it or closes the tile with it.
    template <class T> T& Make(Cell cell)
    {
        T& made = TheWorld.Battle().AddChild("Made").Add<T>();
        made.GetTransform().SetPosition(CentreOf(cell));
        return made;
    }
    // Steps the world before it asks, so that a change made just before counts. The way is always
    // asked from cell (0, 0).
    bool HasWay()
    {
        Step();
        return TheField->Paths().GetFlowField(0)->GetRecentFlowVector(false, Cell{0, 0}) !=
               PathfindingLibrary::Blocked;
    }
};
} // namespace

TEST(Ground, IsOpenAgainWhenWhatClosedItHasEnded)
{
    Ground drawn({"A00009"});
    Field& field = *drawn.TheField;
    Tile& tile = drawn.At(2, 0);

    auto& barricade = drawn.Make<PlainBarricade>({2, 0});
    field.CloseTile(tile, barricade);
    EXPECT_EQ(tile.InstalledTrap(), &barricade);
    // The field is one row high, so closing column 2 cuts the only way.
    EXPECT_FALSE(tile.IsPassable() || drawn.HasWay());
    EXPECT_FALSE(barricade.IsTargetingImmune()) << "it holds them back";
    // Moves the barricade out of the trap's place, which is then free for a trap, while the tile
    // stays closed.
    tile.LetBarricadeCarryTrap();
    EXPECT_EQ(tile.TrapInstallableBarricade(), &barricade);
    EXPECT_TRUE(!tile.InstalledTrap() && tile.HasBarricade() && tile.IsWallTrapInstallable());
    barricade.GetObject().Destroy();
    // The tile is asked before HasWay makes its step, so it must be open as soon as the barricade
    // is destroyed.
    EXPECT_TRUE(tile.IsPassable() && drawn.HasWay());
    EXPECT_TRUE(field.BarricadeTiles().empty());

    auto& vault = drawn.Make<PlainDecoration>({2, 0});
    field.CloseTile(tile, vault);
    EXPECT_FALSE(tile.IsPassable() || drawn.HasWay());
    EXPECT_TRUE(tile.IsStuckIgnored(tile.Position() + Vec2{0.1f, 0}));
    EXPECT_FALSE(tile.IsStuckIgnored(tile.Position() - Vec2{0.1f, 0}));
    field.OpenTile(tile);
    EXPECT_TRUE(tile.IsPassable() && drawn.HasWay());
    EXPECT_EQ(tile.InstalledDecoration(), &vault) << "it stands open";
}

TEST(Ground, IsClearedOnceWhateverHappensToIt)
{
    using Change = std::function<void(Field&, Tile&)>;
    // Each pair is the type to lay first and the change that must then clear what stands on it.
    const std::pair<TileType, Change> changes[] = {
        {TileType::Floor, [](Field& field, Tile& tile) { field.FlattenTile(tile); }},
        {TileType::DestroyableWall, [](Field& field, Tile& tile) { field.FlattenTile(tile); }},
        {TileType::Wall, [](Field& field, Tile& tile) { field.RemoveWall(tile); }},
        {TileType::Floor, [](Field& field, Tile& tile) { field.ChangeTile(tile, TileType::Wall); }},
        {TileType::DestroyableFloor, [](Field&, Tile& tile) { tile.Damage({.Damage = 1000}); }},
        {TileType::Floor,
         [](Field& field, Tile& tile) { field.ClearTile(tile, Field::Leaving::Refunded); }},
    };
    for (const auto& [type, change] : changes)
    {
        Ground drawn({"A00009"});
        Tile& tile = drawn.At(2, 0);
        // Laid before the barricade is installed and before anybody listens, so this first change
        // neither removes the barricade nor adds to the count.
        drawn.TheField->ChangeTile(tile, type);
        Ref<PlainBarricade> standing = &drawn.Make<PlainBarricade>({2, 0});
        tile.SetInstalledTrap(standing.Get());
        int told = 0;
        drawn.TheField->TileClearing.Add(drawn.TheField, [&](TileBase& cleared, Field::Leaving) {
            // The listener must be told while the barricade still stands. It then clears the same
            // tile again from within the call, which must neither tell it twice nor go round for
            // ever.
            EXPECT_TRUE(standing && &cleared == &tile);
            ++told;
            drawn.TheField->ClearTile(tile, Field::Leaving::Fallen); // as one that bursts may do
        });
        change(*drawn.TheField, tile);
        EXPECT_EQ(told, 1) << NameOf(type);
        EXPECT_FALSE(standing || tile.HasBarricade()) << NameOf(type);
    }
}

TEST(Ground, KeepsWalkersOutOfWallsAndClosedDoors)
{
    // Rock stands at (4, 2) and (2, 1). Tiles are 0.32 wide, so the left edge of column 2 is at
    // 0.64.
    Ground drawn({"000010", //
                  "A01009", //
                  "000000"});
    const Field& field = *drawn.TheField;
    using Doors = Field::Doors;
    const auto walk = [&](Cell from, Vec2 way, Doors doors = Doors::Closed) {
        return field.Walk(CentreOf(from), CentreOf(from) + way, false, doors);
    };
    const Vec2 beside = CentreOf(Cell{1, 1});
    EXPECT_EQ(walk({1, 1}, {0.1f, 0.1f}), beside + Vec2(0.1f, 0.1f));
    // Starts at x 0.63 and aims for 0.65, inside the wall: x is held back, but the 0.02 upwards is
    // kept.
    EXPECT_EQ(field.Walk(beside + Vec2{0.15f, 0}, beside + Vec2{0.17f, 0.02f}, false),
              beside + Vec2(0.15f, 0.02f))
        << "along the wall";
    // The goal at 1.44 is open floor in column 4, beyond the wall, so looking at the end point
    // alone would let the walker through.
    EXPECT_LT(walk({1, 1}, {0.96f, 0}).X, 2 * 0.32f) << "nor does haste carry anybody through";
    EXPECT_EQ(walk({2, 1}, {0, 0.1f}), CentreOf(Cell{2, 1}) + Vec2(0, 0.1f)) << "out of one";
    EXPECT_EQ(field.Walk({-0.1f, 0.1f}, {-0.2f, 0.1f}, false), Vec2(-0.2f, 0.1f)) << "lost outside";

    // Between two walls that touch at a corner.
    const Vec2 corner = field.CornerOf({4, 2});
    drawn.TheField->ChangeTile(drawn.At(3, 1), TileType::Wall);
    EXPECT_EQ(field.Walk(corner + Vec2{-0.01f, 0.01f}, corner + Vec2{0.01f, -0.01f}, false),
              corner + Vec2(-0.01f, 0.01f));

    auto& door = drawn.Make<PlainDecoration>({2, 0});
    door.IsOne = true;
    drawn.TheField->CloseTile(drawn.At(2, 0), door);
    // With (3, 1) now rock too, the bottom row is the only way to the finish, so this one does
    // lead through the door.
    EXPECT_TRUE(drawn.HasWay()) << "ways lead on through doors";
    EXPECT_LT(walk({1, 0}, {0.32f, 0}).X, 2 * 0.32f);
    EXPECT_FLOAT_EQ(walk({1, 0}, {0.32f, 0}, Doors::Open).X, CentreOf(Cell{2, 0}).X);
    // Asks for a path that must respect closed doors, unlike the flow field: it is empty while the
    // door stands, and has the three cells of columns 1 to 3 once it is gone.
    const auto wayThrough = [&] {
        return field.Paths().Pathfind({1, 0}, {3, 0}, false, Doors::Closed).size();
    };
    EXPECT_EQ(wayThrough(), 0u);
    door.GetObject().Destroy();
    drawn.Step();
    EXPECT_EQ(wayThrough(), 3u);
    EXPECT_FLOAT_EQ(walk({1, 0}, {0.32f, 0}).X, CentreOf(Cell{2, 0}).X);
}
