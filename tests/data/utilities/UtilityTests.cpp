/*
 * Pins down small helpers by their edge cases: rounding and reading numbers, adding up in maps,
 * finding cells, changing a list while it is walked, and taking debug commands apart. The culture
 * in use and the registered commands are kept outside the tests and outlast the one that sets
 * them.
 */
#include "data/attic/DebugCommandRegistry.h"
#include "data/attic/DelayedList.h"
#include "data/utilities/Counting.h"
#include "data/utilities/Numbers.h"
#include "data/utilities/TileGeometry.h"
#include "engine/core/Culture.h"

#include <gtest/gtest.h>

TEST(Numbers, RoundHalvesToTheEvenOne)
{
    EXPECT_EQ(Round(0.5), 0);
    EXPECT_EQ(Round(1.5), 2);
    EXPECT_EQ(Round(-2.5), -2);
    // A number too large for an int stops at its end, and NaN becomes 0; a plain cast would be
    // undefined for both.
    EXPECT_EQ(Round(1e12), INT32_MAX);
    EXPECT_EQ(Round(std::nan("")), 0);
}

TEST(Numbers, AreCutUnlessTheyNearlyReachTheNextStep)
{
    EXPECT_FLOAT_EQ(Truncate(0.29f, 1), 0.2f);
    EXPECT_FLOAT_EQ(Truncate(0.299f, 1), 0.3f);
    // Cutting goes towards zero: -1.26 becomes -1.2, where rounding down would give -1.3.
    EXPECT_FLOAT_EQ(Truncate(-1.26f, 1), -1.2f);
    EXPECT_FLOAT_EQ(Truncate(1.999f, 1), 2);
    EXPECT_FLOAT_EQ(Truncate(2.5f, 4), 2.5f);
    EXPECT_FLOAT_EQ(Truncate(1e30f, 2), 1e30f);
}

TEST(Numbers, AreReadWhateverLanguageWroteThem)
{
    EXPECT_EQ(ParseLocalizedNumber(" 1,234 "), 1234);
    // A point is taken as a group mark, not as the start of a fraction.
    EXPECT_EQ(ParseLocalizedNumber("1.234"), 1234);
    EXPECT_EQ(ParseLocalizedNumber("1 234 567"), 1234567);
    EXPECT_EQ(ParseLocalizedNumber("-12"), 12);
    // Too large for an int gives 0, the same answer as for text without digits.
    EXPECT_EQ(ParseLocalizedNumber("99999999999"), 0);
    EXPECT_EQ(ParseLocalizedNumber("gold"), 0);
    EXPECT_EQ(ParseLocalizedNumber(" \t"), 0);

    // What is written with a culture's own group marks must be read back as the same number.
    for (const Culture& culture : Culture::All())
    {
        Culture::Use(culture.Name);
        EXPECT_EQ(ParseLocalizedNumber(IntToFormattedString(1234567)), 1234567) << culture.Name;
    }
    EXPECT_EQ(FloatToFormattedString(1234.56f), "1,234.6");
    EXPECT_EQ(FloatToFormattedString(0), "0");
    EXPECT_EQ(IntToFormattedString(0), "0");
}

TEST(Counting, AddsUp)
{
    OrderedMap<std::string, std::pair<int, int>> pairs;
    // The first number of a pair adds up and the second is replaced: (3, 7) and (1, 2) make (4,
    // 2), and a plain 5 makes it (9, 2).
    AddOrIncrease(pairs, "bat", std::pair(3, 7));
    AddOrIncrease(pairs, "bat", std::pair(1, 2));
    AddOrIncrease(pairs, "bat", 5);
    EXPECT_EQ(pairs["bat"], std::pair(9, 2));

    OrderedMap<std::string, float> values;
    // A missing key starts from the default: 1 + 0.5 is 1.5, one more is 2.5, and adding the map
    // to itself doubles that to 5.
    AddValueWithDefault(values, "speed", 0.5f, 1);
    AddOrIncrease(values, "speed", 1);
    AddRange(values, values);
    EXPECT_EQ(values["speed"], 5);
}

TEST(TileGeometry, CellsAndPointsMeet)
{
    EXPECT_EQ(CellOf({0.33f, 0.95f}), (Cell{1, 2}));
    EXPECT_EQ(CellOf({-0.1f, 0.1f}), (Cell{0, 0}));
    EXPECT_EQ(CellOf(CentreOf(Cell{31, 7})), (Cell{31, 7}));
}

TEST(DelayedList, ChangesWhenItsOwnerLetsIt)
{
    std::vector<int> items = {1, 2, 1};
    DelayedList<int> list(items);
    // Changes made while walking are put off, so the loop sees the three items undisturbed. A
    // second ProcessPending finds nothing left to do.
    for (int item : list)
        if (item == 1)
            list.Remove(item), list.Add(item * 10);
    EXPECT_EQ(items, (std::vector{1, 2, 1}));
    EXPECT_FALSE(list.Contains(10));
    list.ProcessPending();
    list.ProcessPending();
    EXPECT_EQ(items, (std::vector{2, 10, 10}));

    list.Add(5);
    // Clear also drops the 5 that was still waiting, while the 6 added after it stays.
    list.Clear();
    list.Add(6);
    EXPECT_TRUE(list.Remove(77));
    list.ProcessPending();
    EXPECT_EQ(items, std::vector{6});
    EXPECT_THROW(list.RemoveAt(1), std::out_of_range);
    EXPECT_THROW(list.Insert(0, 1), std::logic_error);
}

TEST(DebugCommands, TakeWordsAndQuotes)
{
    using Words = std::vector<std::string>;
    EXPECT_EQ(DebugCommandRegistry::ParseArguments("give gold\t \"12 000\""),
              (Words{"give", "gold", "12 000"}));
    // Quotes inside a word join what they enclose to it.
    EXPECT_EQ(DebugCommandRegistry::ParseArguments("a'b c'd"), Words{"ab cd"});
    // Empty quotes give no word, and an open quote runs to the end.
    EXPECT_EQ(DebugCommandRegistry::ParseArguments(" \"\" 'it goes on"), Words{"it goes on"});
}

TEST(DebugCommands, AnswerWithATextWhateverHappens)
{
    EXPECT_EQ(DebugCommandRegistry::Execute(" \t"), "");
    EXPECT_EQ(DebugCommandRegistry::Execute("Help"),
              "Unknown command: 'help'. Type 'help' for a list of commands.");

    // Called without a word, at(0) throws, and Execute turns that into the error text expected
    // below. "12a" is no whole number, so ParseInt falls back to 5.
    DebugCommandRegistry::RegisterCommand("Spawn", [](const auto& arguments) {
        return std::to_string(DebugCommandRegistry::ParseInt(arguments.at(0), 5));
    });
    EXPECT_EQ(DebugCommandRegistry::Execute("SPAWN 3"), "3");
    EXPECT_EQ(DebugCommandRegistry::Execute("spawn 12a"), "5");
    EXPECT_TRUE(DebugCommandRegistry::Execute("spawn").starts_with("Error executing 'spawn': "));
    EXPECT_EQ(DebugCommandRegistry::GetAllCommands().at(0).Usage, "Spawn");
}
