/*
 * Checks the daily bonus from the claim to the end of its cards. Each claim and sweep builds a new
 * DailyBonusManager from Player and a moment made by At, so whatever has to last from one day to
 * the next must be in Player. The tests set the last claim, the day and the cycle there by hand,
 * claim once and compare what the manager left behind.
 */
#include "SlotsInUse.h"

#include "profile/world/DailyBonusManager.h"

namespace
{
constexpr std::int64_t TicksOfDay = 24 * 60 * 60 * UtcTime::TicksPerSecond;
constexpr std::int64_t Today = 739'000;

UtcTime At(std::int64_t day) { return {day * TicksOfDay + TicksOfDay / 3}; }
} // namespace

class DailyBonus : public Slots
{
protected:
    UserProfile Player{-1};

    std::size_t Claim(std::int64_t day)
    {
        return DailyBonusManager(Player, At(day)).Claim().size();
    }
};

TEST_F(DailyBonus, ComesOnceADayAndForgivesOne)
{
    struct Case
    {
        int Day, Cycle, Gap;
        DailyBonusManager::Date Next;
        int Streak;
    };
    // A gap of 2, with one day missed, still leads from day 3 to day 4 and from a streak of 7 to
    // 8, while a gap of 3 starts again at day 1 of cycle 1. Day 28 is followed by day 1 of the
    // next cycle.
    for (const Case& is : {Case{3, 1, 1, {4, 1}, 8}, Case{3, 1, 2, {4, 1}, 8},
                           Case{3, 1, 3, {1, 1}, 1}, Case{28, 3, 1, {1, 4}, 8}})
    {
        Player.Game.DailyBonusLastClaimUtcTicks = At(Today - is.Gap).Ticks;
        Player.Game.DailyBonusCurrentDay = is.Day;
        Player.Game.DailyBonusCycleNumber = is.Cycle;
        Player.Game.DailyBonusStreakCount = 7;
        EXPECT_GE(Claim(Today), 1u);
        EXPECT_EQ(Player.Game.DailyBonusCurrentDay, is.Next.Day) << is.Gap;
        EXPECT_EQ(Player.Game.DailyBonusCycleNumber, is.Next.Cycle) << is.Gap;
        EXPECT_EQ(Player.Game.DailyBonusStreakCount, is.Streak) << is.Gap;
        EXPECT_EQ(Claim(Today), 0u);
        EXPECT_EQ(Claim(Today - 5), 0u) << "the clock was set back";
    }
}

TEST_F(DailyBonus, BringsWhatItsDaySays)
{
    using enum DailyBonusRewardType;
    const auto of = [](int day, int cycle) {
        return DailyBonusManager::GetRewardForDay({day, cycle});
    };
    EXPECT_EQ(of(1, 1).Amount, 300);
    EXPECT_EQ(of(2, 1).Amount, 4);
    EXPECT_EQ(of(28, 7).Amount, 11);
    for (int cycle = 1; cycle < 30; ++cycle)
        for (int day = 1; day <= 28; ++day)
        {
            EXPECT_GT(of(day, cycle).Amount, 0);
            const bool isGem = day == 28;
            // Reads as an implication: a day that 4 doesn't divide passes whatever it brings.
            EXPECT_TRUE(day % 4 != 0 ||
                        of(day, cycle).RewardType == (isGem ? PermanentGem : SoulFragments));
        }
}

TEST_F(DailyBonus, CardsEndAfterThreeDays)
{
    auto& hand = Player.Belongings().TileInventory;
    for (const int first : {1, 27})
    {
        hand.clear();
        Player.Game.DailyBonusCurrentDay = first - 1;
        Player.Game.DailyBonusLastClaimUtcTicks = At(Today - 1).Ticks;
        Claim(Today);
        const auto given = hand.size();
        ASSERT_GE(given, 1u);
        for (int later = 1; later <= 3; ++later)
        {
            EXPECT_EQ(std::ranges::count(hand, first + 3,
                                         [](const auto& card) { return card->ExpiresOnLoginDay; }),
                      std::ssize(hand) > 0 ? std::int64_t(given) : 0);
            // For 27 the days go on as 28, 1, 2, but its cards keep 30 as their last day, so the
            // sweep on day 2 has to look past the end of the cycle.
            Player.Game.DailyBonusCurrentDay = (first + later - 1) % 28 + 1;
            EXPECT_EQ(DailyBonusManager(Player, At(Today + later)).SweepExpiredCards(),
                      later == 3 ? int(given) : 0)
                << first << " + " << later;
        }
    }
}
