/*
 * Lets the player pick an ascension level, tells what it would change, and leads on to the
 * upgrades, either to ascend or to abandon. Tabs and level buttons all end in
 * SetTargetAscensionCount, which limits the level and then redraws level, effects and status.
 * During a run the same window merely tells of the level that applies.
 */
#include "meta/ascension/AscensionMenu.h"

#include "battle/control/economy/BattleEconomy.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIProgressBar.h"
#include "engine/ui/UITabs.h"
#include "meta/ascension/AscensionUpgradeWindow.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/widgets/LongNames.h"
#include "ui/framework/widgets/UIColors.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <algorithm>
#include <cmath>

COMPONENT(AscensionMenu, UIWindow, _tabs, _titleText, _levelText, _statusText, _currentLevelText,
          _gainLevelText, _currentEXPBar, _gainEXPBar, _lasting, _effects, _levelUpButton,
          _levelDownButton, _actionButton, _backButton);

static bool IsInRun() { return UserProfile::Instance()->IsInRun(); } // then it only tells

void AscensionMenu::OnInitialize(bool isFirstTime)
{
    // Handlers are added once only; added at each opening, one click would move the level several
    // steps.
    if (isFirstTime)
    {
        _tabs->Chosen.Add(this, [this](int tab) { Turn(static_cast<Tab>(tab)); });
        _levelUpButton->Clicked.Add(this,
                                    [this] { SetTargetAscensionCount(_targetAscensionLevel + 1); });
        _levelDownButton->Clicked.Add(
            this, [this] { SetTargetAscensionCount(_targetAscensionLevel - 1); });
        _actionButton->Clicked.Add(this, [this] { OnClickAction(); });
        _backButton->Clicked.Add(this, [this] { HideWindow(); });
    }
    _tabs->GetObject().SetActive(!IsInRun());
    _lasting->SetActive(!IsInRun());
    _actionButton->GetObject().SetActive(!IsInRun());
    if (IsInRun()) // in the middle, as it stands alone
        _backButton->GetTransform().SetLocalPosition(
            {0, _backButton->GetTransform().LocalPosition().Y});
    _titleText->SetText(
        TextManager::Format("@UI_Ascension_Now", Profile().Game.AppliedAscensionCount()));
    // Set when the upgrades were left: tab and level stay as they were chosen. The exchange clears
    // it, so the next ordinary opening starts afresh on the first tab.
    if (std::exchange(_comesBack, false))
        return SetTargetAscensionCount(_targetAscensionLevel);
    // The tabs are kept from notifying, and Turn is called directly, so it runs exactly once.
    _tabs->Choose(Ascend, Notify::No);
    Turn(Ascend);
}

void AscensionMenu::Turn(Tab tab)
{
    // Has to be set first, as the limit and all the texts below depend on the tab.
    _tab = tab;
    // The comparison adds 1 on the Ascend tab: with 3 applied it proposes 4 there, and 3 on the
    // other.
    SetTargetAscensionCount(Profile().Game.AppliedAscensionCount() + (tab == Ascend));
}

int AscensionMenu::MaxAscensionLevel() const
{
    // With a best of 5, Ascend reaches up to 6 and Abandon up to 5, both capped by
    // MaxAscensionLevel.
    return std::min(Profile().Game.BestAscensionCount + (_tab == Ascend),
                    BattleEconomy::MaxAscensionLevel);
}

void AscensionMenu::SetTargetAscensionCount(int count)
{
    const int most = MaxAscensionLevel();
    // In a run the wanted count is ignored. Otherwise it is clamped, so callers may pass one step
    // too many.
    _targetAscensionLevel =
        IsInRun() ? Profile().Game.AppliedAscensionCount() : std::clamp(count, 0, most);
    _levelUpButton->GetObject().SetActive(!IsInRun() && _targetAscensionLevel < most);
    _levelDownButton->GetObject().SetActive(!IsInRun() && _targetAscensionLevel > 0);
    InitLevel();
    InitEffectText();
    InitStatusText();
}

// What was gained beyond the last level counts for the conqueror from the next life on.
void AscensionMenu::InitLevel()
{
    _levelText->SetText(TextManager::Format("@UI_Ascension_Level", _targetAscensionLevel));
    const auto show = [](TextMesh& text, UIProgressBar& bar, std::int64_t exp) {
        // The level is worked out from the bare experience, but the progress from a total that
        // includes all it takes to reach MaxLevel, so that part is added for the bar.
        const auto before = DataManager::CalcLevelRequiredEXP(GameConstants::MaxLevel, 0);
        text.SetText(std::to_string(DataManager::CalcCurrentConquerorLevel(exp)));
        bar.SetValue(DataManager::CalcCurrentLevelProgress(before + exp), Notify::No);
    };
    const std::int64_t now = Profile().Game.AscensionAccEXP;
    show(*_currentLevelText, *_currentEXPBar, now);
    // A negative gain counts as 0, so the second bar never falls behind the first.
    show(*_gainLevelText, *_gainEXPBar,
         now + std::max<std::int64_t>(Profile().Game.OverGainEXP(), 0));
}

