/*
 * Keeps running sums of changes to battle, trap and creature stats and turns them into modifiers
 * when asked. Each change ends in one table cell, as a multiplier or an absolute amount, and
 * sources may come in any order. Reading adds 1 to the summed multipliers, so an untouched battle
 * or trap stat comes out as 1 and 0.
 */
#include "battle/control/stats/GameStats.h"

#include "data/Creatures.h"
#include "data/units/EnemyData.h"

// The factor scales the value before it is added: a multiplier of 0.1 with a factor of 3 adds 0.3.
void GameStats::Add(const StatMap& stats, float factor)
{
    for (const auto& [name, value] : stats)
    {
        const std::optional<StatKey> key = StatKey::Parse(name);
        if (!key)
            continue;
        const float amount = value * factor;
        const StatChange change = key->IsMultiplier ? StatChange{amount, 0} : StatChange{0, amount};
        switch (key->Whose)
        {
        case StatKey::Of::Battle:
            Add(key->Stat, change);
            break;
        case StatKey::Of::Trap:
            Add(key->Trap, key->TrapStat, change);
            break;
        case StatKey::Of::Unit:
            Add(key->Unit, key->UnitStat, change);
            break;
        }
    }
}

void GameStats::Add(StatType type, StatChange change)
{
    _stats[static_cast<std::size_t>(type)].Add(change);
}

void GameStats::Add(TrapType trap, TrapStatType type, StatChange change)
{
    _trapStats[static_cast<std::size_t>(trap)][static_cast<std::size_t>(type)].Add(change);
}

void GameStats::Add(UnitType unit, UnitStatType type, StatChange change)
{
    _unitStats[static_cast<std::size_t>(unit)][static_cast<std::size_t>(type)].Add(change);
}

StatModifier GameStats::Sum(StatType type, const WaveStats* wave) const
{
    const StatChange& sum = _stats[static_cast<std::size_t>(type)];
    const StatChange more = wave ? wave->Of(type) : StatChange{};
    return {1 + sum.Multiplier + more.Multiplier, sum.Absolute + more.Absolute};
}

template <class Table, class Kind, class Stat>
static StatModifier SumOf(const Table& table, Kind kind, Stat type)
{
    const auto& all = table.back()[static_cast<std::size_t>(type)];
    StatModifier sum = {1 + all.Multiplier, all.Absolute};
    // Count asks for the shared row alone. With 0.2 for all kinds and 0.1 for this one, the
    // multiplier is 1.3.
    if (kind != Kind::Count)
    {
        const auto& own = table[static_cast<std::size_t>(kind)][static_cast<std::size_t>(type)];
        sum.Multiplier += own.Multiplier;
        sum.Absolute += own.Absolute;
    }
    return sum;
}

StatModifier GameStats::Of(TrapType trap, TrapStatType type) const
{
    return SumOf(_trapStats, trap, type);
}

StatModifier GameStats::Of(UnitType unit, UnitStatType type) const
{
    // NoUnit is tested first because it stands for all creatures and has no kind to look up.
    if (unit != NoUnit && EnemyData::Of(unit).IsPlayersOwn)
        return {};
    return SumOf(_unitStats, unit, type);
}
