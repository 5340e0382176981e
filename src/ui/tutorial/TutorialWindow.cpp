/*
 * Shows one help page, holds battle time at 0, and keeps clicks on the cover from closing it until
 * a timer has run out. Once hidden, it reports the page as read and destroys itself.
 */
#include "ui/tutorial/TutorialWindow.h"

#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialPage.h"

COMPONENT(TutorialWindow, UIWindow, _title, _page, _progressBar, _clickBlockTime);

void TutorialWindow::OnInitialize(bool)
{
    Sound::Play("tutorial");
    _title->SetText(TutorialPage::TitleOf(_pageType));
    _page->Show(_pageType);
    _clickBlockTimer = _clickBlockTime;
    _pause = TimeManager::Hold(0);
}

void TutorialWindow::Update()
{
    // Counted in real time, as the battle's stands still.
    _clickBlockTimer -= Time::Real.Delta;
    _progressBar->GetObject().SetActive(_isImpatient && _clickBlockTimer > 0);
    _progressBar->SetValue(_clickBlockTimer / _clickBlockTime);
}

void TutorialWindow::OnClickBlackCover()
{
    constexpr float Impatience = 0.1f; // seconds off the wait
    if (_clickBlockTimer <= 0)
        return UIWindow::OnClickBlackCover();
    // With a wait of 3 seconds, ten early clicks take a whole one off. The click that uses up the
    // rest doesn't close the page yet; the next one does.
    _clickBlockTimer -= Impatience;
    _isImpatient = true;
}

void TutorialWindow::OnHideFinished()
{
    if (auto* lesson = TutorialManager::Instance())
        lesson->HideTutorial(_pageType);
    GetObject().Destroy();
}
