/*
 * Checks the hexagon arithmetic behind the map in two halves: going from cell to place and back
 * with the distance between cells, and the closed loops that Outline draws around a set of cells.
 */
#include "worldmap/board/HexGrid.h"

#include "profile/parts/UserWorldProfile.h"

#include <gtest/gtest.h>

TEST(HexGrid, FindsTheHexagonAtAnyPlace)
{
    // Runs through zero both ways, so that negative, odd and even rows and columns are covered.
    for (int row = -13; row <= 13; ++row)
        for (int column = -16; column <= 16; ++column)
        {
            const Cell cell = {column, row};
            const Vec2 middle = HexGrid::PlaceOf(cell);
            EXPECT_EQ(HexGrid::CellAt(middle), cell);
            for (Cell step : UserWorldProfile::TileOffsets)
            {
                // On both sides of the edge between two neighbours.
                const Vec2 way = HexGrid::PlaceOf(step);
                EXPECT_EQ(HexGrid::CellAt(middle + way * 0.49f), cell);
                EXPECT_EQ(HexGrid::CellAt(middle + way * 0.51f), cell + step);
                EXPECT_EQ(HexGrid::Distance(cell, cell + step), 1);
            }
        }
    // The axes are skewed: {1, -1} is a single step, so {2, -2} takes two, while {2, 2} takes 2 +
    // 2 = 4.
    EXPECT_EQ(HexGrid::Distance({0, 0}, {2, -2}), 2);
    EXPECT_EQ(HexGrid::Distance({0, 0}, {2, 2}), 4);
}

TEST(HexGrid, DrawsALineAroundCellsAndOneAroundEachHole)
{
    std::vector<Cell> ring(std::begin(UserWorldProfile::TileOffsets),
                           std::end(UserWorldProfile::TileOffsets));
    struct Case
    {
        std::vector<Cell> Cells;
        std::vector<std::size_t> Corners;
    };
    // Two neighbours hide their common side: 12 - 2 = 10 corners. The ring's 36 sides lose 12 and
    // leave 24, 6 around the hole and 18 outside.
    for (const Case& one : {Case{{}, {}}, Case{{{0, 0}}, {6}}, Case{{{0, 0}, {1, 0}}, {10}},
                            Case{{{0, 0}, {5, 0}}, {6, 6}}, Case{ring, {6, 18}}})
    {
        std::vector<std::size_t> corners;
        for (const auto& loop : HexGrid::Outline(one.Cells))
            corners.push_back(loop.size());
        // The order of the loops is left open, so the counts are sorted.
        std::sort(corners.begin(), corners.end());
        EXPECT_EQ(corners, one.Corners);
    }

    // Clockwise, with the corners where three hexagons meet.
    const auto loop = HexGrid::Outline({{0, 0}})[0];
    float area = 0;
    for (std::size_t i = 0; i < 6; ++i)
        area += Cross(loop[i], loop[(i + 1) % 6]) / 2;
    // Summed this way, a clockwise loop gives a negative area, and one cell covers exactly pitch
    // by pitch.
    EXPECT_NEAR(area, -HexGrid::Pitch.X * HexGrid::Pitch.Y, 1e-5f);
}
