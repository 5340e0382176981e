/*
 * Shows the skills of one owner and sells them level by level. Show sets the owner and explains
 * his first skill. Explain is where the paths meet: it remembers the skill, fills texts, button
 * and price, then calls Refresh, which fills the skill buttons, their links and the owner's
 * numbers. Hovering leads to Explain, a click to Choose, and a second click or the learn button to
 * TryLearn. Wanted decides which skill is meant: the clicked one if there is one, else the one
 * explained last.
 */
#include "meta/upgrades/HeroUpgradeWindow.h"

#include "battle/units/heroes/HeroSkills.h"
#include "data/DataManager.h"
#include "data/progress/SkillData.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/framework/widgets/LongNames.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/framework/widgets/UILinks.h"
#include "ui/framework/widgets/UIPrice.h"
#include "ui/framework/widgets/UISlot.h"

#include <algorithm>

// A skill by picture, name and price.
class HeroSkillButton : public UISlot
{
public:
    void Show(const HeroSkillData& skill);
    static void Describe(Fields& field);

private:
    Ref<TextMesh> _name;
};

COMPONENT(HeroSkillButton, UISlot, _name);
COMPONENT(HeroUpgradeWindow, Component, _picture, _title, _labels, _numbers, _skillName,
          _skillLevel, _skillText, _skills, _links, _learnButton, _price);

namespace
{
// A MaxLevel of 0 stands for no limit: such a skill is never fully learnt.
bool IsFullyLearnt(const HeroSkillData& skill)
{
    return skill.MaxLevel > 0 &&
           Profile().Upgrade.GetHeroSkillLevel(skill.SkillId) >= skill.MaxLevel;
}

// The price of the next level, not of the present one: at level 2 it asks for the price of level
// 3.
int PriceOf(const HeroSkillData& skill)
{
    return skill.GetPrice(Profile().Upgrade.GetHeroSkillLevel(skill.SkillId) + 1);
}

bool IsPaidFor(const HeroSkillData& skill)
{
    return PriceOf(skill) <= Profile().Upgrade.GetCurrentHeroSkillCurrency();
}

// The first one that isn't learnt yet; none: the way to it is open.
const HeroSkillData* MissingSkill(const HeroSkillData& skill)
{
    // One level in an earlier skill is enough to pass it; the first one without any is reported.
    for (const std::string& earlier : skill.Prerequisites())
        if (Profile().Upgrade.GetHeroSkillLevel(earlier) == 0)
            return DataManager::GetHeroSkillData(earlier);
    return nullptr;
}

int MissingLevels(const HeroSkillData& skill)
{
    // With 5 levels required in the owner's tree and 3 learnt, 2 are missing; with 7 learnt it is
    // 0, not -2.
    return std::max(skill.GetRequiredTreeSkillPoints() -
                        Profile().Upgrade.GetTotalHeroSkillLevel(skill.OwnerType),
                    0);
}
} // namespace

void HeroSkillButton::Show(const HeroSkillData& skill)
{
    const int level = Profile().Upgrade.GetHeroSkillLevel(skill.SkillId);
    // Open means that prerequisites and tree levels are met. Whether the player can pay is told by
    // the price alone.
    const bool isOpen = !MissingSkill(skill) && MissingLevels(skill) == 0;
    SetIcon(SerializedSprite("UI/" + skill.Icon));
    SetRarity(IsFullyLearnt(skill) ? "legendary" : level > 0 ? "rare" : "common");
    // A skill that has a level isn't shown as locked, even if its conditions are no longer met.
    SetLocked(level == 0 && !isOpen);
    SetCount(level > 0 ? std::to_string(level) : std::string());
    if (isOpen && !IsFullyLearnt(skill))
        SetPrice(PriceOf(skill), IsPaidFor(skill));
    else
        HidePrice();
    _name->SetText(skill.Name);
    _name->SetColor(level > 0 || isOpen ? UIColors::Text : UIColors::Faint);
}

void HeroUpgradeWindow::Awake()
{
    // Wanted is asked at the click, so the button follows whatever is chosen or explained by then.
    _learnButton->Clicked.Add(this, [this] { TryLearn(Wanted()); });
}

