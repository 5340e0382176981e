/*
 * Fills a list of toggles with the titles of the help pages and shows the chosen page beside it.
 * Show builds _listed from _tutorials, leaving out memoirs not yet found, and makes one button for
 * each entry. Both a click and Show itself end in Choose, which keeps buttons, heading, page and
 * tips button in step. Row i of the buttons stands for _listed[i], so the two must be filled
 * together.
 */
#include "ui/tutorial/TipsPage.h"

#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIToggle.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/tutorial/ProtipWindow.h"
#include "ui/tutorial/TutorialMenu.h"
#include "ui/tutorial/TutorialPage.h"

#include <algorithm>

COMPONENT(TipsPage, UpgradePage, _tutorials, _buttons, _heading, _page, _tipsButton);

// What the last keeper has written must be found first.
static bool IsKnown(StandaloneTutorialType page)
{
    const UserProfile* profile = UserProfile::Instance();
    const bool isMemoir =
        page >= StandaloneTutorialType::Memoir1 && page <= StandaloneTutorialType::Memoir9;
    // "Available" means still to be shown: reading a page takes that state from it, so a memoir is
    // known once it is no longer available. Without a profile no memoir is listed.
    return !isMemoir || (profile && !profile->Game.IsStandaloneTutorialAvailable(page));
}

void TipsPage::Awake()
{
    UpgradePage::Awake();
    _tipsButton->Clicked.Add(this, [this] {
        // Made at the first click and kept for later ones.
        if (!_tips)
            _tips = Spawn<ProtipWindow>(
                "ProtipWindow", *GetObject().GetInParents<TutorialMenu>()->GetObject().Parent());
        _tips->ShowWindow();
    });
}

void TipsPage::Show()
{
    _listed.clear();
    std::ranges::copy_if(_tutorials, std::back_inserter(_listed), IsKnown);
    _buttons->Fill<UIToggle>(_listed, [this](UIToggle& button, StandaloneTutorialType page) {
        button.SetText(TutorialPage::TitleOf(page));
        button.Clicked.Set(this, [this, page] { Choose(page); });
    });
    // The page chosen last time stays chosen if it is still listed. At first _chosen is Count, and
    // the first entry takes over, so at least one page must be listed.
    Choose(IsListed(_chosen) ? _chosen : _listed.front());
}

bool TipsPage::IsListed(StandaloneTutorialType page) const { return Contains(_listed, page); }

void TipsPage::Choose(StandaloneTutorialType page)
{
    _chosen = page;
    for (int i = 0; i < _buttons->RowCount(); ++i)
        _buttons->Row<UIToggle>(i).SetToggled(_listed[static_cast<std::size_t>(i)] == page,
                                              Notify::No);
    _heading->SetText(TutorialPage::TitleOf(page));
    _page->Show(page);
    _tipsButton->GetObject().SetActive(page == StandaloneTutorialType::Protip);
}
