/*
 * Computes what player and run levels cost and grant, and sums the costs so that levels and
 * experience can be turned into each other. OfPlayer and OfRun leave the two counts at 0, as those
 * are read from the table.
 */
#include "data/progress/UserLevelData.h"

#include "data/GameConstants.h"
#include "engine/core/Fields.h"

#include <algorithm>

void UserLevelData::Describe(Fields& field)
{
    field("slotCount", &UserLevelData::SlotCount);
    field("sigilCount", &UserLevelData::SigilCount);
}

UserLevelData UserLevelData::OfPlayer(int level)
{
    // 64 bits keep the cube and the products from overflowing.
    const std::int64_t l = level;
    UserLevelData data;
    if (level < GameConstants::MaxLevel)
    {
        // The whole divisions shape the curve, and the last one cuts the result to hundreds: level
        // 10 gives 3000 + 77000 + 100 = 80100.
        data.EXPToNextLevel =
            (300 * (l * l / 10) + 8000 * l - 3000 + 10 * (l * l * l / 100)) / 100 * 100;
        data.GemBonus = level == 1 ? 0 : level;
    }
    else
    {
        data.EXPToNextLevel = 100 * ((l - 49) * (l - 49) / 10) + 6300 * l - 309000;
        data.ConquerorSkillPoint = 1;
    }
    data.UnlockRunes = level == GameConstants::RuneDropUnlockLevel;
    data.UnlockEndless = level == GameConstants::EndlessModeUnlockLevel;
    return data;
}

UserLevelData UserLevelData::OfRun(int level)
{
    UserLevelData data;
    // Cut to hundreds: level 2 gives 16005, so 16000.
    data.EXPToNextLevel = (505 * std::int64_t{level} + 14995) / 100 * 100;
    data.ConquerorSkillPoint = 1;
    return data;
}

LevelTable::LevelTable(int firstLevel, std::vector<UserLevelData> levels)
    : _first(firstLevel), _levels(std::move(levels))
{
    _sums.reserve(_levels.size() + 1);
    _sums.push_back(0);
    for (const UserLevelData& level : _levels)
        _sums.push_back(_sums.back() + level.EXPToNextLevel);
}

const UserLevelData* LevelTable::Find(int level) const
{
    return level >= First() && level <= Last() ? &_levels[level - _first] : nullptr;
}

std::int64_t LevelTable::SumBefore(int level) const
{
    // Levels outside the table are clamped; one past the last gives the total.
    return _sums.empty() ? 0 : _sums[std::clamp(level, First(), Last() + 1) - _first];
}

int LevelTable::LevelAt(std::int64_t exp, int from) const
{
    const auto begin = _sums.begin() + (from - _first);
    // exp counts from the start of the level from, which must be in the table. With costs of 100
    // and 200 from level 1, the sums are 0, 100 and 300; exp 100 finds 300, and 1 + 2 - 1 gives
    // level 2, so reaching a sum exactly passes the level.
    const auto passed = std::upper_bound(begin + 1, _sums.end(), exp + *begin);
    return std::min(Last(), from + static_cast<int>(passed - begin) - 1);
}