std::string HeroUpgradeWindow::NameOfOwner(HeroSkillOwnerType owner)
{
    // The familiar has a text key of its own; the heroes' keys are built from the owner's value.
    return TextManager::GetText(
        owner == HeroSkillOwnerType::Familiar ? "@Familiar_Name" : Format("@{0}_Name_1", owner));
}

std::string HeroUpgradeWindow::PictureOf(HeroSkillOwnerType owner)
{
    return Format("UI/head_{0}", owner);
}

void HeroUpgradeWindow::Show(HeroSkillOwnerType owner)
{
    _owner = owner;
    _picture->SetSprite(SerializedSprite(PictureOf(owner)));
    _title->SetText(PartLongName(*_title, NameOfOwner(owner)));
    _chosen.clear();
    // The old choice is cleared first, else Wanted would still name a skill of the previous owner.
    // The owner must have at least one skill, as the first is taken without a check.
    Explain(DataManager::GetHeroSkillDatas(owner).front()->SkillId);
}

void HeroUpgradeWindow::Choose(const std::string& skill)
{
    // The exchange stores the new choice and returns the old one. The first click on a skill finds
    // another one there and explains it; the next click finds the same and buys. The choice stays
    // after that, so each further click tries one more level.
    if (std::exchange(_chosen, skill) == skill)
        return void(TryLearn(skill));
    Sound::Play("ui_trapbutton_push");
    Explain(skill);
}

bool HeroUpgradeWindow::TryLearn(const std::string& skill)
{
    // The profile decides whether the level can be had. Only a success is saved and raises Learnt,
    // but the skill is explained anew either way, and before Learnt, so that listeners find the
    // window up to date.
    const bool isLearnt = Profile().Upgrade.TryAddHeroSkillLevel(skill);
    if (isLearnt)
        UserProfile::Instance()->Save();
    Sound::Play(isLearnt ? "UI_Levelup" : "rune_putdown");
    Explain(skill);
    if (isLearnt)
        Learnt.Raise();
    return isLearnt;
}

void HeroUpgradeWindow::Refresh()
{
    const auto skills = DataManager::GetHeroSkillDatas(_owner);
    // The handlers copy the id, as the list of skills is gone when this method ends.
    _skills->Fill<HeroSkillButton>(skills, [this](auto& button, const HeroSkillData* skill) {
        const std::string& id = skill->SkillId;
        button.Show(*skill);
        button.SetChosen(id == Wanted());
        button.Clicked.Set(this, [this, id] { Choose(id); });
        button.HoverBegan.Set(this, [this, id] { Explain(id); });
        // The text falls back to the clicked skill. Without one, the last hovered skill stays
        // explained, and the learn button keeps meaning it.
        button.HoverEnded.Set(this, [this] {
            if (!_chosen.empty())
                Explain(_chosen);
        });
    });
    // They follow each other like a snake.
    constexpr float RoundTheName = 62; // base pixels
    const int perRow = _skills->ItemPerRow;
    const Vec2 step = (_skills->ItemSize + _skills->ItemSpacing) / PixelsPerUnit;
    std::vector<UILinks::Link> links;
    for (int i = 0; i < _skills->RowCount(); ++i)
    {
        // Odd rows run backwards. With 4 per row, skill 3 ends row 0 in column 3, skill 4 lies
        // right below it in column 4 - 1 - 0 = 3, and skill 5 follows in column 2.
        const int row = i / perRow, column = row % 2 == 0 ? i % perRow : perRow - 1 - i % perRow;
        _skills->Row(i).GetTransform().SetLocalPosition(
            Vec2{static_cast<float>(column), static_cast<float>(row)} * step);
        // Each link joins a skill to the one before it, and its flag tells whether the later one
        // has a level. The link that steps down into a new row gets the extra distance.
        if (i > 0)
            links.push_back({_skills->Row(i - 1), _skills->Row(i),
                             Profile().Upgrade.GetHeroSkillLevel(
                                 skills[static_cast<std::size_t>(i)]->SkillId) > 0,
                             i % perRow == 0 ? RoundTheName : 0});
    }
    _links->Show(links);
    ShowNumbers();
}

