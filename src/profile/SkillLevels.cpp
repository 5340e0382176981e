#include "profile/SkillLevels.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Contains.h"
#include "engine/core/Missing.h"
#include "profile/Belongings.h"
#include "profile/SumOfPrices.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>
#include <numeric>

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
std::optional<Place> PlaceOf(SkillType type)
{
    const int number = static_cast<int>(type);
    if (number < 0 || type >= SkillType::None)
        return std::nullopt;
    return Place{static_cast<SkillTreeType>(number / SkillCount), number % SkillCount + 1};
}
} // namespace

void SkillLevels::ResetSkillTrees()
{
    for (SkillTreeType tree : Trees)
        SkillMasteryLevel[tree].assign(LevelsPerTree, 0);
}

// ------------------------------------------------------------------------------------------ trees

int SkillLevels::GetRealSkillLevel(SkillTreeType type, int index) const
{
    const auto* levels = SkillMasteryLevel.Find(type);
    return levels && index >= 0 && index < std::ssize(*levels)
               ? (*levels)[static_cast<std::size_t>(index)]
               : 0;
}
int SkillLevels::GetRealSkillLevel(SkillType type) const
{
    const auto place = PlaceOf(type);
    return place ? GetRealSkillLevel(place->Tree, place->Index) : 0;
}

int SkillLevels::GetSkillLevel(SkillTreeType type, int index) const
{
    const int level = GetRealSkillLevel(type, index);
    if (level <= 0)
        return level;
    const int raised = level + Slot().Bonuses.SkillLevelBonus[static_cast<std::size_t>(type)];
    const SkillData* data = DataManager::GetSkillData(type, index);
    return data && data->MaxLevel > 0 ? std::min(raised, data->MaxLevel) : raised;
}
int SkillLevels::GetSkillLevel(SkillType type) const
{
    const auto place = PlaceOf(type);
    return place ? GetSkillLevel(place->Tree, place->Index) : 0;
}

void SkillLevels::SetSkillLevel(SkillTreeType type, int index, int value)
{
    if (!Contains(Trees, type) || index < 0 || index >= static_cast<int>(LevelsPerTree))
        return;
    auto& levels = SkillMasteryLevel[type];
    levels.resize(std::max(levels.size(), LevelsPerTree));
    levels[static_cast<std::size_t>(index)] = value;
}
void SkillLevels::SetSkillLevel(SkillType type, int value)
{
    if (const auto place = PlaceOf(type))
        SetSkillLevel(place->Tree, place->Index, value);
}

int SkillLevels::GetTotalSkillLevelInSkillTree(SkillTreeType type) const
{
    int sum = 0;
    for (int index = 1; index <= SkillCount; ++index)
        sum += GetRealSkillLevel(type, index);
    return sum;
}

int SkillLevels::CalcSpentSkillPoint() const
{
    int points = 0;
    for (SkillTreeType tree : Trees)
        for (int index = 1; index <= SkillCount; ++index)
            points += SumOfPrices(0, GetRealSkillLevel(tree, index),
                                  [](int from) { return SkillData::GetPrice(from + 1); });
    return points;
}

void SkillLevels::ResetSkillTree(SkillTreeType type)
{
    if (auto* levels = SkillMasteryLevel.Find(type); levels && !levels->empty())
        std::fill(levels->begin() + 1, levels->end(), 0);
}

bool SkillLevels::CheckSkillPrerequisites(SkillTreeType type, int index) const
{
    const SkillData* data = DataManager::GetSkillData(type, index);
    const auto isLearnt = [this](SkillType skill) {
        return skill == SkillType::None || GetRealSkillLevel(skill) > 0;
    };
    return data &&
           GetTotalSkillLevelInSkillTree(data->TreeType) >= data->GetRequiredTreeSkillPoints() &&
           isLearnt(data->PrerequisiteSkillType1) && isLearnt(data->PrerequisiteSkillType2);
}

// What was revealed is kept among the upgrade levels of three parts of circuits, which are no traps
// and have no levels. Should one become a trap, the flags are made anew each time.
int* SkillLevels::RevealStorage(SkillTreeType type) const
{
    const auto part =
        static_cast<TrapType>(static_cast<int>(TrapType::Circuit_Wire) + static_cast<int>(type));
    return DataManager::GetTrapData(part) ? nullptr : &Slot().Game.PermanentBonusUpgradeLevel[part];
}

void SkillLevels::InitSkillMasteryRevealState()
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
        if (stored && *stored != 0)
        {
            flags = *stored;
            continue;
        }
        for (int index = 1; index <= SkillCount; ++index)
        {
            const SkillData* data = DataManager::GetSkillData(tree, index);
            if (game.IsAscended() || GetRealSkillLevel(tree, index) > 0 ||
                CheckSkillPrerequisites(tree, index) ||
                (data && points >= data->GetRequiredTreeSkillPoints()))
                flags |= 1 << (index - 1);
        }
        if (stored)
            *stored = flags & AllSkills;
    }
}

bool SkillLevels::IsSkillMasteryRevealed(SkillType type) const
{
    const auto place = PlaceOf(type);
    return !_revealed || !place ||
           ((*_revealed)[static_cast<std::size_t>(place->Tree)] >> (place->Index - 1) & 1);
}

