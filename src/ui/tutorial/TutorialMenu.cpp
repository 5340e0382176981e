/*
 * Holds battle time at 0 from its opening until it is hidden, and leads straight to one page of
 * the tips when asked.
 */
#include "ui/tutorial/TutorialMenu.h"

#include "engine/scene/Template.h"
#include "ui/tutorial/TipsPage.h"

COMPONENT(TutorialMenu, PagedWindow);

void TutorialMenu::OnInitialize(bool isFirstTime)
{
    _pause = TimeManager::Hold(0);
    PagedWindow::OnInitialize(isFirstTime);
}

void TutorialMenu::OpenPage(StandaloneTutorialType page)
{
    if (!IsWindowVisible())
        ShowWindow();
    auto* tips = Find<TipsPage>();
    if (!tips || !tips->IsListed(page))
        return;
    Open(*tips);
    // Last, so that the page asked for stays chosen.
    tips->Choose(page);
}
