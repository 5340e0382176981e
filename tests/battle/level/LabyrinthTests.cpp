/*
 * Tests the generator of labyrinths. Maps are made from a difficulty, a seed and modifiers, then
 * compared as text, counted through or built into a field on which ways and cart tracks are
 * followed. The same text serves for the comparison with finished labyrinths and for printing new
 * ones, so both have to go through Draw.
 */
#include "../BattleFixture.h"
#include "FinishedLabyrinths.h"
#include "Ways.h"

#include "battle/decorations/rolling/MineCart.h"
#include "battle/level/LevelCheck.h"
#include "battle/level/labyrinth/Map.h"

#include <cstdlib>
#include <fmt/ranges.h>
#include <iostream>

namespace
{
// No modifiers at all, for labyrinths as they come by themselves.
const OrderedMap<std::string, float> Plain;

std::string Draw(const FieldData& level)
{
    return fmt::format("{}\n", fmt::join(level.Field, "\n"));
}

std::ptrdiff_t CountDecorations(const FieldData& level, std::string_view type)
{
    return std::ranges::count(*level.Decorations, type, &DecorationData::Type);
}
} // namespace

TEST(Labyrinth, IsTheSameForTheSameSeed)
{
    for (int i = 0; const char* finished : FinishedLabyrinths)
    {
        // The first has difficulty 1 and seed 100, the fourth 7 and 103. The position in the list
        // is thus part of the expectation, and new drawings belong at the end.
        const int difficulty = 1 + 2 * i, seed = 100 + i;
        ++i;
        EXPECT_EQ(Draw(Map::GenerateRandomMap(difficulty, seed, Plain)),
                  std::string(finished).substr(1))
            << "Players know this one. If all are to change, DRAW_LABYRINTHS=10 prints the new "
               "ones";
    }
}

TEST(Labyrinth, LeadsEverybodyFromEveryGateToThePortal)
{
    for (int seed = 0; seed < 1000; ++seed)
    {
        SCOPED_TRACE(seed);
        // A level that fails the generator's own check throws, which fails the test, so all seeds
        // are tried but only every twentieth is built into a field, fifty in all.
        FieldData level = Map::GenerateRandomMap(1 + seed % 20, seed, Plain); // it has been checked
        if (seed % 20 > 0)
            continue;
        FieldFixture drawn(level);
        const Ways ways(*drawn.TheField);
        ASSERT_GE(ways.All().size(), level.Routes.size());
        for (const Ways::Way& way : ways.All())
        {
            EXPECT_GE(way.OnFoot.size(), 18u); // it may go across corners
            EXPECT_FALSE(way.OnWings.empty());
        }
    }
}

TEST(Labyrinth, HasWhatAMapTokenPromises)
{
    OrderedMap<std::string, float> modifiers;
    // The first pair gives the list its type, and the others are converted to it.
    for (auto [name, value] : {std::pair("MapWidth", 26.f),
                               {"MapHeight", 20.f},
                               {"AdditionalTreasure", 2.f},
                               {"AdditionalTomb", 1.f},
                               {"AdditionalVault", 1.f},
                               {"AdditionalStartingGold", 300.f}})
        modifiers[name] = value;
    for (int seed = 0; seed < 20; ++seed)
    {
        const FieldData level = Map::GenerateRandomMap(1, seed, modifiers);
        // The counts are exact, so a labyrinth of difficulty 1 may bring none of these by itself.
        EXPECT_EQ(CountDecorations(level, "Treasure"), 2);
        EXPECT_EQ(CountDecorations(level, "Tomb"), 1);
        EXPECT_EQ(CountDecorations(level, "Vault"), 1);
        EXPECT_EQ(level.StartGold, 300);
        EXPECT_LE(level.Width(), 26 + 8);
    }
    // The size from above must go too, or it would still apply to the map without a portal.
    modifiers.Clear();
    modifiers["isPortalless"] = 1;
    const FieldData open = Map::GenerateRandomMap(4, 7, modifiers);
    EXPECT_EQ(Draw(open).find('9'), std::string::npos);
    modifiers["MapWidth"] = modifiers["MapHeight"] = 5; // no room for seven rooms
    EXPECT_THROW(Map::GenerateRandomMap(4, 7, modifiers), LevelError);
}

// Pictures for whoever draws rooms.
TEST(Labyrinth, CanBeLookedAt)
{
    const char* count = std::getenv("DRAW_LABYRINTHS");
    // Without the variable nothing is drawn. The first ten have the difficulties and seeds of the
    // finished ones; the eleventh begins again at difficulty 1, with seed 110.
    for (int i = 0; count && i < std::atoi(count); ++i)
        std::cout << "\n" << Draw(Map::GenerateRandomMap(1 + 2 * i % 20, 100 + i, Plain));
}

// Nearly every labyrinth has a place for one, and its carts come to the other end.
TEST(Labyrinth, GetsItsMineTrack)
{
    OrderedMap<std::string, float> modifiers;
    modifiers["AdditionalTrack"] = 1;
    constexpr int All = 60, Few = 6;
    int missing = 0;
    for (int seed = 0; seed < All; ++seed)
    {
        SCOPED_TRACE(seed);
        const FieldData level = Map::GenerateRandomMap(1 + seed % 10, seed, modifiers);
        // Adds one for a labyrinth without rails, for which the loop below has nothing to check.
        // Five of the sixty may lack them.
        missing += level.Rails.empty();
        const BattleFixture battle(level);
        for (const RailData& rail : level.Rails)
            EXPECT_EQ(MineCart::CalcCartRoute(*Field::Instance(),
                                              battle.At({rail.StartCol, rail.StartRow}))
                          .back()
                          ->GetCell(),
                      (Cell{rail.EndCol, rail.EndRow}));
    }
    EXPECT_LT(missing, Few);
}
