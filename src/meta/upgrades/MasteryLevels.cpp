#include "meta/upgrades/MasteryLevels.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

static int BoughtLevel(TrapType type)
{
    return UserProfile::UpgradeProfile()->GetRealUpgradeLevel(type);
}

void MasteryLevels::SaveLevels()
{
    _levels.Clear();
    for (const TrapType type : GameConstants::OrderedTrapList)
        _levels[type] = BoughtLevel(type);
    _heroSkills = UserProfile::UpgradeProfile()->GetCurrentHeroSkillLevels();
}

void MasteryLevels::RestoreLevels() const
{
    if (!UserProfile::Instance()->Belongings().HasDiscard())
        return;
    // What was bought goes back first: it pays for what was given away. Where those gems have
    // unlocked a trap meanwhile, they are not paid out twice.
    for (const Change& change : Changes())
        if (!change.Skill.empty())
            UserProfile::UpgradeProfile()->ForgetHeroSkill(change.Skill, change.From);
        else
            TrapMastery::ProcessTrapDelevel(change.Type, change.To - change.From);
    for (const Change& change : Changes())
        TrapMastery::ProcessTrapUpgrade(change.Type, change.From - change.To);
}

std::vector<MasteryLevels::Change> MasteryLevels::Changes() const
{
    std::vector<Change> changes;
    for (const auto& [type, level] : _levels)
        if (BoughtLevel(type) != level)
            changes.push_back({.Type = type, .From = level, .To = BoughtLevel(type)});
    for (const auto& [skill, level] : UserProfile::UpgradeProfile()->GetCurrentHeroSkillLevels())
        if (const int* before = _heroSkills.Find(skill); level > (before ? *before : 0))
            changes.push_back({.Skill = skill, .From = before ? *before : 0, .To = level});
    return changes;
}

std::string MasteryLevels::Change::Name() const
{
    return TextManager::GetText(Skill.empty() ? DataManager::GetTrapData(Type)->Name
                                              : DataManager::GetHeroSkillData(Skill)->Name);
}
