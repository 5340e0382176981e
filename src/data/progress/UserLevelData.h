// The levels of players, from 1 to 50 and on as a conqueror, and those of the runs.
#pragma once

#include <cstdint>
#include <vector>

class Fields;

struct UserLevelData
{
    int SlotCount = 0, SigilCount = 0; // the only ones that stand in the table
    std::int64_t EXPToNextLevel = 0;
    int GemBonus = 0;
    int ConquerorSkillPoint = 0;
    bool UnlockRunes = false, UnlockEndless = false;

    static UserLevelData OfPlayer(int level);
    static UserLevelData OfRun(int level);
    static void Describe(Fields& field);
};

// All levels in a row, and how much experience leads up to each.
class LevelTable
{
public:
    LevelTable() = default;
    LevelTable(int firstLevel, std::vector<UserLevelData> levels);

    int First() const { return _first; }
    int Last() const { return _first + static_cast<int>(_levels.size()) - 1; }
    const UserLevelData* Find(int level) const; // none outside the table

    // The experience of the levels below this one, within the table.
    std::int64_t SumBefore(int level) const;

    // The first level, counted from a level on, whose experience is not yet reached; the last one
    // when all is passed.
    int LevelAt(std::int64_t exp, int from) const;

private:
    int _first = 0;
    std::vector<UserLevelData> _levels;
    std::vector<std::int64_t> _sums; // before each level, and after all
};
