/*
 * Keeps the levels of learnt skills within their limits and settles what heroes' skills cost.
 * Levels and gold are fetched through the slot at each call, so the same code serves the campaign
 * and a run, each with its own. Learning goes through CanLearnHeroSkill(), then pays, then raises
 * the level; ExchangeHeroSkill() goes straight to a level in either direction and settles the
 * difference.
 */
#include "profile/SkillLevels.h"

#include "data/DataManager.h"
#include "data/progress/SkillData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Missing.h"
#include "profile/Belongings.h"
#include "profile/SumOfPrices.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>
#include <numeric>

// ------------------------------------------------------------------------------------- conquerors

int SkillLevels::GetConquerorSkillLevel(std::string_view type) const
{
    // An unknown name is only noted, and is looked up all the same. The setter below ignores it
    // instead.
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
    // A skill that had a level loses its entry instead of keeping a 0.
    if (value <= 0 && levels.Contains(type))
        return levels.Remove(type);
    // With a highest level of 5, a 9 becomes 5; without a limit it stays 9.
    levels[type] =
        data->HasLevelLimit() ? std::min(std::max(value, 0), data->MaxLevel) : std::max(value, 0);
}

// ----------------------------------------------------------------------------------------- heroes

OrderedMap<std::string, int>& SkillLevels::GetCurrentHeroSkillLevels() const
{
    // Belongings() picks the run's or the campaign's, so a reference kept from here must not be
    // used across the beginning or end of a run.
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
    // The id is the owner's name, an underscore and the key. Count or an empty key gives 0 without
    // being noted as missing.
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
    // A highest level of 0 or less means that there is no limit.
    GetCurrentHeroSkillLevels()[skillId] =
        data->MaxLevel > 0 ? std::min(value, data->MaxLevel) : value;
}

int SkillLevels::GetTotalHeroSkillLevel(HeroSkillOwnerType ownerType) const
{
    const auto skills = DataManager::GetHeroSkillDatas(ownerType);
    return std::accumulate(skills.begin(), skills.end(), 0,
                           [this](int sum, const HeroSkillData* skill) {
                               // Levels are added up, not skills: one at 3 and one at 2 make 5.
                               return sum + GetHeroSkillLevel(skill->SkillId);
                           });
}

int SkillLevels::GetCurrentHeroSkillCurrency() const { return Slot().Belongings().ShopGold; }

void SkillLevels::SpendCurrentHeroSkillCurrency(int amount)
{
    // A negative amount would otherwise be handed on as a payment.
    if (amount > 0)
        Slot().Belongings().SpendShopGold(amount);
}

bool SkillLevels::CanLearnHeroSkill(const HeroSkillData* data) const
{
    if (!data || data->SkillId.empty())
        return false;
    const int level = GetHeroSkillLevel(data->SkillId);
    // The price is that of the level to be reached: at level 2, GetPrice(3) has to be at hand. One
    // level is enough in each prerequisite, while the points of the tree are its levels added up.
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
    // CanLearnHeroSkill() refuses a null pointer, so the data may be used freely below.
    if (amount <= 0 || !CanLearnHeroSkill(data))
        return false;
    // Fixed before paying, so that the price and the new level belong together.
    const int next = GetHeroSkillLevel(skillId) + 1;
    SpendCurrentHeroSkillCurrency(data->GetPrice(next));
    SetHeroSkillLevel(skillId, next);
    return true;
}

// What comes back is nothing new, and isn't counted in before the player's eyes.
void SkillLevels::ExchangeHeroSkill(std::string_view skillId, int level)
{
    const HeroSkillData* data = DataManager::GetHeroSkillData(skillId);
    if (!data)
        return;
    // SumOfPrices() hands over the level that is left, GetPrice() wants the one that is reached.
    const auto price = [data](int from) { return data->GetPrice(from + 1); };
    const int learnt = GetHeroSkillLevel(skillId);
    // One of the two sums is always 0. From 4 down to 2 the prices of levels 3 and 4 come back;
    // from 2 up to 4 the same amount comes out negative and is taken.
    const int back = SumOfPrices(level, learnt, price) - SumOfPrices(learnt, level, price);
    Slot().Belongings().ShopGold += back;
    Slot().Belongings().LastShopGoldSeenByPlayer += back;
    SetHeroSkillLevel(skillId, level);
}
