/*
 * Works out which gift the next claim brings, puts it in the hand as cards and later takes out the
 * cards that have run out. The state lies in the profile: current day, cycle, streak and time of
 * the last claim. NextClaim derives a date from it, GetRewardForDay turns the date into a reward
 * without looking at the profile, and CardsOf turns the reward into cards. Claim joins these steps
 * and is what moves the day on, so a day here counts claims, not the calendar.
 */
#include "profile/world/DailyBonusManager.h"

#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "data/world/BonusCard.h"
#include "engine/math/Random.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/world/WorldMapSession.h"

#include <array>
#include <limits>

namespace
{
using enum DailyBonusRewardType;

constexpr int DaysOfCycle = 28, DaysOfWeek = 7, DaysToUse = 3;
using Schedule = std::array<DailyBonusRewardType, DaysOfCycle>;

constexpr Schedule FirstCycle = {
    BonusGold, ConsumableTrap, BonusTrap,      SoulFragments,  BonusGold, ConsumableTrap,
    BonusTrap, SoulFragments,  BonusGold,      ConsumableTrap, BonusTrap, SoulFragments,
    BonusGold, ConsumableTrap, BonusTrap,      SoulFragments,  BonusGold, ConsumableTrap,
    BonusTrap, SoulFragments,  ConsumableTrap, BonusGold,      BonusTrap, SoulFragments,
    BonusGold, ConsumableTrap, BonusTrap,      PermanentGem};

// Days 4, 8 and so on up to 28 keep what FirstCycle gives them: fragments, and the gem on day 28.
bool IsFixed(std::size_t place) { return place % 4 == 3; }

// Later cycles are shuffled, always in the same way, and never bring a thing three times in a row.
Schedule ScheduleOf(int cycle)
{
    constexpr int Seed = 7919;
    Schedule days = FirstCycle;
    if (cycle == 1)
        return days;
    std::vector<std::size_t> free;
    for (std::size_t i = 0; i < days.size(); ++i)
        if (!IsFixed(i))
            free.push_back(i);
    // Multiplied in 64 bits, since the product would overflow an int from cycle 271182 on.
    Random random(static_cast<std::int32_t>(std::int64_t{cycle} * Seed));
    // The list holds places, not rewards, so the fixed days are never touched. Each round settles
    // the last open place by a swap with a drawn one.
    for (int left = static_cast<int>(free.size()); left > 1; --left)
        std::swap(days[free[std::size_t(left - 1)]], days[free[std::size_t(random.Next(left))]]);
    for (std::size_t i = 2; i < days.size(); ++i)
        if (!IsFixed(i) && days[i] == days[i - 1] && days[i] == days[i - 2])
            for (std::size_t other = i + 1; other < days.size(); ++other)
                if (!IsFixed(other) && days[other] != days[i])
                {
                    std::swap(days[i], days[other]);
                    break;
                }
    return days;
}

// As many as a budget pays for, that grows with each day.
int CountOfTraps(TrapType type, DailyBonusManager::Date date)
{
    // Day 3 of cycle 1 has 300 + 30 + 200 = 530: that pays for two traps at a price of 200, and
    // still gives one at a price of 1000. A trap without data or price also gives one, which
    // avoids a division by zero.
    const int budget = std::min(300 * date.Cycle + 10 * date.Day + 200, 3000);
    const TrapData* trap = DataManager::GetTrapData(type);
    return trap && trap->Price > 0 ? std::max(budget / trap->Price, 1) : 1;
}

std::vector<WorldMapCard> CardsOf(const DailyBonusRewardData& reward, int day)
{
    using enum BonusCard::Kind;
    const auto kind = reward.RewardType == ConsumableTrap  ? Reload
                      : reward.RewardType == BonusTrap     ? FreeTrap
                      : reward.RewardType == SoulFragments ? ShopGold
                                                           : Gold;
    WorldMapTileItem card = BonusCard{kind, reward.Amount, reward.TrapType}.Card();
    // Day 27 gives 30, beyond the end of the cycle. SweepExpiredCards reads such a number as a day
    // of the next cycle.
    card.ExpiresOnLoginDay = day + DaysToUse;
    // The gem card is built anew, so the expiry day set above doesn't pass to it.
    if (reward.RewardType == PermanentGem)
        card = {.SpellType = WorldMapSpellType::Gem, .IntValue = reward.Amount};
    std::vector<WorldMapCard> cards;
    // Bonus traps come as one card apiece, each its own object; any other reward is a single card.
    for (int i = reward.RewardType == BonusTrap ? reward.Amount : 1; i > 0; --i)
        cards.push_back(std::make_shared<WorldMapTileItem>(card));
    return cards;
}
} // namespace

