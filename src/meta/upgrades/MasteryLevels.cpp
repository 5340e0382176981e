/*
 * Remembers the levels of traps and hero skills and leads the profile back to them. SaveLevels
 * takes the picture, Changes compares it with the profile as it is at the call, and RestoreLevels
 * undoes each difference. SaveLevels has to come first, as traps are compared only if they were
 * saved.
 */
#include "meta/upgrades/MasteryLevels.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "data/utilities/Counting.h"
#include "meta/upgrades/TrapMastery.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

#include <algorithm>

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
    std::vector<Change> changes = Changes();
    // Say trap A went from 2 to 5 and trap B from 4 to 1. A comes first and gives back 3 levels,
    // whose gems then help to pay for the 3 that B gets back.
    std::ranges::partition(changes, [](const Change& change) { return change.To > change.From; });
    // The delevel is tried first for each trap. For one that went from 4 to 1 it gets -3 and has
    // to report false, so that the upgrade by 3 follows.
    for (const Change& change : changes)
        if (!change.Skill.empty())
            UserProfile::UpgradeProfile()->ExchangeHeroSkill(change.Skill, change.From);
        else if (!TrapMastery::ProcessTrapDelevel(change.Type, change.To - change.From))
            TrapMastery::ProcessTrapUpgrade(change.Type, change.From - change.To);
}

std::vector<MasteryLevels::Change> MasteryLevels::Changes() const
{
    std::vector<Change> changes;
    for (const auto& [type, level] : _levels)
        if (BoughtLevel(type) != level)
            changes.push_back({.Type = type, .From = level, .To = BoughtLevel(type)});
    // Walks the whole table of skills, not the saved ones, so a skill that was first learnt after
    // saving is found as well.
    for (const auto& [skill, data] : DataManager::GetHeroSkillDatas())
        if (const int before = ValueIn(_heroSkills, skill),
            level = UserProfile::UpgradeProfile()->GetHeroSkillLevel(skill);
            level != before)
            changes.push_back({.Skill = skill, .From = before, .To = level});
    return changes;
}

std::string MasteryLevels::Change::Name() const
{
    // An empty Skill marks the change of a trap; only then does Type mean something.
    return TextManager::GetText(Skill.empty() ? DataManager::GetTrapData(Type)->Name
                                              : DataManager::GetHeroSkillData(Skill)->Name);
}
