/*
 * Shows the mastery tab with the player's gems and lets the changes made since opening be taken
 * back. OnInitialize saves the levels, and CanDiscard, the question and the discarding all compare
 * with or return to that copy. The tab's Changed event leads to UpdateGem, which refreshes both
 * the number and the discard button. If the loadout is enabled when the window has gone, its
 * panels are shown anew.
 */
#include "meta/MasterUpgradeWindow.h"

#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "meta/TrapMastery.h"
#include "meta/UpgradeWindow.h"
#include "profile/UserProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/framework/MessageBox.h"
#include "ui/tutorial/TutorialManager.h"

#include <cstdlib>

COMPONENT(MasterUpgradeWindow, UIWindow, _masteryTab, _gems, _resetButton, _discardButton,
          _doneButton);

void MasterUpgradeWindow::OnInitialize(bool isFirstTime)
{
    if (!UserProfile::Instance())
        return;
    // Added once only; a second round would run each handler twice for a click.
    if (isFirstTime)
    {
        _masteryTab->Changed.Add(this, [this] { UpdateGem(); });
        _resetButton->Clicked.Add(this, [this] { _masteryTab->OnClickResetButton(); });
        _discardButton->Clicked.Add(this, [this] { OnClickCloseButton(); });
        _doneButton->Clicked.Add(this, [this] { HideWindow(); });
    }
    _levelsOnOpen.SaveLevels();
    // No number has been shown yet, so the first UpdateGem sets it at once instead of counting.
    // This and the saved levels come before Show, so that an update during it finds them ready.
    _gem = -1;
    _masteryTab->Show();
}

void MasterUpgradeWindow::OnShowFinished()
{
    if (auto* lessons = TutorialManager::Instance())
        lessons->ShowTutorial(StandaloneTutorialType::TrapMastery);
}

void MasterUpgradeWindow::UpdateGem()
{
    const int gems = TrapMastery::Gems();
    // A count still running would write into the same text as the new one.
    StopRoutine(_counting);
    // From 120 to 121 the number just changes; from 120 to 150 it counts.
    if (_gem < 0 || std::abs(gems - _gem) <= 1)
        _gems->SetText(Format("{0:#,0}", gems));
    else
        _counting = StartRoutine(Coroutine_CountGems(_gem, gems));
    // Holds the goal, not the number on view: a change in the middle of a count starts the next
    // one from the earlier goal.
    _gem = gems;
    _discardButton->SetInteractable(CanDiscard());
}

Routine MasterUpgradeWindow::Coroutine_CountGems(int from, int to)
{
    constexpr float Duration = 0.2f; // seconds
    for (float time = 0; time < Duration; time += Time::Real.Delta)
    {
        // From 100 to 200, half of the duration shows 150.
        _gems->SetText(Format(
            "{0:#,0}", from + static_cast<int>(time / Duration * static_cast<float>(to - from))));
        co_await NextFrame();
    }
    // The loop stops before the share reaches 1, so the exact number is set here.
    _gems->SetText(Format("{0:#,0}", to));
}

bool MasterUpgradeWindow::CanDiscard() const
{
    const UserProfile* player = UserProfile::Instance();
    return player && !player->IsInRun() && !_levelsOnOpen.Changes().empty();
}

bool MasterUpgradeWindow::TryHandleBack()
{
    // Takes the same way as the discard button, so changes that can be discarded bring up the
    // question first.
    OnClickCloseButton();
    return true;
}

void MasterUpgradeWindow::OnClickCloseButton()
{
    if (!CanDiscard())
        return HideWindow();
    std::string changes;
    // The first change starts on a new line below the question, the others follow after commas,
    // each as name, old level and new level.
    for (const auto& [type, from, to] : _levelsOnOpen.Changes())
        changes += Format("{0}{1} {2} › {3}", changes.empty() ? "\n" : ", ",
                          TextManager::GetText(DataManager::GetTrapData(type)->Name), from, to);
    const auto discard = [this] {
        // Restored before saving, so that the profile is written with the old levels.
        _levelsOnOpen.RestoreLevels();
        UserProfile::Instance()->Save();
        HideWindow();
    };
    // The back key presses the second one, which loses nothing.
    constexpr std::size_t LongText = 90;
    // The size counts bytes, not letters, so names with accents or other scripts reach the limit
    // sooner.
    MessageBox::CreateMessageBox(
        TextManager::GetLocalizedText("@UI_Mastery_DiscardQuestion") + changes, GetObject(),
        "@UI_Mastery_Discard", discard, "@UI_Mastery_Keep", [this] { HideWindow(); },
        changes.size() > LongText);
}

void MasterUpgradeWindow::OnHideFinished()
{
    // Without the loadout there is no belt or deck to bring up to date.
    if (!LoadOutMenu::IsLoadOutEnabled())
        return;
    // Traps of another strength don't stand again as they stood.
    UserProfile::StageProfile()->TrapInstallInfos.clear();
    if (auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        belt->ShowDeck();
    if (auto* loadout = GameUIManager::Panel<LoadOutMenu>())
        loadout->ShowWindow();
}
