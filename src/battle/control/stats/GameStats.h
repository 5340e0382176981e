// What runes, sigils, relics, skills, land and buildings change in a battle: a value for every key.
// Sources add up, and none overwrites another.
#pragma once

#include "battle/control/waves/WaveConditions.h"
#include "data/types/StatTypes.h"
#include "data/types/UnitTypes.h"

#include <array>

// What is added to a stat, and the sum of that: a multiplier of 0.2 is a fifth more, {} nothing. A
// StatModifier is what such sums come to, with 1.2.
struct StatChange
{
    float Multiplier = 0, Absolute = 0;

    void Add(StatChange other)
    {
        Multiplier += other.Multiplier;
        Absolute += other.Absolute;
    }
};

// What one wave's creatures have in addition.
class WaveStats
{
public:
    void Add(StatType type, StatChange change) { _changes[type].Add(change); }
    StatChange Of(StatType type) const
    {
        const StatChange* found = _changes.Find(type);
        return found ? *found : StatChange{};
    }

    float EXPMultiplier = 1;
    int Compression = 1; // the next creature stands for so many

private:
    OrderedMap<StatType, StatChange> _changes;
};

class UserProfile;
struct BattleBonuses;
struct StageData;

// A stat as a rule names it. It must be meant in the way in which the rule reads it, or it doesn't
// compile.
template <StatUse Use> struct StatRead
{
    consteval StatRead(StatType type) : Type(type)
    {
        if (!Includes(UseOf(type), Use))
            throw "this stat is meant in another way";
    }
    StatType Type;
};
using ShareStat = StatRead<StatUse::Share>;
using AmountStat = StatRead<StatUse::Amount>;
using EitherStat = StatRead<StatUse::Either>;

class GameStats
{
public:
    // All that counts for this player on this stage: for the battle, its preview and tooltips.
    // Without a stage, what counts on all of them. Without a player nothing is changed.
    static GameStats Compute(UserProfile* profile, const StageData* stage);
    // What of it the player's levels and the size of his belt depend on, while the battle lasts.
    BattleBonuses BonusesFor(const UserProfile& profile, const StageData* stage) const;

    void Add(const StatMap& stats, float factor = 1); // keys that name no stat are passed over
    void Add(StatType type, StatChange change);
    void Add(TrapType trap, TrapStatType type, StatChange change); // Count: all traps
    void Add(UnitType unit, UnitStatType type, StatChange change); // Count: all creatures

    // Each stat is meant in one of these ways. Waves may add their own.
    StatModifier Of(EitherStat type, const WaveStats* wave = nullptr) const
    {
        return Sum(type.Type, wave);
    }
    float Factor(ShareStat type, const WaveStats* wave = nullptr) const
    {
        return Sum(type.Type, wave).Multiplier;
    }
    float Bonus(ShareStat type, const WaveStats* wave = nullptr) const
    {
        return Factor(type, wave) - 1;
    }
    float Amount(AmountStat type, const WaveStats* wave = nullptr) const
    {
        return Sum(type.Type, wave).Absolute;
    }
    int Whole(AmountStat type, const WaveStats* wave = nullptr) const
    {
        return StatModifier::RoundStat(Amount(type, wave));
    }
    bool Has(AmountStat type, const WaveStats* wave = nullptr) const
    {
        return Whole(type, wave) > 0;
    }
    StatModifier Of(TrapType trap, TrapStatType type) const;
    StatModifier Of(UnitType unit, UnitStatType type) const; // the player's own are spared

    // Who comes to every wave in addition.
    OrderedMap<UnitType, MoreUnits> AdditionalUnits;

private:
    StatModifier Sum(StatType type, const WaveStats* wave) const;

    template <class T> static constexpr auto CountOf = static_cast<std::size_t>(T::Count);

    std::array<StatChange, CountOf<StatType>> _stats{};
    // The last row is for all kinds.
    std::array<std::array<StatChange, CountOf<TrapStatType>>, CountOf<TrapType> + 1> _trapStats{};
    std::vector<std::array<StatChange, CountOf<UnitStatType>>> _unitStats{
        static_cast<std::size_t>(NoUnit) + 1};
};