void SkillLevels::SetSkillMasteryRevealed(SkillType type)
{
    const auto place = PlaceOf(type);
    if (!_revealed || !place || IsSkillMasteryRevealed(type))
        return;
    int& flags = (*_revealed)[static_cast<std::size_t>(place->Tree)];
    flags |= 1 << (place->Index - 1);
    if (int* stored = RevealStorage(place->Tree))
        *stored = flags & AllSkills;
}

// ------------------------------------------------------------------------------------- conquerors

int SkillLevels::GetConquerorSkillLevel(std::string_view type) const
{
    if (!DataManager::GetConquerorSkillData(type))
        Missing::Note("conqueror's skill", type);
    return ValueIn(Slot().Upgrade.ConquerorSkills(), type);
}
void SkillLevels::SetConquerorSkillLevel(std::string_view type, int value)
{
    auto& levels = ConquerorSkills();
    const ConquerorSkillData* data = DataManager::GetConquerorSkillData(type);
    if (!data)
        return;
    if (value <= 0 && levels.Contains(type))
        return levels.Remove(type);
    levels[type] =
        data->HasLevelLimit() ? std::min(std::max(value, 0), data->MaxLevel) : std::max(value, 0);
}

// ----------------------------------------------------------------------------------------- heroes

OrderedMap<std::string, int>& SkillLevels::GetCurrentHeroSkillLevels() const
{
    return Slot().Belongings().HeroSkillLevels;
}

int SkillLevels::GetHeroSkillLevel(std::string_view skillId) const
{
    if (!DataManager::GetHeroSkillData(skillId))
        Missing::Note("skill", skillId);
    return ValueIn(GetCurrentHeroSkillLevels(), skillId);
}
int SkillLevels::GetHeroSkillLevel(HeroSkillOwnerType ownerType, std::string_view skillKey) const
{
    return ownerType == HeroSkillOwnerType::Count || skillKey.empty()
               ? 0
               : GetHeroSkillLevel(std::string(NameOf(ownerType)) + '_' + std::string(skillKey));
}

void SkillLevels::SetHeroSkillLevel(std::string_view skillId, int value)
{
    const HeroSkillData* data = DataManager::GetHeroSkillData(skillId);
    if (!data)
        return;
    if (value < 1)
        return GetCurrentHeroSkillLevels().Remove(skillId);
    GetCurrentHeroSkillLevels()[skillId] =
        data->MaxLevel > 0 ? std::min(value, data->MaxLevel) : value;
}

int SkillLevels::GetTotalHeroSkillLevel(HeroSkillOwnerType ownerType) const
{
    const auto skills = DataManager::GetHeroSkillDatas(ownerType);
    return std::accumulate(skills.begin(), skills.end(), 0,
                           [this](int sum, const HeroSkillData* skill) {
                               return sum + GetHeroSkillLevel(skill->SkillId);
                           });
}

int SkillLevels::GetCurrentHeroSkillCurrency() const { return Slot().Belongings().ShopGold; }

void SkillLevels::SpendCurrentHeroSkillCurrency(int amount)
{
    if (amount > 0)
        Slot().Belongings().SpendShopGold(amount);
}

bool SkillLevels::CanLearnHeroSkill(const HeroSkillData* data) const
{
    if (!data || data->SkillId.empty())
        return false;
    const int level = GetHeroSkillLevel(data->SkillId);
    return (data->MaxLevel < 1 || level < data->MaxLevel) &&
           GetCurrentHeroSkillCurrency() >= data->GetPrice(level + 1) &&
           std::ranges::all_of(
               data->Prerequisites(),
               [this](const std::string& skill) { return GetHeroSkillLevel(skill) > 0; }) &&
           GetTotalHeroSkillLevel(data->OwnerType) >= data->GetRequiredTreeSkillPoints();
}
bool SkillLevels::CanLearnHeroSkill(std::string_view skillId) const
{
    return CanLearnHeroSkill(DataManager::GetHeroSkillData(skillId));
}

bool SkillLevels::TryAddHeroSkillLevel(std::string_view skillId, int amount)
{
    const HeroSkillData* data = DataManager::GetHeroSkillData(skillId);
    if (amount <= 0 || !CanLearnHeroSkill(data))
        return false;
    const int next = GetHeroSkillLevel(skillId) + 1;
    SpendCurrentHeroSkillCurrency(data->GetPrice(next));
    SetHeroSkillLevel(skillId, next);
    return true;
}

// What comes back is nothing new, and isn't counted in before the player's eyes.
void SkillLevels::ForgetHeroSkill(std::string_view skillId, int level)
{
    const HeroSkillData* data = DataManager::GetHeroSkillData(skillId);
    Belongings& belongings = Slot().Belongings();
    for (int learnt = GetHeroSkillLevel(skillId); data && learnt > level; --learnt)
    {
        belongings.ShopGold += data->GetPrice(learnt);
        belongings.LastShopGoldSeenByPlayer += data->GetPrice(learnt);
    }
    SetHeroSkillLevel(skillId, level);
}
