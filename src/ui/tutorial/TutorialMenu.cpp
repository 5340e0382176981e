#include "ui/tutorial/TutorialMenu.h"

#include "engine/audio/Sound.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "engine/ui/UIToggle.h"
#include "profile/UserProfile.h"
#include "ui/tutorial/ProtipWindow.h"
#include "ui/tutorial/TutorialPage.h"

#include <algorithm>
#include <array>

COMPONENT(TutorialMenu, UIWindow, _tutorials, _buttons, _title, _page, _tipsButton);

// Of what one does on the map, nothing is told before there is one.
static bool NeedsMap(StandaloneTutorialType page)
{
    using enum StandaloneTutorialType;
    constexpr std::array Pages = {SkillTree, Sigil,         Item,          Difficulty,
                                  ShopGold,  TerrainGroups, TerrainEffects};
    return Contains(Pages, page);
}

// What the last keeper has written must be found first.
static bool IsListed(StandaloneTutorialType page)
{
    if (NeedsMap(page) && !Template::Find("WorldMap"))
        return false;
    const UserProfile* profile = UserProfile::Instance();
    const bool isMemoir =
        page >= StandaloneTutorialType::Memoir1 && page <= StandaloneTutorialType::Memoir9;
    return !isMemoir || (profile && !profile->Game.IsStandaloneTutorialAvailable(page));
}

void TutorialMenu::OnInitialize(bool isFirstTime)
{
    _pause = TimeManager::Hold(0);
    if (isFirstTime)
        _tipsButton->Clicked.Add(this, [this] {
            if (!_tips)
                _tips = Spawn<ProtipWindow>("ProtipWindow", *GetObject().Parent());
            _tips->ShowWindow();
        });
    _listed.clear();
    std::ranges::copy_if(_tutorials, std::back_inserter(_listed), IsListed);
    _buttons->Fill<UIToggle>(_listed, [this](UIToggle& button, StandaloneTutorialType page) {
        button.SetText(TutorialPage::TitleOf(page));
        button.Clicked.Set(this, [this, page] { OpenPage(page); });
    });
    Choose(std::min(_chosen, _buttons->RowCount() - 1));
}

void TutorialMenu::Choose(int index)
{
    _chosen = index;
    for (int i = 0; i < _buttons->RowCount(); ++i)
        _buttons->Row<UIToggle>(i).SetToggled(i == index, Notify::No);
    const StandaloneTutorialType page = _listed.at(static_cast<std::size_t>(index));
    _title->SetText(TutorialPage::TitleOf(page));
    _page->Show(page);
    _tipsButton->GetObject().SetActive(page == StandaloneTutorialType::Protip);
}

void TutorialMenu::OpenPage(StandaloneTutorialType page)
{
    if (!IsWindowVisible())
        ShowWindow();
    if (const auto found = std::ranges::find(_listed, page); found != _listed.end())
        Choose(static_cast<int>(found - _listed.begin()));
}
