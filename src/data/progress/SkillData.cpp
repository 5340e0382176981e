/*
 * Turns authored skill records into what a level gives and costs. Authored values hold at level 1,
 * and the increments are added for the levels above it. HeroSkillData treats lower levels as 1, so
 * it is HeroSkillEffectResolver that makes an unlearnt skill worth 0, while ConquerorSkillData
 * handles level 0 itself. A hero skill needs NameAfter once its fields are read, since its id
 * comes from outside the record.
 */
#include "data/progress/SkillData.h"

#include "data/DataManager.h"
#include "data/TextKeys.h"
#include "data/utilities/Counting.h"
#include "engine/core/Fields.h"

#include <algorithm>
#include <cmath>

void SkillData::Describe(Fields& field)
{
    field("tree", &SkillData::TreeType);
    field("name", &SkillData::Name);
    field("desc", &SkillData::Description);
    field("prerequisite1", &SkillData::PrerequisiteSkillType1);
    field("prerequisite2", &SkillData::PrerequisiteSkillType2);
    field("maxlevel", &SkillData::MaxLevel);
    field("value1", &SkillData::Value1);
    field("value1IncrementPerLevel", &SkillData::Value1IncrementPerLevel);
    field("value2", &SkillData::Value2);
    field("value2IncrementPerLevel", &SkillData::Value2IncrementPerLevel);
    field("tier", &SkillData::Tier);
}

void ConquerorSkillData::Describe(Fields& field)
{
    field("icon", &ConquerorSkillData::Icon);
    field("maxLevel", &ConquerorSkillData::MaxLevel);
    field("values", &ConquerorSkillData::Values);
    field("valueIncrementPerLevel", &ConquerorSkillData::ValueIncrementPerLevel);
    field("forRuns", &ConquerorSkillData::IsForRuns);
}

std::string ConquerorSkillData::Name() const { return "@ConquerorSkill_" + SkillType + "_Name"; }
std::string ConquerorSkillData::Desc() const { return "@ConquerorSkill_" + SkillType + "_Desc"; }

StatMap ConquerorSkillData::GetValuesForLevel(int level) const
{
    StatMap values;
    // Only keys of Values appear in the result, with 0 below level 1; an increment for another key
    // is ignored. With a base of 0.05 and an increment of 0.02, level 3 gives 0.05 + 0.02 * 2 =
    // 0.09.
    for (const auto& [key, base] : Values)
    {
        if (level < 1)
            values[key] = 0;
        else if (SkillType == "Swiftness" && key == "TrapRearmSpeedMultiplier")
            values[key] = CalcSwiftnessTrapRearmSpeedMultiplier(level);
        else
            values[key] =
                base + ValueIn(ValueIncrementPerLevel, key) * static_cast<float>(level - 1);
    }
    return values;
}

float ConquerorSkillData::CalcSwiftnessTrapRearmSpeedMultiplier(int level)
{
    constexpr float First = 0.01f, LessEveryTenLevels = 0.001f, Least = 0.001f;
    float sum = 0;
    // The whole division i / 10 lowers the step after ten levels: level 10 gives 0.1, level 20
    // gives 0.1 + 10 * 0.009 = 0.19. From level 91 on, a level adds Least.
    for (int i = 0; i < level; ++i)
        sum += std::max(First - LessEveryTenLevels * static_cast<float>(i / 10), Least);
    return sum;
}

void HeroSkillData::Describe(Fields& field)
{
    field("ownerType", &HeroSkillData::OwnerType);
    field("skillKey", &HeroSkillData::SkillKey);
    field("name", &HeroSkillData::Name);
    field("desc", &HeroSkillData::Description);
    field("icon", &HeroSkillData::Icon);
    field("tier", &HeroSkillData::Tier);
    field("order", &HeroSkillData::Order);
    field("prerequisite1", &HeroSkillData::Prerequisite1);
    field("prerequisite2", &HeroSkillData::Prerequisite2);
    field("maxLevel", &HeroSkillData::MaxLevel);
    field("baseCost", &HeroSkillData::BaseCost);
    field("costIncrement", &HeroSkillData::CostIncrement);
    field("value1", &HeroSkillData::Value1);
    field("value1IncrementPerLevel", &HeroSkillData::Value1IncrementPerLevel);
    field("value2", &HeroSkillData::Value2);
    field("value2IncrementPerLevel", &HeroSkillData::Value2IncrementPerLevel);
}

void HeroSkillData::NameAfter(const std::string& skillId)
{
    SkillId = skillId;
    // OwnerType must have been read by now, as it decides which prefix is cut off; a key that the
    // record gives is kept.
    if (SkillKey.empty())
        SkillKey = ParseHeroSkillKey(skillId, OwnerType);
    FillIn(Name, "@HeroSkill_{0}_Name", skillId);
    FillIn(Description, "@HeroSkill_{0}_Desc", skillId);
}

std::string HeroSkillData::ParseHeroSkillKey(std::string_view skillId, HeroSkillOwnerType ownerType)
{
    const std::string prefix = std::string(NameOf(ownerType)) + "_";
    if (skillId.starts_with(prefix))
        return std::string(skillId.substr(prefix.size()));
    // Without the owner's prefix, the key is what follows the first underscore. An id with no
    // underscore stays whole, because npos passes the test, even for an empty id, where size() - 1
    // wraps round to the same value. So does one whose first underscore is its last character.
    const auto underscore = skillId.find('_');
    return std::string(underscore >= skillId.size() - 1 ? skillId : skillId.substr(underscore + 1));
}

int HeroSkillData::GetPrice(int level) const
{
    constexpr int Step = 5;
    // With a BaseCost of 25 and a CostIncrement of 1.5, level 2 costs 37.5, which is 7.5 steps,
    // rounded to 8, or 40. In the default rounding mode a half goes to the even step, so 12.5
    // steps become 12.
    const float factor = std::pow(CostIncrement, static_cast<float>(std::max(level - 1, 0)));
    const float steps = factor * static_cast<float>(BaseCost) / Step;
    return std::max(0, static_cast<int>(std::nearbyint(double{steps})) * Step);
}

int HeroSkillData::GetValue1(int level) const
{
    return Value1 + Value1IncrementPerLevel * std::max(level - 1, 0);
}
int HeroSkillData::GetValue2(int level) const
{
    return Value2 + Value2IncrementPerLevel * std::max(level - 1, 0);
}

std::vector<std::string> HeroSkillData::Prerequisites() const
{
    std::vector<std::string> prerequisites;
    for (const std::string& skill : {Prerequisite1, Prerequisite2})
        if (!skill.empty())
            prerequisites.push_back(skill);
    return prerequisites;
}

int HeroSkillEffectResolver::GetValue1(std::string_view skillId, int learntLevel)
{
    const HeroSkillData* skill = DataManager::GetHeroSkillData(skillId);
    // An unknown id gives 0, too. The level is tested here because the skill's own GetValue1
    // answers level 0 with the value of level 1.
    return skill && learntLevel >= 1 ? skill->GetValue1(learntLevel) : 0;
}
int HeroSkillEffectResolver::GetValue2(std::string_view skillId, int learntLevel)
{
    const HeroSkillData* skill = DataManager::GetHeroSkillData(skillId);
    return skill && learntLevel >= 1 ? skill->GetValue2(learntLevel) : 0;
}
