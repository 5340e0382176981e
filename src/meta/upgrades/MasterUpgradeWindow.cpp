/*
 * Holds the upgrade pages together and lets the player take back what he bought since opening.
 * OnInitialize saves the levels, sets up the pages and chooses the first one. The saved levels
 * decide whether there is something to discard, which the close button asks about. Once the window
 * is hidden and the loadout is enabled, a dirty page ends the waiting battle, while otherwise belt
 * and loadout are shown again.
 */
#include "meta/upgrades/MasterUpgradeWindow.h"

#include "battle/control/GameManager.h"
#include "data/texts/Lists.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "meta/upgrades/MasteryPage.h"
#include "meta/upgrades/SigilWindow.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/framework/MessageBox.h"
#include "ui/tutorial/TutorialManager.h"

COMPONENT(MasterUpgradeWindow, PagedWindow, _discardButton);

void MasterUpgradeWindow::OnInitialize(bool isFirstTime)
{
    if (!UserProfile::Instance())
        return;
    if (isFirstTime)
        _discardButton->Clicked.Add(this, [this] { Discard(); });
    // Taken before any page opens, so that whatever is bought from now on counts as a change.
    _levelsOnOpen.SaveLevels();
    PagedWindow::OnInitialize(isFirstTime);
    // _isShown is still false here, so OnPageChanged stays silent about pages that are merely
    // passed through. ExplainPage then speaks once, for the page that remains.
    ChooseFirstPage();
    // Now, before he begins to click.
    _isShown = true;
    ExplainPage();
}

// The page that has led him here: gems wait for his traps, after a battle and where the map's
// lesson points at them. Else the map marks a first sigil.
void MasterUpgradeWindow::ChooseFirstPage()
{
    const GameManager* battle = GameManager::Instance();
    const auto* lessons = TutorialManager::Instance();
    // With a battle, only its end leads to mastery, and the lesson isn't asked; sigils are
    // considered only without a battle.
    if (battle ? battle->IsOver() : lessons && lessons->ShownStep() == TutorialType::TrapUpgrade)
        Open(*Find<MasteryPage>());
    else if (!battle && SigilWindow::HasFirstSigil())
        Open(*Find<SigilWindow>());
}

void MasterUpgradeWindow::OnPageChanged()
{
    _discardButton->SetInteractable(CanDiscard());
    if (_isShown)
        ExplainPage();
}

void MasterUpgradeWindow::ExplainPage()
{
    auto* lessons = TutorialManager::Instance();
    if (!lessons)
        return;
    if (dynamic_cast<MasteryPage*>(Page()))
        lessons->ShowTutorial(StandaloneTutorialType::TrapMastery);
    else if (dynamic_cast<SigilWindow*>(Page()))
        lessons->ShowTutorial(StandaloneTutorialType::Sigil);
}

bool MasterUpgradeWindow::CanDiscard() const
{
    UserProfile* player = UserProfile::Instance();
    return player && player->Belongings().HasDiscard() && !_levelsOnOpen.Changes().empty();
}

bool MasterUpgradeWindow::TryHandleBack()
{
    // The page goes first, so that it can close something of its own. If it has nothing to close,
    // the window does; the key counts as handled in both cases.
    if (!Page() || !Page()->TryHandleBack())
        OnClickCloseButton();
    return true;
}

// Who thinks better of it goes on choosing.
void MasterUpgradeWindow::Discard()
{
    // Restored before saving, so that the profile on disk has the old levels too.
    _levelsOnOpen.RestoreLevels();
    UserProfile::Instance()->Save();
    Sound::Play("anvil");
    Open(*Page()); // anew
}

void MasterUpgradeWindow::OnClickCloseButton()
{
    if (!CanDiscard())
        return HideWindow();
    std::string changes;
    // One entry for each change, with the level before and after, such as 2 › 5.
    for (const MasteryLevels::Change& change : _levelsOnOpen.Changes())
        AddToList(changes, Format("{0} {1} › {2}", change.Name(), change.From, change.To));
    const auto discard = [this] {
        Discard();
        HideWindow();
    };
    // The back key presses the second one, which loses nothing.
    constexpr std::size_t LongText = 90;
    // Both answers close the window; the first one restores the levels before that. A list of more
    // than 90 characters sets the last argument.
    MessageBox::CreateMessageBox(
        TextManager::GetLocalizedText("@UI_Mastery_DiscardQuestion") + "\n" + changes, GetObject(),
        "@UI_Mastery_Discard", discard, "@UI_Mastery_Keep", [this] { HideWindow(); },
        changes.size() > LongText);
}

void MasterUpgradeWindow::OnHideFinished()
{
    if (!LoadOutMenu::IsLoadOutEnabled())
        return;
    // Gold and lives are counted when a battle begins.
    if (IsDirty())
    {
        BattleExit::ExitGame(GetObject().GetWorld(), true);
        if (BattleExit::KeptView)
            BattleExit::KeptView->IsInLoadout = true;
        return;
    }
    // No page is dirty: the battle stays, and its belt is drawn again before the loadout returns.
    if (auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        belt->ShowDeck();
    if (auto* loadout = GameUIManager::Panel<LoadOutMenu>())
        loadout->ShowWindow();
}
