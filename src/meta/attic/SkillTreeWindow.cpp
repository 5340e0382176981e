/*
 * Shows one skill tree and raises or lowers its skills by clicks, writing each step straight into
 * the upgrade profile. AddSkillLevel tests every step against the rules; if anything changed,
 * OnSkillLevelUpdated saves and calls Refresh, which draws slots, links and card anew. The window
 * leans on the numbering of SkillType throughout: the tree's number times 11, plus the place
 * within the tree. A skill added in the middle would shift all that follow.
 */
#include "meta/attic/SkillTreeWindow.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UITabs.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/widgets/ItemCard.h"
#include "ui/framework/widgets/UILinks.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/texts/ProgressTexts.h"

#include <algorithm>

COMPONENT(SkillTreeWindow, UIWindow, _trees, _skills, _links, _card, _remainingSkillPointText,
          _resetButton, _doneButton);

namespace
{
constexpr int SkillsPerTree = 11;

std::vector<SkillType> SkillsOf(SkillTreeType tree)
{
    std::vector<SkillType> skills;
    // Tree 2, for example, holds the skills numbered 22 to 32.
    for (int i = 0; i < SkillsPerTree; ++i)
        skills.push_back(static_cast<SkillType>(static_cast<int>(tree) * SkillsPerTree + i));
    return skills;
}

bool IsLearnable(SkillType type)
{
    const int place = static_cast<int>(type);
    // Skill 25 is in tree 25 / 11 = 2 at place 25 % 11 = 3, and is asked for as 4, since the
    // profile's check counts places from 1.
    return Profile().Upgrade.CheckSkillPrerequisites(
        static_cast<SkillTreeType>(place / SkillsPerTree), place % SkillsPerTree + 1);
}

int StepsWanted()
{
    constexpr int WithControl = 25;
    // Control wins if Shift is held too. The number is a wish; AddSkillLevel stops where the rules
    // do.
    return Input::IsControlHeld() ? WithControl
           : Input::IsShiftHeld() ? GameConstants::ShiftClickLevelRepeatCount
                                  : 1;
}
} // namespace

void SkillTreeWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
    {
        // Comes before the first Refresh, which asks for each skill whether its mastery is
        // revealed.
        Profile().Upgrade.InitSkillMasteryRevealState();
        _trees->Chosen.Add(this, [this](int tree) {
            Sound::Play("metal_lock");
            _currentTree = static_cast<SkillTreeType>(tree);
            // The skill explained so far belongs to the tree just left. Kept, it would mark a slot
            // of the new tree by its place alone, and the card would speak of a skill that isn't
            // on the screen.
            _explained = SkillsOf(_currentTree).front();
            Refresh();
        });
        _card->Confirmed.Add(this, [this] { AddSkillLevel(_explained, 1); });
        _doneButton->Clicked.Add(this, [this] { HideWindow(); });
        _resetButton->Clicked.Add(this, [this] {
            Sound::Play("metal_lock");
            MessageBox::CreateMessageBox("@SkillUI_Reset", GetObject(), "@UI_Yes",
                                         [this] { ResetTree(); }, "@UI_No", {});
        });
    }
    Refresh();
}

// ------------------------------------------------------------------------------------- the rules

void SkillTreeWindow::AddSkillLevel(SkillType type, int amount)
{
    const SkillData* skill = DataManager::GetSkillData(type);
    if (!skill)
        return;
    const int before = Profile().Upgrade.GetRealSkillLevel(type);
    int level = before;
    // Takes level by reference, so each step is tested with the level already reached and the
    // price of the next one. A MaxLevel of 0 or less sets no limit.
    const auto canRaise = [&] {
        return (skill->MaxLevel <= 0 || level < skill->MaxLevel) && IsLearnable(type) &&
               UserProfile::Instance()->Game.SkillPoint() >= SkillData::GetPrice(level + 1);
    };
    // The sign of amount decides which of the two loops runs. With 25 steps wanted at level 3 of
    // 5, two are made, if points and prerequisites allow, and the rest is dropped.
    for (; amount > 0 && canRaise(); --amount)
        Profile().Upgrade.SetSkillLevel(type, ++level);
    // Asked before each step down, because the first step may be harmless and the next one not.
    for (; amount < 0 && level > 0 && IsSkillLevelDownAvailable(type); ++amount)
        Profile().Upgrade.SetSkillLevel(type, --level);
    if (level > before)
        Sound::Play("UI_Levelup");
    // However many steps were made, the profile is saved once, and not at all if none was
    // possible.
    if (level != before)
        OnSkillLevelUpdated();
}

