/*
 * Lays a run's land from 400 different seeds and checks its shape: 36 tiles around the origin, all
 * connected, none laid twice. LargestGroups measures the biggest connected patch of each tile
 * kind, and the test demands that at least two kinds besides plains reach three tiles. Both take
 * their idea of neighbours from UserWorldProfile::TileOffsets.
 */
#include "engine/core/OrderedMap.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/RunLand.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <span>

// The largest group of each kind
static OrderedMap<WorldMapTileType, int> LargestGroups(const std::vector<WorldMapTileInfo>& land)
{
    OrderedMap<WorldMapTileType, int> largest;
    for (const WorldMapTileInfo& start : land)
    {
        std::vector<Cell> group = {start.GridPos()};
        // The group grows while it is walked, so it is both the queue and the list of visited
        // cells. It has to be walked by index, because push_back may move the elements.
        for (std::size_t next = 0; next < group.size(); ++next)
            for (Cell step : UserWorldProfile::TileOffsets)
            {
                const Cell place = group[next] + step;
                const auto tile = std::ranges::find(land, place, &WorldMapTileInfo::GridPos);
                if (tile != land.end() && tile->TileType == start.TileType &&
                    std::ranges::find(group, place) == group.end())
                    group.push_back(place);
            }
        int& most = largest[start.TileType];
        most = std::max(most, static_cast<int>(group.size()));
    }
    return largest;
}

TEST(RunLand, IsOneIslandWithTwoKindsThatDoSomething)
{
    for (int seed = -200; seed < 200; ++seed)
    {
        const std::vector<WorldMapTileInfo> land = MakeRunLand(seed * 7919);
        ASSERT_EQ(land.size(), 36u);
        EXPECT_EQ(land.front().GridPos(), (Cell{0, 0}));
        for (std::size_t i = 1; i < land.size(); ++i)
        {
            const auto before = std::span(land).first(i);
            EXPECT_LE(std::abs(land[i].Col) + std::abs(land[i].Row), 4);
            // Touching any earlier tile is enough: step by step it ties every tile to the first
            // one, which makes one island.
            EXPECT_TRUE(std::ranges::any_of(before, [&](const WorldMapTileInfo& tile) {
                return std::ranges::find(UserWorldProfile::TileOffsets,
                                         land[i].GridPos() - tile.GridPos()) !=
                       std::end(UserWorldProfile::TileOffsets);
            }));
            EXPECT_FALSE(std::ranges::any_of(before, [&](const WorldMapTileInfo& tile) {
                return tile.GridPos() == land[i].GridPos();
            }));
        }
        int kinds = 0;
        for (const auto& [type, size] : LargestGroups(land))
            kinds += type != WorldMapTileType::Plains && size >= 3;
        EXPECT_GE(kinds, 2) << "seed " << seed;
    }
}
