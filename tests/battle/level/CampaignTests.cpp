#include "../grid/FieldFixture.h"

#include "battle/level/LevelSource.h"
#include "data/stages/StageData.h"
#include "data/stages/TilesetData.h"

#include <gtest/gtest.h>

using PathfindingLibrary::Blocked;
using PathfindingLibrary::Steps;

namespace
{
// How many steps a unit takes; none if it never arrives.
int WayFrom(const Field& field, const FlowField& ways, Cell cell, bool isFlying)
{
    int steps = 0;
    while (!field.GetTile(cell)->IsFinishPoint())
    {
        const auto way = ways.GetRecentFlowVector(isFlying, cell);
        if (way == Blocked || ++steps > field.Width() * field.Height())
            return 0;
        cell = cell + Steps[way];
    }
    return steps;
}
} // namespace

TEST(Campaign, LetsEverybodyArriveInEveryLevel)
{
    DataManager::Init();
    int levels = 0;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        if (!LevelSource::ReadText(stage.Level))
            continue;
        ++levels;
        SCOPED_TRACE(stage.Level);
        FieldFixture drawn(LevelSource::GetFieldData(stage.Level));
        const Field& field = *drawn.TheField;
        EXPECT_FALSE(field.Tileset().FloorTiles.empty());
        for (const auto& [index, flowField] : drawn.TheField->GetRouteInfos())
        {
            if (index >= PathfindingManager::SPECIAL_DIGGER)
                continue;
            const FlowField& ways = *field.Paths().GetFlowField(index);
            ASSERT_FALSE(ways.StartingPoints().empty());
            for (const IPathfindingTile* start : ways.StartingPoints())
            {
                const Cell cell{start->Col(), start->Row()};
                EXPECT_GE(WayFrom(field, ways, cell, false), 18);
                EXPECT_GE(WayFrom(field, ways, cell, true), 8);
            }
        }
    }
    EXPECT_GE(levels, 7);
}

// The first lessons point at these tiles.
TEST(Campaign, KeepsThePlacesThatTheLessonsSpeakOf)
{
    const FieldData first = LevelSource::GetFieldData("L1_OriginDepths");
    EXPECT_EQ(first.At(11, 16), '1');
    EXPECT_EQ(first.At(11, 14), '0');
    EXPECT_TRUE(
        std::any_of(first.Decorations->begin(), first.Decorations->end(), [](const auto& one) {
            return one.Type == "Cage" && one.Row == 6 && one.Col == 10;
        }));

    const FieldData second = LevelSource::GetFieldData("L2_RuinedPassages");
    EXPECT_EQ(second.Width(), 19);
    EXPECT_EQ(second.Height(), 17);
    FieldFixture drawn(second);
    EXPECT_TRUE(drawn.TheField->IsBlockable({8, 8})); // there is another way
    EXPECT_TRUE(drawn.At(6, 9).IsFloorTrapInstallable());
    const auto way = [&] {
        return WayFrom(*drawn.TheField, *drawn.TheField->Paths().GetFlowField(0), {1, 14}, false);
    };
    const int before = way();
    drawn.TheField->ChangeTile(drawn.At(8, 8), TileType::Wall);
    drawn.Step();
    EXPECT_GT(way(), before + 5);
}
