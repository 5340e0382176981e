/*
 * Draws small levels as rows of characters and checks the doors that FindDoors reads from them,
 * then builds a field from such a drawing to see where the door object ends up. An expected door
 * is a cell, a length in cells, a direction and the shift of its middle from that cell's centre.
 * The last string of a drawing is row 0.
 */
#include "FieldFixture.h"

#include "battle/grid/DoorPlace.h"
#include "battle/grid/ProxyHittableObject.h"

#include <gtest/gtest.h>

TEST(Doors, StandWhereTheDrawingPutsThem)
{
    using Doors = std::vector<DoorPlace>;
    // A run of three is split by its kind: 14441 gives a double door at column 1 and a single one
    // at column 3, while ^^^ gives two double doors that share column 1.
    const struct
    {
        std::vector<std::string> Rows;
        Doors Expected;
    } cases[] = {
        {{"1^1"}, {{{1, 0}, 1, 0, {}}}},
        {{"1VV1"}, {{{1, 0}, 2, 2, {0.16f, 0}}}},
        {{"^^^"}, {{{0, 0}, 2, 0, {0.16f, 0}}, {{1, 0}, 2, 0, {0.16f, 0}}}},
        {{"<", "<"}, {{{0, 0}, 2, 1, {0, 0.16f}}}},  // between the two,
        {{">", ">"}, {{{0, 1}, 2, 3, {0, -0.16f}}}}, // and so is this
        {{"010", "040", "0@0"}, {{{1, 1}, 1, 1, {}}}},
        {{"000", "141", "000"}, {{{1, 1}, 1, 0, {}}}},
        {{"1441"}, {{{1, 0}, 2, 0, {0.16f, 0}}}},
        {{"4", "4"}, {{{0, 0}, 2, 1, {0, 0.16f}}}},
        {{"141", "141"}, {{{1, 0}, 1, 0, {}}, {{1, 1}, 1, 0, {}}}}, // one behind the other
        {{"1441", "1441"}, {{{1, 0}, 2, 0, {0.16f, 0}}, {{1, 1}, 2, 0, {0.16f, 0}}}},
        {{"14441"}, {{{1, 0}, 2, 0, {0.16f, 0}}, {{3, 0}, 1, 0, {}}}},
    };
    for (const auto& [rows, expected] : cases)
        EXPECT_EQ(FindDoors(LevelOf(rows)), expected) << rows[0];

    const DoorPlace down{{2, 1}, 2, 3, {0, -0.16f}}, across{{2, 1}, 2, 0, {0.16f, 0}};
    EXPECT_EQ(down.Cells(), (std::vector<Cell>{{2, 1}, {2, 0}}));
    EXPECT_EQ(across.Cells(), (std::vector<Cell>{{2, 1}, {3, 1}}));
}

TEST(Doors, AreMadeFromTheTemplateOfTheirSize)
{
    Template::SetFolders({Resources::Root() / "templates"});
    Template::Add("Object_Door_2", R"({ "components": { "ProxyHittableObject": {} } })");
    DataManager::Init();
    World world;
    auto& field = world.Battle().AddChild("Field").Add<Field>();
    field.Init(LevelOf({"A0>09", "00>00"}));
    const auto* door = field.ParentOfDecorations().GetInChildren<ProxyHittableObject>();
    ASSERT_TRUE(door);
    // The door starts in row 1, whose centre is at 0.48, and its shift of -0.16 puts it on the
    // edge between the rows.
    EXPECT_NEAR(door->Position().Y, 0.32f, 1e-5f);
    EXPECT_NEAR(std::abs(door->GetTransform().Rotation()), 90, 1e-3f);
}
