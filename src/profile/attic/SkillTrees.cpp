/*
 * Keeps the bought levels of the skills in three trees and derives the rest from them: the level a
 * battle takes, the points spent, whether a skill may be learnt and whether it is shown. PlaceOf
 * turns a SkillType into a tree and an index, and the overloads then work on that pair.
 * InitSkillMasteryRevealState fills the reveal flags in _revealed; from then on they can be asked
 * for and changed, and they are copied into the slot where RevealStorage finds room.
 */
#include "profile/attic/SkillTrees.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "engine/core/Contains.h"
#include "profile/SumOfPrices.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"

#include <algorithm>

namespace
{
constexpr std::array Trees = {SkillTreeType::Brute, SkillTreeType::Elite, SkillTreeType::Greed};
constexpr int SkillCount = GameConstants::SkillCountPerTree;
constexpr int AllSkills = (1 << SkillCount) - 1;

struct Place
{
    SkillTreeType Tree;
    int Index; // from 1
};
// SkillType numbers run through one tree after the other, SkillCount to each. With a count of n,
// number n + 2 gives tree 1 and index 3. A negative number, or one from None upwards, is no skill.
std::optional<Place> PlaceOf(SkillType type)
{
    const int number = static_cast<int>(type);
    if (number < 0 || type >= SkillType::None)
        return std::nullopt;
    return Place{static_cast<SkillTreeType>(number / SkillCount), number % SkillCount + 1};
}
} // namespace

void SkillTrees::ResetSkillTrees()
{
    for (SkillTreeType tree : Trees)
        SkillMasteryLevel[tree].assign(LevelsPerTree, 0);
}

int SkillTrees::GetRealSkillLevel(SkillTreeType type, int index) const
{
    const auto* levels = SkillMasteryLevel.Find(type);
    return levels && index >= 0 && index < std::ssize(*levels)
               ? (*levels)[static_cast<std::size_t>(index)]
               : 0;
}
int SkillTrees::GetRealSkillLevel(SkillType type) const
{
    const auto place = PlaceOf(type);
    return place ? GetRealSkillLevel(place->Tree, place->Index) : 0;
}

int SkillTrees::GetSkillLevel(SkillTreeType type, int index) const
{
    const int level = GetRealSkillLevel(type, index);
    if (level <= 0)
        return level;
    // The bonus of the tree goes to learnt skills alone; one at 0 has returned above. Bought 3
    // with a bonus of 2 makes 5, and a MaxLevel of 4 brings it back to 4. A MaxLevel of 0 sets no
    // cap.
    const int raised = level + Slot().Bonuses.SkillLevelBonus[static_cast<std::size_t>(type)];
    const SkillData* data = DataManager::GetSkillData(type, index);
    return data && data->MaxLevel > 0 ? std::min(raised, data->MaxLevel) : raised;
}
int SkillTrees::GetSkillLevel(SkillType type) const
{
    const auto place = PlaceOf(type);
    return place ? GetSkillLevel(place->Tree, place->Index) : 0;
}

void SkillTrees::SetSkillLevel(SkillTreeType type, int index, int value)
{
    if (!Contains(Trees, type) || index < 0 || index >= static_cast<int>(LevelsPerTree))
        return;
    auto& levels = SkillMasteryLevel[type];
    // A list that is too short grows to full length before the write; a longer one keeps its
    // length.
    levels.resize(std::max(levels.size(), LevelsPerTree));
    levels[static_cast<std::size_t>(index)] = value;
}
void SkillTrees::SetSkillLevel(SkillType type, int value)
{
    if (const auto place = PlaceOf(type))
        SetSkillLevel(place->Tree, place->Index, value);
}

int SkillTrees::GetTotalSkillLevelInSkillTree(SkillTreeType type) const
{
    int sum = 0;
    for (int index = 1; index <= SkillCount; ++index)
        sum += GetRealSkillLevel(type, index);
    return sum;
}