DailyBonusRewardData DailyBonusManager::GetRewardForDay(Date date)
{
    constexpr int Gold[] = {300, 350, 400, 450}, Fragments[] = {100, 125, 150, 175}; // by week
    constexpr TrapType Traps[] = {
        TrapType::Spike,   TrapType::Push,    TrapType::Barricade, TrapType::Wind,
        TrapType::Grind,   TrapType::Bolt,    TrapType::Lightning, TrapType::Dart,
        TrapType::Inferno, TrapType::Spring,  TrapType::Tar,       TrapType::Spawner_Demon,
        TrapType::Spin,    TrapType::Harpoon, TrapType::Harvester, TrapType::Blackhole,
        TrapType::Chakram, TrapType::Axe,     TrapType::Beam,      TrapType::Arcane,
        TrapType::Chain,   TrapType::Lure,    TrapType::Poison,    TrapType::Barrage};

    const auto [day, cycle] = date;
    // Counted from 0: day 7 is in week 0, day 8 in week 1, day 28 in week 3, the last entry of the
    // tables above.
    const int week = (day - 1) / DaysOfWeek;
    DailyBonusRewardData reward = {ScheduleOf(cycle)[std::size_t(day - 1)]};
    switch (reward.RewardType)
    {
    case BonusGold:
        // Week 1 of cycle 3 gives 350 + 2 * 200 = 750. From cycle 5 on the addition stays at 800.
        reward.Amount = Gold[week] + std::min(cycle - 1, 4) * 200;
        break;
    case ConsumableTrap:
        // Day 26 gives 2 + 4 = 6 in cycle 1; in cycle 6 it would be 21 and is held at 20.
        reward.Amount = std::clamp(day / 10 + 4 + 3 * std::min(cycle - 1, 20), 1, 20);
        break;
    case BonusTrap:
        // Day 3 of cycle 1 gives (3 + 37) % 24 = 16, the Chakram. As 37 % 24 is 13, the same day
        // of the next cycle stands 13 places further on.
        reward.TrapType = Traps[std::size_t(day + 37 * std::int64_t{cycle}) % std::size(Traps)];
        reward.Amount = CountOfTraps(reward.TrapType, date);
        break;
    case PermanentGem:
        reward.Amount = std::min(cycle + 4, 20);
        break;
    case SoulFragments:
        reward.Amount = Fragments[week] + std::min(cycle - 1, 6) * 100;
        break;
    }
    return reward;
}

// A last claim that lies in the future was made by a clock that has been set back since: then it
// counts as today's.
int DailyBonusManager::DaysSinceLastClaim() const
{
    constexpr std::int64_t TicksOfDay = 24 * 60 * 60 * UtcTime::TicksPerSecond;
    const std::int64_t last = _profile.Game.DailyBonusLastClaimUtcTicks;
    // Zero stands for no claim yet. The largest int lets CanClaimToday say yes and NextClaim begin
    // at the first day.
    if (last == 0)
        return std::numeric_limits<int>::max();
    // Whole day numbers are subtracted, not times, so a claim just before midnight allows another
    // just after it.
    return static_cast<int>(std::max<std::int64_t>(_now.Ticks / TicksOfDay - last / TicksOfDay, 0));
}

bool DailyBonusManager::CanClaimToday() const { return DaysSinceLastClaim() != 0; }

DailyBonusManager::Date DailyBonusManager::NextClaim() const
{
    constexpr int LongestGap = 2; // days
    const UserGameProfile& game = _profile.Game;
    // After a claim on Monday, one on Wednesday still goes on; one on Thursday falls back to day 1
    // of cycle 1.
    if (DaysSinceLastClaim() > LongestGap)
        return {};
    if (game.DailyBonusCurrentDay >= DaysOfCycle)
        return {1, game.DailyBonusCycleNumber + 1};
    return {game.DailyBonusCurrentDay + 1, game.DailyBonusCycleNumber};
}

std::vector<WorldMapCard> DailyBonusManager::Claim()
{
    if (!CanClaimToday())
        return {};
    UserGameProfile& game = _profile.Game;
    // Must come before the fields below are written, because NextClaim reads them. They in turn
    // are set before Gain, so that they are saved with the cards.
    const Date date = NextClaim();
    game.DailyBonusStreakCount = date == Date{} ? 1 : game.DailyBonusStreakCount + 1;
    game.DailyBonusCurrentDay = date.Day;
    game.DailyBonusCycleNumber = date.Cycle;
    game.DailyBonusLastClaimUtcTicks = _now.Ticks;
    const std::vector<WorldMapCard> cards = CardsOf(GetRewardForDay(date), date.Day);
    WorldMapSession(_profile).Gain(cards);
    return cards;
}

// Cards of a cycle's last days end with the first ones of the next.
int DailyBonusManager::SweepExpiredCards()
{
    const int today = _profile.Game.DailyBonusCurrentDay;
    const auto swept = std::erase_if(_profile.Belongings().TileInventory, [&](const auto& card) {
        const int last = card->ExpiresOnLoginDay;
        // A card from day 27 has 30 and goes on day 2 of the next cycle. The upper bound of 25
        // spares it on days 26 to 28 of its own cycle, where today is already past 2.
        if (last > DaysOfCycle)
            return today >= last - DaysOfCycle && today <= DaysOfCycle - DaysToUse;
        return last > 0 && today >= last;
    });
    if (swept > 0)
        _profile.Save();
    return static_cast<int>(swept);
}
