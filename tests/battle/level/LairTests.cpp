/*
 * Tests the lair, which is put together from rooms and grows while it is played. One test turns a
 * single room and follows everything in it; the others build lairs from many seeds, draw them into
 * levels and have CheckLevel judge these. Building a field and seeking ways is left to a sample of
 * them.
 */
#include "../grid/FieldFixture.h"
#include "Ways.h"

#include "battle/level/LevelCheck.h"
#include "battle/level/RoguelikeMapBuilder.h"

#include <set>

namespace
{
FieldData LevelOfLair(const RoguelikeMapBuilder& lair) { return lair.Draw(LevelOf({"1"})); }

// Torches of a turned room still hang on walls.
void ExpectTorchesOnWalls(const FieldData& level)
{
    static constexpr Cell Walls[] = {{0, 1}, {-1, 0}, {0, -1}, {1, 0}};
    for (const DecorationData& thing : *level.Decorations)
        if (thing.Type == "Torch")
        {
            // Rotation 270, for one, picks the last entry, so the wall must be to the right.
            const Cell wall = Cell{thing.Col, thing.Row} + Walls[thing.Rotation / 90];
            EXPECT_EQ(level.At(thing.Row, thing.Col), '0');
            EXPECT_EQ(level.At(wall.Row, wall.Column), '1');
        }
}
} // namespace

TEST(RoguelikeRoom, TurnsWithAllThatStandsInIt)
{
    FieldData room;
    room.Field = {"W1<2", "0000", "11^1"}; // 4 x 3
    room.Decorations.emplace();
    DecorationData& torch = room.Decorations->emplace_back();
    torch.Type = "Torch";
    torch.Row = 1;
    torch.Col = 1;
    DecorationData& tomb = room.Decorations->emplace_back();
    tomb.Type = "Tomb";
    tomb.Row = 2;
    tomb.Col = 1;
    tomb.TargetCol = 2; // they come out to the right
    room.PrebuiltTrapDatas = {{.Row = 1, .Col = 0, .Type = TrapType::Dart},
                              {.Row = 0, .Col = 1, .FieldIndex = 1, .Type = TrapType::Dart}};
    MovingPlatformData& platform = room.MovingPlatformDatas.emplace_back();
    platform.Row = 1;
    platform.Col = 1;
    platform.Terrain = {"10"};
    platform.RouteH = {1, 0};
    platform.RouteV = {0, -1};

    // The turn is a quarter clockwise: with a width of 4, column and row (1, 1) become (1, 2),
    // that is the old row and 3 less the old column. The top row turns into the right column, and
    // tiles with a direction turn along, so '<' becomes '^'.
    const FieldData once = Turned(room);
    EXPECT_EQ(once.Field, (std::vector<std::string>{"10{", "101", ">0^", "102"}));
    const auto& things = *once.Decorations;
    EXPECT_EQ(std::tuple(things[0].Col, things[0].Row, things[0].Rotation), std::tuple(1, 2, 270));
    // The tomb covers columns 1 and 2 in rows 1 and 2 both before and after, so its corner has to
    // be found anew and only seems not to have moved.
    EXPECT_EQ(std::tuple(things[1].Col, things[1].Row), std::tuple(1, 2)); // its upper left tile
    // Offsets turn without regard to the width: 2 to the right becomes 2 down.
    EXPECT_EQ(std::tuple(things[1].TargetCol, things[1].TargetRow), std::tuple(0, -2));
    EXPECT_EQ(once.PrebuiltTrapDatas[0].Direction, Facing::Left);
    EXPECT_EQ(std::tuple(once.PrebuiltTrapDatas[1].Col, once.PrebuiltTrapDatas[1].Row),
              std::tuple(0, 0)); // on its platform
    const MovingPlatformData& turned = once.MovingPlatformDatas[0];
    EXPECT_EQ(std::tuple(turned.Col, turned.Row), std::tuple(1, 1)); // its lower left tile
    // Its two tiles lay side by side and now lie one above the other, the left one on top.
    EXPECT_EQ(turned.Terrain, (std::vector<std::string>{"1", "0"}));
    // The steps turn like offsets: right and then down becomes down and then left.
    EXPECT_EQ(turned.RouteH, (std::vector{0, -1}));
    EXPECT_EQ(turned.RouteV, (std::vector{-1, 0}));
    // Four quarter turns in all must give back the first field.
    EXPECT_EQ(Turned(Turned(Turned(once))).Field, room.Field);
}

TEST(Lair, AlwaysBeginsWithAWayThrough)
{
    std::set<std::vector<std::string>> all;
    for (int seed = 0; seed < 1000; ++seed)
    {
        SCOPED_TRACE(seed);
        // A fresh generator for each seed lets a failing lair be repeated by itself.
        Random random(seed);
        FieldData level = LevelOfLair(RoguelikeMapBuilder::BuildInitialDungeon(random));
        all.insert(level.Field);
        // CheckLevel reports a bad level by throwing, and the test then ends at the first such
        // seed.
        ASSERT_NO_THROW(CheckLevel(level));
        if (seed % 20 > 0)
            continue;
        ExpectTorchesOnWalls(level);
        const FieldFixture drawn(level);
        const Ways ways(*drawn.TheField);
        EXPECT_EQ(ways.All().size(), 2u);
        for (const Ways::Way& way : ways.All())
            EXPECT_GE(way.OnFoot.size(), 8u);
    }
    EXPECT_GT(all.size(), 200u) << "most attempts begin in another one";
}

TEST(Lair, GrowsTenTimesFromRoomToRoom)
{
    // Counts finished growths only: the break below skips the increment, while continue does not.
    int growths = 0;
    for (int seed = 0; seed < 100; ++seed)
    {
        SCOPED_TRACE(seed);
        Random random(seed);
        auto lair = RoguelikeMapBuilder::BuildInitialDungeon(random);
        for (int growth = 0; growth < 10; ++growth, ++growths)
        {
            // The old entrance has to go first, since each growth brings a new one along with its
            // room.
            lair.RemoveCurrentEntrance();
            const auto options = lair.GetExpansionOptions(random);
            if (options.empty())
                break;
            std::set<RoomSide> sides;
            for (const RoguelikeExpansionOption& option : options)
            {
                // No side may be offered twice, and each offers three different rooms.
                EXPECT_TRUE(sides.insert(option.Side).second);
                std::set<std::string> rooms;
                for (const auto& candidate : option.Candidates)
                    EXPECT_TRUE(rooms.insert(candidate.Room.Room->Name).second);
                EXPECT_EQ(rooms.size(), 3u);
            }
            const auto chosen = random.Item(options[0].Candidates);
            // The room and its entrance are both registered before the level is drawn, so that the
            // check sees a lair with a way in.
            lair.RegisterRoom(chosen.Room);
            lair.RegisterRoom(chosen.Entrance);
            FieldData level = LevelOfLair(lair);
            ASSERT_NO_THROW(CheckLevel(level));
            // Only the fifth and the tenth growth of every tenth seed are built, twenty fields at
            // most.
            if (growth % 5 < 4 || seed % 10 > 0)
                continue;
            ExpectTorchesOnWalls(level);
            const FieldFixture drawn(level);
            const Ways ways(*drawn.TheField);
            for (const Ways::Way& way : ways.All())
                EXPECT_FALSE(way.OnFoot.empty());
        }
    }
    // Of 1000 possible growths, fewer than 100 may be lost to lairs that ran out of options.
    EXPECT_GT(growths, 900);
}
