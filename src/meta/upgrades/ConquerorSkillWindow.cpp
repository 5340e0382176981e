/*
 * Spends conqueror points on skills and gives them back. A step on a skill's row goes to
 * AddSkillLevel, which clamps it and writes the new level to the profile; Reset empties all of
 * them. Both end in OnChanged, which saves, fills the rows anew and raises Changed. Levels and
 * points are read from the profile each time, so the window itself keeps no copy that could go
 * stale.
 */
#include "meta/upgrades/ConquerorSkillWindow.h"

#include "data/DataManager.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/framework/widgets/UIStepper.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <algorithm>

COMPONENT(ConquerorSkillWindow, UpgradePage, _skills, _origin);

namespace
{
int LevelOf(const std::string& skill) { return Profile().Upgrade.GetConquerorSkillLevel(skill); }

// What it does, or what the first point would do for whoever has one left.
std::string TextOf(const ConquerorSkillData& skill, int level)
{
    // Without a level and without a point to spend there are no numbers to promise, so the plain
    // description has to do.
    if (level == 0 && Profile().ConquerorPoints() < 1)
        return skill.Desc();
    std::string text;
    // Level 0 reads the values of level 1, which the return below marks with "+1: " as a preview.
    for (const auto& [stat, value] : skill.GetValuesForLevel(std::max(level, 1)))
        text +=
            (text.empty() ? "" : "\n") + StatTexts::GameStatValueToString("GameStats", stat, value);
    return level == 0 ? "+1: " + text : text;
}
} // namespace

bool ConquerorSkillWindow::IsOffered() const { return Profile().ConquerorLevel() > 0; }

// An ascension takes back what was learnt, and makes nobody a beginner.
bool ConquerorSkillWindow::IsNew() const
{
    return !Profile().Game.DidAscended() &&
           std::ranges::none_of(DataManager::GetConquerorSkillDatas(),
                                [](const auto& skill) { return LevelOf(skill.Key) > 0; });
}

UpgradePage::PurseText ConquerorSkillWindow::Purse() const
{
    return {.Words = "@UI_Conqueror_Points", .Amount = Profile().ConquerorPoints()};
}

void ConquerorSkillWindow::Show()
{
    _isDirty = false;
    _origin->SetActive(Profile().IsInRun()); // the campaign shows how its levels grow
    Refresh();
}

void ConquerorSkillWindow::AddSkillLevel(const std::string& skill, int amount)
{
    const ConquerorSkillData* data = DataManager::GetConquerorSkillData(skill);
    const int before = LevelOf(skill);
    // The points left cap a rise, and zero stops a fall: from level 3 with 2 points, a step of 5
    // gives 3 + 2 = 5, and a step of -5 gives 0 instead of -2.
    int level = std::max(before + std::min(amount, Profile().ConquerorPoints()), 0);
    if (data && data->HasLevelLimit())
        level = std::min(level, data->MaxLevel);
    // An unknown skill, or a step that the clamps have eaten up, ends here without sound, save or
    // dirty flag.
    if (!data || level == before)
        return;
    Profile().Upgrade.SetConquerorSkillLevel(skill, level);
    Sound::Play("ui_equipsigil");
    OnChanged();
}

void ConquerorSkillWindow::Reset()
{
    Profile().Upgrade.ConquerorSkills().Clear();
    Sound::Play("anvil");
    OnChanged();
}

void ConquerorSkillWindow::OnChanged()
{
    // Set before Changed is raised, so that a listener who asks IsDirty gets the new answer.
    _isDirty = true;
    Profile().Save();
    Refresh();
    Changed.Raise();
}

void ConquerorSkillWindow::Refresh()
{
    std::vector<const ConquerorSkillData*> skills;
    // The list holds pointers into DataManager's table, and the steppers keep them after this
    // method: the table must stay in place while the rows live.
    for (const auto& [name, skill] : DataManager::GetConquerorSkillDatas())
        if (Profile().KeepsWinnings() || skill.IsForRuns)
            skills.push_back(&skill);
    _skills->Fill<UIRow>(skills, [this](UIRow& row, const ConquerorSkillData* skill) {
        ShowSkill(row, *skill);
        row.GetObject().GetInChildren<UIStepper>()->Stepped.Set(
            this, [this, skill](int steps) { AddSkillLevel(skill->SkillType, steps); });
    });
}

void ConquerorSkillWindow::ShowSkill(UIRow& row, const ConquerorSkillData& skill)
{
    const int level = LevelOf(skill.SkillType);
    row.SetPicture(SerializedSprite("UI/" + skill.Icon));
    row.Tell({.Title = skill.Name(),
              .Text = TextOf(skill, level),
              .TextColor = level > 0 ? UIColors::Text : UIColors::Faint});
    // The last two arguments follow the clamps of AddSkillLevel: there is a level to take back;
    // there is a point left and room below the limit.
    row.GetObject().GetInChildren<UIStepper>()->Show(
        level, skill.MaxLevel, level > 0,
        Profile().ConquerorPoints() > 0 && (!skill.HasLevelLimit() || level < skill.MaxLevel));
}