// The price belongs to the level that is reached, so the step from 0 asks for GetPrice(1). Bought
// levels count here, without bonuses.
int SkillTrees::CalcSpentSkillPoint() const
{
    int points = 0;
    for (SkillTreeType tree : Trees)
        for (int index = 1; index <= SkillCount; ++index)
            points += SumOfPrices(0, GetRealSkillLevel(tree, index),
                                  [](int from) { return SkillData::GetPrice(from + 1); });
    return points;
}

void SkillTrees::ResetSkillTree(SkillTreeType type)
{
    // begin() + 1 spares the free place and needs at least one element, hence the test for an
    // empty list.
    if (auto* levels = SkillMasteryLevel.Find(type); levels && !levels->empty())
        std::fill(levels->begin() + 1, levels->end(), 0);
}

bool SkillTrees::CheckSkillPrerequisites(SkillTreeType type, int index) const
{
    const SkillData* data = DataManager::GetSkillData(type, index);
    const auto isLearnt = [this](SkillType skill) {
        return skill == SkillType::None || GetRealSkillLevel(skill) > 0;
    };
    // A prerequisite of None counts as learnt. Bought levels are asked for, so a bonus alone opens
    // no skill.
    return data &&
           GetTotalSkillLevelInSkillTree(data->TreeType) >= data->GetRequiredTreeSkillPoints() &&
           isLearnt(data->PrerequisiteSkillType1) && isLearnt(data->PrerequisiteSkillType2);
}

// What was revealed is kept among the upgrade levels of three parts of circuits, which are no traps
// and have no levels. Should one become a trap, the flags are made anew each time.
int* SkillTrees::RevealStorage(SkillTreeType type) const
{
    // The number of the tree is added to Circuit_Wire, so the order of the parts in TrapType must
    // not change, or the flags of a tree would be looked for under another part.
    const auto part =
        static_cast<TrapType>(static_cast<int>(TrapType::Circuit_Wire) + static_cast<int>(type));
    return DataManager::GetTrapData(part) ? nullptr : &Slot().Game.PermanentBonusUpgradeLevel[part];
}

void SkillTrees::InitSkillMasteryRevealState()
{
    if (_revealed)
        return;
    _revealed.emplace();
    const UserGameProfile& game = Slot().Game;
    const int points = game.Level() + game.PermanentBonusSkillPoint;
    for (SkillTreeType tree : Trees)
    {
        int& flags = (*_revealed)[static_cast<std::size_t>(tree)];
        int* stored = RevealStorage(tree);
        // A stored 0 means that nothing was noted yet, so the flags are worked out below. Another
        // value is taken as it is.
        if (stored && *stored != 0)
        {
            flags = *stored;
            continue;
        }
        for (int index = 1; index <= SkillCount; ++index)
        {
            const SkillData* data = DataManager::GetSkillData(tree, index);
            // The player's level and bonus points are compared here, not what was spent in the
            // tree, so a skill can be shown before it may be learnt.
            if (game.IsAscended() || GetRealSkillLevel(tree, index) > 0 ||
                CheckSkillPrerequisites(tree, index) ||
                (data && points >= data->GetRequiredTreeSkillPoints()))
                flags |= 1 << (index - 1);
        }
        if (stored)
            *stored = flags & AllSkills;
    }
}

bool SkillTrees::IsSkillMasteryRevealed(SkillType type) const
{
    const auto place = PlaceOf(type);
    return !_revealed || !place ||
           ((*_revealed)[static_cast<std::size_t>(place->Tree)] >> (place->Index - 1) & 1);
}

void SkillTrees::SetSkillMasteryRevealed(SkillType type)
{
    const auto place = PlaceOf(type);
    if (!_revealed || !place || IsSkillMasteryRevealed(type))
        return;
    int& flags = (*_revealed)[static_cast<std::size_t>(place->Tree)];
    flags |= 1 << (place->Index - 1);
    if (int* stored = RevealStorage(place->Tree))
        *stored = flags & AllSkills;
}