// What would come is red, what would go is green.
void AscensionMenu::InitEffectText()
{
    const int applied = Profile().Game.AppliedAscensionCount(), target = _targetAscensionLevel;
    std::vector<std::string> lines;
    // With 2 applied and 1 upgrade point it announces 2 + 1 - 1 = 2; with 3 points or more the
    // line is left out.
    if (const int more = applied + 1 - Profile().Game.AscensionUpgradePoint;
        !IsInRun() && _tab == Ascend && more > 0)
        lines.push_back("^C9FE56EFF" + TextManager::Count("@UI_Ascension_Gift", more));
    if (const int levels = BattleEconomy::GetOriginalAscensionUnitLevelBonus(target);
        !IsInRun() && levels > 0)
        lines.push_back(
            StatTexts::GetDifficultyModifierDesc("UnitLevel", static_cast<float>(levels)));
    // Runs to the higher of both levels, so that rules about to go are listed too. With 3 applied
    // and a target of 1, level 1 is plain and 2 and 3 get a minus; with a target of 4, only level
    // 4 gets a plus.
    const int highest = std::min(std::max(target, applied), BattleEconomy::MaxAscensionLevel);
    for (int level = 1; level <= highest; ++level)
        for (const std::string& rule : StatTexts::GetAscensionRules(level, IsInRun()))
            lines.push_back((level > applied  ? "^CFF9384FF+ "
                             : level > target ? "^C9FE56EFF– "
                                              : "") +
                            rule);
    // A multiplier of 1.25 gives 25. It is rounded below, since a float product may end just under
    // the whole number and the cast alone would cut it down by one.
    const float more = (BattleEconomy::GetAscensionEXPMultiplier(target) - 1) * 100;
    if (more > 0)
        lines.push_back("^C9FE56EFF" + TextManager::Format("@UI_Ascension_XPBonus",
                                                           static_cast<int>(std::nearbyint(more))));
    if (lines.empty())
        lines.emplace_back("@No_Effect");
    else if (target == applied && !IsInRun())
        lines.emplace_back("@UI_Ascension_Same");
    _effects->Fill<TextMesh>(lines,
                             [](TextMesh& row, const std::string& line) { row.SetText(line); });
}

// Empty: nothing stands in the way.
static std::string Conditions()
{
    std::string missing;
    if (Profile().Game.IsAscensionAvailable())
        return missing;
    if (!Profile().Game.IsAscensionAvailableGeneral())
        missing = TextManager::GetLocalizedText("@UI_Ascension_Condition");
    constexpr int FirstLevel = 10; // of the conqueror
    // Holds only for somebody who has never ascended. Both conditions can be missing at once, and
    // then stand on lines of their own.
    if (!Profile().Game.IsAscended() && Profile().Game.CalcCurrentConquerorLevel() < FirstLevel)
        missing += (missing.empty() ? "" : "\n") +
                   TextManager::GetLocalizedText("@UI_Ascension_FirstCondition");
    return missing;
}

// All that a life leaves behind, and all that it hands on.
static std::string Consequences(bool isAbandoning)
{
    return TextManager::GetLocalizedText(isAbandoning ? "@UI_Ascension_Abandon_Desc"
                                                      : "@UI_Ascension_Description") +
           "\n" + TextManager::GetLocalizedText("@UI_Ascension_Fate");
}

void AscensionMenu::InitStatusText()
{
    constexpr int MostLines = 9; // above the conqueror
    if (IsInRun())
        return _statusText->SetText("@UI_Ascension_OfRun");
    const bool isAbandoning = _tab == Abandon;
    // Abandoning has no conditions, so its button can always be pressed.
    const std::string missing = isAbandoning ? std::string() : Conditions();
    SetLongText(*_statusText, missing.empty() ? Consequences(isAbandoning) : missing, MostLines);
    _statusText->SetColor(missing.empty() ? UIColors::Text : UIColors::Bad);
    _actionButton->SetText(isAbandoning ? "@UI_Ascension_Abandon" : "@UI_Ascension_Ascend");
    _actionButton->SetInteractable(missing.empty());
}

void AscensionMenu::OnClickAction()
{
    Sound::Play("consumableunlock");
    Sound::Play("metal_lock");
    // Only yes has an action, and it leads to the upgrades.
    MessageBox::CreateMessageBox(
        _tab == Abandon ? Consequences(true) : "@UI_Ascension_Question", GetObject(), "@UI_Yes",
        [this] { OpenUpgrades(); }, "@UI_No", {}, _tab == Abandon);
}

void AscensionMenu::OpenUpgrades()
{
    using Mode = AscensionUpgradeWindow::OpenMode;
    Sound::Play("metal_lock");
    // Spawned when first needed and then kept, so its handler is added just once. It gets this
    // window's parent, not this window, which is about to be hidden.
    if (!_upgrades)
    {
        _upgrades = Spawn<AscensionUpgradeWindow>("AscensionUpgradeWindow", *GetObject().Parent());
        _upgrades->Left.Add(this, [this] {
            // Must be set before ShowWindow, since OnInitialize reads it.
            _comesBack = true;
            ShowWindow();
        });
    }
    HideWindow();
    _upgrades->Show(_targetAscensionLevel, _tab == Abandon ? Mode::Abandon : Mode::Ascend);
}
