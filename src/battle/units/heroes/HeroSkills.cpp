/*
 * Works out how strong the companions are from what the player has learnt and how far he has come.
 * Value and Value2 look up the learnt level and let the resolver turn it into a number; the
 * familiar's damage and cooldown build on that. Of puts the figures together from the templates,
 * so it needs no unit on the field.
 */
#include "battle/units/heroes/HeroSkills.h"

#include "battle/control/stats/GameStats.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/HeroicUnit.h"
#include "data/progress/SkillData.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>

static int LearntLevel(std::string_view skillId)
{
    const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
    // Without a profile each skill counts as not learnt.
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

float HeroSkills::FamiliarDamage(float own)
{
    return own + static_cast<float>(LevelBonus() + Value("Familiar_Damage"));
}

float HeroSkills::FamiliarCooldown(float own)
{
    // A value of 50 turns 3 seconds into 2. The cooldown shrinks with higher values but never
    // reaches zero.
    return own / (1 + static_cast<float>(Value("Familiar_Cooldown")) / 100);
}

HeroSkills::Strength HeroSkills::Of(HeroSkillOwnerType owner)
{
    if (owner == HeroSkillOwnerType::Familiar)
    {
        // The template still has its authored values; those of a familiar in battle have already
        // grown and would count the bonus twice.
        const auto* familiar = Template::Get<Familiar>();
        return {FamiliarDamage(familiar->Damage()), FamiliarCooldown(familiar->Cooldown())};
    }
    const auto* hero = Template::Get<HeroicUnit>("Unit_" + std::string(NameOf(owner)));
    const GameStats stats = GameStats::Compute(UserProfile::Instance(), nullptr);
    const auto damage = [&](AttackType attack) {
        return stats.Of(StatType::PlayerDamage).Apply(hero->GetDamage(attack));
    };
    const float physical = damage(AttackType::Physical), magic = damage(AttackType::Magic);
    // Outside a run GrownDamage leaves magic out, so the stronger magic is taken here: physical 4,
    // magic 9 and level 2 give 9, not 6.
    return {std::max(HeroicUnit::GrownDamage(physical, magic), magic),
            hero->Skills().HasBasic() ? hero->Skills().Basic.front().Cooldown : 0,
            HeroicUnit::GrownHP(stats.Of(StatType::PlayerHP).Apply(hero->MaxHP()))};
}
