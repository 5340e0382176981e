// A gift for each day, by universal time, on which the player comes. They go round in cycles of 28;
// who stays away for more than two days begins anew.
#pragma once

#include "data/types/TrapTypes.h"
#include "profile/UtcTime.h"
#include "profile/world/WorldMapRecords.h"

#include <vector>

class UserProfile;

ENUM(DailyBonusRewardType, BonusGold, ConsumableTrap, BonusTrap, PermanentGem, SoulFragments);

struct DailyBonusRewardData
{
    DailyBonusRewardType RewardType = DailyBonusRewardType::BonusGold;
    int Amount = 0; // of gold, gems, fragments, or of things
    ::TrapType TrapType = ::TrapType::Spike;
};

class DailyBonusManager
{
public:
    explicit DailyBonusManager(UserProfile& profile, UtcTime now = UtcTime::Now())
        : _profile(profile), _now(now)
    {}

    bool CanClaimToday() const;
    std::vector<WorldMapCard> Claim(); // they are in the hand, and all is saved; empty: not today
    int SweepExpiredCards();           // out of the hand; how many those were

    struct Date
    {
        int Day = 1, Cycle = 1;
        bool operator==(const Date&) const = default;
    };
    Date NextClaim() const;                                 // if it is made now
    static DailyBonusRewardData GetRewardForDay(Date date); // days from 1 to 28, cycles from 1

private:
    int DaysSinceLastClaim() const;

    UserProfile& _profile;
    UtcTime _now;
};