void HeroUpgradeWindow::ShowNumbers()
{
    // Each call of add puts one line into both texts, which keeps labels and numbers level with
    // each other. Cooldown and HP are left out when they are zero.
    const HeroSkills::Strength his = HeroSkills::Of(_owner);
    std::string labels, numbers;
    const auto add = [&](const char* label, const std::string& number) {
        labels += TextManager::GetLocalizedText(label) + "\n";
        numbers += number + "\n";
    };
    add("@UI_Damage", Format("{0:0.#}", his.Damage));
    if (his.Cooldown > 0)
        add("@UI_StrikesEvery", SecondsText(his.Cooldown, "0.0#"));
    if (his.HP > 0)
        add("@UI_HP", Format("{0:#,0}", his.HP));
    _labels->SetText(labels);
    _numbers->SetText(numbers);
}

// ---------------------------------------------------------------------------------- what is told

void HeroUpgradeWindow::Explain(const std::string& id)
{
    _explained = id;
    const HeroSkillData& skill = *DataManager::GetHeroSkillData(id);
    const int level = Profile().Upgrade.GetHeroSkillLevel(id);
    const bool isFull = IsFullyLearnt(skill);
    // A full skill has no obstacle; without this check WhyLocked could still complain about the
    // price of a further level.
    const std::string obstacle = isFull ? std::string() : WhyLocked(skill);
    _skillName->SetText(skill.Name);
    _skillLevel->SetText(isFull ? Format("{0}", level)
                                : Format("{0} › ^C9FE56EFF{1}^R", level, level + 1));
    _skillText->SetText(TextOf(skill) + (obstacle.empty() ? "" : "\n^CFF9384FF" + obstacle + "^R"));
    _learnButton->GetObject().SetActive(!isFull);
    // While one skill is chosen and another hovered, the button is off: a click would buy the
    // chosen one, not the one whose text is read.
    _learnButton->SetInteractable(id == Wanted() && Profile().Upgrade.CanLearnHeroSkill(id));
    _price->Show(PriceOf(skill), IsPaidFor(skill));
    // Comes after _explained is set, because the highlight of the buttons is taken from Wanted.
    Refresh();
}

// With the numbers that it has, and those that it would have.
std::string HeroUpgradeWindow::TextOf(const HeroSkillData& skill)
{
    const int level = Profile().Upgrade.GetHeroSkillLevel(skill.SkillId);
    const auto tell = [&](int (HeroSkillData::*value)(int) const) {
        // At level 2 this reads the value of level 2 › that of level 3, at level 0 the next value
        // alone, and for a full skill the present one alone. The next value is computed in each
        // case, so the getters must bear a level above the maximum.
        const int now = (skill.*value)(level), next = (skill.*value)(level + 1);
        return IsFullyLearnt(skill) ? Format("{0}", now)
               : level == 0         ? Format("^C9FE56EFF{0}^R", next)
                                    : Format("{0} › ^C9FE56EFF{1}^R", now, next);
    };
    // The first value of the next level also picks the wording of the counted text.
    return Format(TextManager::GetCountedText(skill.Description, skill.GetValue1(level + 1)),
                  tell(&HeroSkillData::GetValue1), tell(&HeroSkillData::GetValue2));
}

std::string HeroUpgradeWindow::WhyLocked(const HeroSkillData& skill)
{
    // Only the first obstacle is told: a missing skill before missing levels, and the price last.
    if (const HeroSkillData* missing = MissingSkill(skill))
        return TextManager::Format("@SkillUI_NeedToLearnSkill",
                                   TextManager::GetText(missing->Name));
    if (const int levels = MissingLevels(skill); levels > 0)
        return TextManager::Count("@SkillUI_NeedMoreTreePoints", levels);
    return IsPaidFor(skill) ? std::string()
                            : TextManager::GetLocalizedText("@UI_NotEnoughSoulFragments");
}
