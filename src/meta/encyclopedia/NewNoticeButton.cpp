/*
 * Runs a notice of a new enemy or a tip from waiting to its end. Init fills in the texts and
 * starts Coroutine_Life, which stays hidden for the delay and until there is room, slides the
 * notice in, runs the bar down and destroys it. A click ends it early and opens the help at its
 * subject. A unit type of NoUnit marks a tip throughout.
 */
#include "meta/encyclopedia/NewNoticeButton.h"

#include "battle/control/GameManager.h"
#include "data/units/EnemyData.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIProgressBar.h"
#include "meta/encyclopedia/Encyclopedia.h"
#include "meta/encyclopedia/NewNoticeContainer.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/lessons/HelpPages.h"
#include "ui/tutorial/TutorialManager.h"
#include "ui/tutorial/TutorialMenu.h"
#include "ui/tutorial/TutorialPage.h"

COMPONENT(NewNoticeButton, UIButton, _contents, _picture, _titleText, _topicText, _progressBar,
          _key);

void NewNoticeButton::Init(StandaloneTutorialType newTuto, UnitType newUnitType, float showDelay,
                           float hideTime)
{
    _tutorialType = newTuto;
    _lastEncounterUnit = newUnitType;
    const bool isTip = newUnitType == NoUnit;
    _titleText->SetText(isTip ? "@Notice_Tip" : "@Notice_NewEnemy");
    _topicText->SetText(isTip ? TutorialPage::TitleOf(newTuto)
                              : EnemyData::Of(newUnitType).Name.front());
    _picture->SetSprite(
        SerializedSprite(isTip ? "UI/icon_help" : Format("UI/head_{0}", newUnitType)));
    _key->SetActive(isTip);
    _contents->SetActive(false);
    Clicked.Add(this, [this] { OpenEncyclopediaWindow(); });
    StartRoutine(Coroutine_Life(showDelay, hideTime));
}

Routine NewNoticeButton::Coroutine_Life(float showDelay, float hideTime)
{
    co_await GameSeconds(showDelay);
    // Looked for among the parents, so a notice must be created below a container.
    const auto* place = GetObject().GetInParents<NewNoticeContainer>();
    const auto isOver = [] { // results would cover it
        const GameManager* battle = GameManager::Instance();
        return battle && battle->IsOver();
    };
    // All three must hold at the same moment. The time spent waiting here is not taken from
    // hideTime.
    co_await Until(
        [=] { return !TutorialManager::IsWatchingTutorial() && place->HasRoom() && !isOver(); });
    // Set before the next wait, so that HasRoom counts this notice when others ask.
    _isShown = true;
    _contents->SetActive(true);
    if (auto* help = GameUIManager::Panel<HelpPages>(); help && _lastEncounterUnit == NoUnit)
        help->OnTipSeen(_tutorialType);
    StartRoutine(Coroutine_SlideIn());
    // The bar runs in game time: with 10 seconds it is at 0.75 after 2.5.
    for (Passage life(Time::Game, hideTime); life.GoesOn(); co_await NextFrame())
        _progressBar->SetValue(1 - life, Notify::No);
    GetObject().Destroy();
}

Routine NewNoticeButton::Coroutine_SlideIn()
{
    constexpr float Seconds = 0.5f, Aside = -1.7f; // units
    Sound::Play("card_move");
    // Moves only the contents, from x = -1.7 to 0; the height of the notice itself is set by the
    // container.
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
        _contents->GetTransform().SetLocalPosition({Aside * (1 - EaseOut(way)), 0});
    Sound::Play("corkpop");
}

void NewNoticeButton::OpenEncyclopediaWindow()
{
    GetObject().Destroy();
    auto* help = GameUIManager::Panel<HelpPages>();
    TutorialMenu* menu = help ? help->OpenEncyclopedia(_tutorialType) : nullptr;
    auto* creatures = menu ? menu->Find<Encyclopedia>() : nullptr;
    // A tip is done here, as its type was handed to OpenEncyclopedia.
    if (!creatures || _lastEncounterUnit == NoUnit)
        return;
    // The page is opened first, since scrolling needs its rows.
    menu->Open(*creatures);
    creatures->SetScrollAreaToTarget(_lastEncounterUnit);
}