// Whatever was learnt has to keep what it stands on.
bool SkillTreeWindow::IsSkillLevelDownAvailable(SkillType type)
{
    const SkillData* lowered = DataManager::GetSkillData(type);
    if (!lowered)
        return false;
    // Gives the levels as they would be after the step: the comparison counts as 1 for the lowered
    // skill and as 0 for the others. The lowered skill should have a level to lose, which
    // AddSkillLevel tests first.
    const auto levelOf = [type](SkillType skill) {
        return Profile().Upgrade.GetRealSkillLevel(skill) - (skill == type);
    };
    const std::vector<SkillType> tree = SkillsOf(lowered->TreeType);
    return std::ranges::all_of(tree, [&](SkillType other) {
        // The lowered skill needn't justify itself, and a skill without a level stands on nothing.
        if (other == type || levelOf(other) <= 0)
            return true;
        const SkillData& skill = *DataManager::GetSkillData(other);
        int below = 0;
        // Adds up the levels on lower tiers only; a skill's own tier doesn't support it. If a
        // learnt skill requires 10 points and exactly 10 lie below it, none of those can be
        // lowered.
        for (const SkillType each : tree)
            if (DataManager::GetSkillData(each)->Tier < skill.Tier)
                below += levelOf(each);
        // A prerequisite has to keep at least one level: going from 2 to 1 is allowed, from 1 to 0
        // it isn't.
        const auto isKept = [&](SkillType earlier) {
            return earlier == SkillType::None || levelOf(earlier) > 0;
        };
        return below >= skill.GetRequiredTreeSkillPoints() &&
               isKept(skill.PrerequisiteSkillType1) && isKept(skill.PrerequisiteSkillType2);
    });
}

void SkillTreeWindow::ResetTree()
{
    // Acts on the tree open when the question is answered, and leaves the others alone.
    Profile().Upgrade.ResetSkillTree(_currentTree);
    OnSkillLevelUpdated();
}

void SkillTreeWindow::OnSkillLevelUpdated()
{
    UserProfile::Instance()->Save();
    Refresh();
}

// ---------------------------------------------------------------------------------- what is shown

void SkillTreeWindow::Refresh()
{
    const int points = UserProfile::Instance()->Game.SkillPoint();
    _remainingSkillPointText->SetText(TextManager::Format("@SkillUI_Points", points));
    const std::vector<SkillType> skills = SkillsOf(_currentTree);
    _skills->Fill<UISlot>(skills, [&](UISlot& slot, SkillType type) {
        const int level = Profile().Upgrade.GetRealSkillLevel(type);
        const bool isLearnable = IsLearnable(type);
        slot.SetIcon(SerializedSprite("UI/reward_skill"));
        slot.SetRarity(level > 0 ? "legendary" : "common");
        slot.SetCount(level > 0 ? std::to_string(level) : std::string());
        // A skill that isn't learnable is locked only if it was never revealed. Once it has been
        // learnable, it is merely dim when its prerequisites are lost again.
        slot.SetLocked(!isLearnable && !Profile().Upgrade.IsSkillMasteryRevealed(type));
        slot.SetDim(!isLearnable || points < 1);
        // The keys are read at the click and not when the slot is filled.
        slot.Clicked.Set(this, [this, type] { AddSkillLevel(type, StepsWanted()); });
        slot.SecondClicked.Set(this, [this, type] { AddSkillLevel(type, -StepsWanted()); });
        slot.HoverBegan.Set(this, [this, type] { Explain(type); });
        // Remembers that the skill was within reach, for the test of the lock above at a later
        // Refresh.
        if (isLearnable)
            Profile().Upgrade.SetSkillMasteryRevealed(type);
    });

    std::vector<UILinks::Link> links;
    const auto rowOf = [&](SkillType type) -> const Object& {
        // The slots were just filled in the order of SkillsOf, so the remainder is the row. This
        // holds for prerequisites of the same tree; one from another tree would point to a wrong
        // slot.
        return _skills->Row(static_cast<int>(type) % SkillsPerTree);
    };
    // Up to two links lead to each skill, and each also says whether the earlier skill has a
    // level.
    for (const SkillType type : skills)
        for (const SkillType earlier : {DataManager::GetSkillData(type)->PrerequisiteSkillType1,
                                        DataManager::GetSkillData(type)->PrerequisiteSkillType2})
            if (earlier != SkillType::None)
                links.push_back({rowOf(earlier), rowOf(type),
                                 Profile().Upgrade.GetRealSkillLevel(earlier) > 0});
    _links->Show(links);
    Explain(_explained);
}

void SkillTreeWindow::Explain(SkillType type)
{
    // Hovering sets this too, so the card's button, which raises _explained by one, acts on the
    // skill last pointed at.
    _explained = type;
    // Goes through all rows, so that the mark is taken from the former one as well.
    for (int i = 0; i < _skills->RowCount(); ++i)
        _skills->Row<UISlot>(i).SetChosen(i == static_cast<int>(type) % SkillsPerTree);
    const TooltipText words = ProgressTexts::Of(type);
    const SkillData& skill = *DataManager::GetSkillData(type);
    const int level = Profile().Upgrade.GetRealSkillLevel(type);
    // One point left is enough to enable the button; the price of the next level is tested by
    // AddSkillLevel when it is pressed.
    _card->Show(SerializedSprite("UI/reward_skill"), level > 0 ? "legendary" : "common",
                {.Title = words.Title,
                 .Note = Format("{0} / {1}", level, skill.MaxLevel),
                 .Text = words.Text,
                 .Button = "@SkillUI_Learn",
                 .CanConfirm = IsLearnable(type) && level < skill.MaxLevel &&
                               UserProfile::Instance()->Game.SkillPoint() > 0});
}
