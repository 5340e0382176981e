/*
 * Works out trap prices from a small hand-written table, so that balancing the real one cannot
 * change the expected numbers. The fixture writes the table and loads it, then a test alters the
 * circumstances in At and asks for a price again. Changes to At add up within a test, so the order
 * of its lines matters, but each test starts with a fresh fixture.
 */
#include "TablesInUse.h"
#include "data/traps/TrapPrices.h"

using namespace TrapPrices;

namespace
{
// A table of one trap for the prices below.
class Prices : public testing::Test
{
protected:
    Prices()
    {
        // Tier 2 is left out on purpose of the table, since a test below asks for it and expects
        // an exception.
        Tables.Write("Trap/TrapData_Spike", R"({"price": 265, "charms": [{"priceChange": -25}],
            "tiers": {"1": {"price": 101}, "3": {"price": 500, "isUltimate": true}},
            "traits": {"1": [{"price": 100}], "3": [{"price": 300, "isUltimate": true}]}})");
        Tables.Write("Trap/TrapData_Barricade", R"({"price": 400})");
        // The same key carries two meanings: 0.02 is a share of the price, 30 is an amount of
        // gold.
        Tables.Write("UpgradeData", R"({"Spike": {"values": {"goldBonusPerLevel": 0.02}},
                                        "Barricade": {"values": {"goldBonusPerLevel": 30}}})");
        // Has to follow the writes, as this is what loads the tables.
        DataManager::Init();
    }

    OtherTables Tables;
    // Without a battle a trap costs 0, so the tests need this set.
    PriceCircumstances At = {.IsInBattle = true};
};
} // namespace

TEST_F(Prices, FallWithMasteryByAShareOrByGold)
{
    // Mastery counts from level 1, so level 6 is five steps: 5 x 0.02 takes a tenth off Spike, 5 x
    // 30 takes 150 gold off Barricade.
    At.UpgradeLevel = 6;
    EXPECT_FLOAT_EQ(GetTrapPriceMultiplier(TrapType::Spike, At), 0.9f);
    EXPECT_EQ(GetTrapPriceBonus(TrapType::Spike, At), 0);
    EXPECT_EQ(GetTrapPriceBonus(TrapType::Barricade, At), 150);
    At.UpgradeLevel = 11;
    // Ten steps of 30 would make 300, but the bonus ends at 250, leaving 150 of the 400.
    EXPECT_EQ(GetTrapPriceBonus(TrapType::Barricade, At), 250);
    EXPECT_EQ(GetTrapPrice(TrapType::Barricade, false, At), 150);
}

TEST_F(Prices, RoundToTheEvenNeighbourAndNeverFallBelowTheLeast)
{
    At.InstallCostBonusMultiplier = 0.5f;
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 132); // 132.5
    At.ActiveCharm = 0;
    // The charm comes after the multiplier and its rounding: 132 - 25. Taken off first it would
    // give 120.
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 107);
    At.InstallCostBonusAbsolute = -100;
    // 107 - 100 would leave 7, so the least price of 50 applies.
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 50);
}

TEST_F(Prices, RiseWithEveryTrapOfTheKindBeyondTheThreshold)
{
    At.TrapCountThreshold = 5;
    At.TrapCount = 4;
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 265);
    // Reaching the threshold already counts as one step.
    At.TrapCount = 5;
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 265 + 26); // a tenth, 26.5
    At.TrapCount = 8;
    // Four steps, for 5, 6, 7 and 8. The sum is rounded and not the step: 4 x 26.5 is 106, where 4
    // x 26 would be 104.
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 265 + 106);
    At.MultipleTrapPenalty.Multiplier = 2;
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, At), 265 + 212);
}

TEST_F(Prices, OfABarricadeAreWaivedWhileTheBattleHasFreeOnes)
{
    At.FreeBarricadeCount = 1;
    EXPECT_EQ(GetTrapPrice(TrapType::Barricade, false, At), 0);
    // With true as second argument the free barricade is not used and the full price returns.
    EXPECT_EQ(GetTrapPrice(TrapType::Barricade, true, At), 400);
    EXPECT_EQ(GetTrapPrice(TrapType::Spike, false, {}), 0); // there is no battle
}

TEST_F(Prices, DoubleForEachUltimateTrapOfTheKind)
{
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, 3, At), 500);
    At.UltimateTrapCount = 2;
    At.UltimateTrapLimit = 2;
    // Doubled twice: 300 x 2 x 2.
    EXPECT_EQ(GetTrapTraitPrice(TrapType::Spike, 3, 0, 0, At), 1200);
    At.AdditionalUltimateUpgradeCost = 5000;
    // The additional cost is added after the doubling, so it is not doubled itself.
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, 3, At), 2000 + 5000);
    At.UltimateTrapCount = 1000; // no price overflows
    EXPECT_GT(GetTrapUpgradePrice(TrapType::Spike, 3, At), 100000000);

    // Tier 1 is not ultimate, so neither the doubling nor the additional cost touches it.
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, 1, At), 101);
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, -1, At), 0);
    EXPECT_THROW(GetTrapUpgradePrice(TrapType::Spike, 2, At), std::out_of_range);
    // Tier 1 has a single trait, so index 1 is out of range.
    EXPECT_THROW(GetTrapTraitPrice(TrapType::Spike, 1, 1, 0, At), std::out_of_range);
}

TEST_F(Prices, OfUpgradesGrowFirstForAllAndThenForUltimateOnes)
{
    At.UpgradeCost = {1, 100};
    At.UltimateUpgradeCost = {2, 0};
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, 1, At), 201);
    // The general cost comes first, then the ultimate one: (500 + 100) x 2. The other way round
    // would give 1100.
    EXPECT_EQ(GetTrapUpgradePrice(TrapType::Spike, 3, At), 1200);
}

TEST_F(Prices, OfTraitsFallWithSeasonedParts)
{
    At.SeasonedPartsCount = 2;
    EXPECT_EQ(GetTrapTraitPrice(TrapType::Spike, 1, 0, 3, At), 40);
    At.SeasonedPartsCount = 5;
    EXPECT_EQ(GetTrapTraitPrice(TrapType::Spike, 1, 0, 3, At), 25);
    // With 0 as last argument even five parts take nothing off, so the two work only together.
    EXPECT_EQ(GetTrapTraitPrice(TrapType::Spike, 1, 0, 0, At), 100);
    At.FreeTier1Upgrade = true;
    // A free upgrade really costs 0; no least price is applied to it.
    EXPECT_EQ(GetTrapTraitPrice(TrapType::Spike, 1, 0, 0, At), 0);
}
