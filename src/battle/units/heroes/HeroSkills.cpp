#include "battle/units/heroes/HeroSkills.h"

#include "data/progress/SkillData.h"
#include "profile/UserProfile.h"

#include <algorithm>

static int LearntLevel(std::string_view skillId)
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    return profile ? profile->GetHeroSkillLevel(skillId) : 0;
}

int HeroSkills::Value(std::string_view skillId)
{
    return HeroSkillEffectResolver::GetValue1(skillId, LearntLevel(skillId));
}

int HeroSkills::Value2(std::string_view skillId)
{
    return HeroSkillEffectResolver::GetValue2(skillId, LearntLevel(skillId));
}

int HeroSkills::LevelBonus()
{
    const UserProfile* profile = UserProfile::Instance();
    return profile ? profile->HelperLevel() : 0;
}
