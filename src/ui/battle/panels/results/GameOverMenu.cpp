/*
 * Runs the window at the end of a battle, from the first look at the result until the player
 * leaves. OnResults opens it, Open picks the victory or the defeat window, and Coroutine_Show
 * plays the steps in order while _phase goes from Opening through Telling to Told. Two values
 * guard the buttons meanwhile: _readAt is the time from which a press counts, and _leaves keeps a
 * wish to leave that came too early, which the show fulfils at its end. Endless play hides the
 * window, and the next results open it again.
 */
#include "ui/battle/panels/results/GameOverMenu.h"

#include "battle/control/Battle.h"
#include "battle/control/waves/SpawnManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/audio/Music.h"
#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"
#include "engine/sprites/Sprite.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UIButton.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/BattleExit.h"
#include "ui/battle/panels/OtherWindows.h"
#include "ui/battle/panels/news/UIImpact.h"
#include "ui/battle/panels/results/DefeatHints.h"
#include "ui/battle/panels/results/ResultsFireworks.h"
#include "ui/battle/panels/results/ResultsGems.h"
#include "ui/battle/panels/results/ResultsMissions.h"
#include "ui/battle/panels/results/ResultsPace.h"
#include "ui/battle/panels/results/ResultsTallies.h"
#include "ui/battle/panels/results/gains/UnlockBoxes.h"
#include "ui/battle/panels/results/gains/UnlockNews.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/GameInputManager.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

COMPONENT(GameOverMenu, Component, _victoryWindow, _defeatWindow, _blackCover, _titleText,
          _waveText, _gemCountText, _gems, _pace, _tallies, _missions, _boxes, _hints, _fireworks,
          _doneButton, _restartButton, _endlessButton, _skipButton, _screenshotModeButton,
          _masteryButton, _defeatDoneButton, _defeatRestartButton, _defeatMasteryButton);

namespace
{
// When the music comes to its end.
float GemDelay(const BattleResult& result) { return result.IsFlawless ? 6.9f : 5.66f; }
} // namespace

void GameOverMenu::Awake()
{
    if (Battle* battle = Battle::Instance())
        battle->AddScreen(*this);
    // Wraps what a button does. In screenshot mode a press just brings the window back, and before
    // _readAt it does nothing but, in the defeat window, put off the moment from which presses
    // count.
    const auto onClick = [this](UIButton& button, auto act) {
        button.Clicked.Add(this, [this, act] {
            if (IsScreenshotModeOn()) // out of sight, it was pressed by a key
                SetScreenshotMode(false);
            else if (Time::Real.Now > _readAt)
                act();
            else if (_phase != Phase::Opening && !IsCounted())
                LetButtonsBeRead(); // he still clicks what lay there, and would lose it
        });
    };
    for (const auto& done : {_doneButton, _defeatDoneButton})
        onClick(*done, [this] { Leave(false); });
    for (const auto& restart : {_restartButton, _defeatRestartButton})
        onClick(*restart, [this] { Leave(true); });
    for (const auto& mastery : {_masteryButton, _defeatMasteryButton})
        onClick(*mastery,
                [this] { OtherWindows::Open(OtherWindows::Mastery, *GetObject().Parent()); });
    // The window shakes as a gem lands on it.
    _gems->Landed.Add(this, [this] {
        StartRoutine(UIImpact::Coroutine_Shake(*this, _windowTransform, {}, UIImpact().Shaking));
    });
    onClick(*_endlessButton, [this] { OnClickEndless(); });
    _skipButton->Clicked.Add(this, [this] { SkipShow(); });
    _screenshotModeButton->Clicked.Add(this, [this] { SetScreenshotMode(!IsScreenshotModeOn()); });
    // A tap beside the buttons.
    for (const auto& place : {_blackCover, _victoryWindow, _defeatWindow})
        if (auto* item = place->GetComponent<UIItem>())
            item->Clicked.Add(this, [this] { SkipShow(); });
}

// The skip button, a tap beside the buttons, the back key and an early Leave all come here.
// Skipping the pace also ends the wait of Coroutine_Announce after a defeat.
void GameOverMenu::SkipShow()
{
    if (IsScreenshotModeOn())
        SetScreenshotMode(false);
    else if (!IsAnimating())
        _pace->Skip();
}

// Who was still building, or skipping, when the buttons came has clicked something else. Whoever
// goes on clicking means them.
void GameOverMenu::LetButtonsBeRead()
{
    constexpr double Reading = 0.6, Longest = 1; // seconds
    if (std::isinf(_readAt))                     // they have just come
        _readAtLatest = Time::Real.Now + Longest;
    // Each early click asks for another 0.6 seconds, but not beyond one second after the buttons
    // came. If they come at 10.0, a click counts from 10.6; one at 10.5 puts that off to 11.0, and
    // one at 10.9 leaves it there.
    _readAt = std::min(Time::Real.Now + Reading, _readAtLatest);
}

// ------------------------------------------------------------------------------------ it opens

void GameOverMenu::OnResults(const BattleResult& result)
{
    // Results that come while the window is open are ignored. After endless play Coroutine_Hide
    // has switched it off, so that they open it again.
    if (!GetObject().IsSelfActive())
        Open(result);
}

void GameOverMenu::Open(const BattleResult& result)
{
    const GameManager& battle = *GameManager::Instance();
    _result = result;
    _isVictory = battle.State() == BattleState::Won;
    // Stays true when the window opens a second time, so that whoever won and then fell in endless
    // play still gets the news of a victory.
    _hasWon |= _isVictory;
    _isEndless = battle.Goal() == VictoryCondition::Endless;
    _phase = Phase::Opening;
    _leaves.reset();
    // Infinity keeps every press from counting until LetButtonsBeRead sets a time, and tells that
    // method that it is called for the first time.
    _readAt = std::numeric_limits<double>::infinity();

    if (GameUIManager* hub = GameUIManager::Instance())
        hub->CloseTools();
    ControllerManager::Raise(GetObject());
    GetObject().SetActive(true);
    _pace->Begin();
    _victoryWindow->SetActive(IsCounted());
    _defeatWindow->SetActive(!IsCounted());
    _windowTransform = IsCounted() ? _victoryWindow : _defeatWindow;
    _windowTransform->GetTransform().SetLocalPosition({}); // it may have been pushed aside before
    // Active but invisible until Coroutine_ScaleIn lets it grow.
    _windowTransform->GetTransform().SetLocalScale(0);
    if (IsCounted())
        ShowVictory();
    else
        ShowDefeat();
    StartRoutine(Coroutine_Show());
}

void GameOverMenu::ShowVictory()
{
    // After endless play they may still be on from the first time. ShowButtons and
    // Coroutine_ShowButton bring them back at the end.
    for (const auto& button :
         {_doneButton, _restartButton, _endlessButton, _screenshotModeButton, _masteryButton})
        button->GetObject().SetActive(false);
    _skipButton->GetObject().SetActive(true);
    _titleText->SetText(_isEndless           ? "@UI_EndlessGameover"
                        : _result.IsFlawless ? "@UI_FlawlessVictory"
                                             : "@UI_Victory");
    _gems->Begin(_result);
    _gems->GetObject().SetActive(!_isEndless);
    const SpawnManager& spawner = *SpawnManager::Instance();
    // The wave is counted from 0 and the offset is added to it: wave 4 with an offset of 20 is
    // told as 25.
    _waveText->SetText(_isEndless
                           ? TextManager::Format("@UI_WaveNumber",
                                                 spawner.CurrentWave() + spawner.WaveOffset() + 1)
                           : "");
    _tallies->Begin(_result);
    _missions->Begin(_result, _isEndless);
}

// A run has no gems to spend.
static bool HasMastery()
{
    const UserProfile* profile = UserProfile::Instance();
    return profile && profile->KeepsWinnings() && OtherWindows::Exists(OtherWindows::Mastery);
}

// Gems help wherever they are spent, and charms where none is worn.
static bool HasUseForMastery()
{
    const UserProfile* profile = UserProfile::Instance();
    return HasMastery() &&
           (profile->Campaign.Gems > 0 || !profile->Upgrade.GetTrapsWithAvailableCharm().empty());
}

// A run ends with the first stage that is lost.
void GameOverMenu::ShowDefeat()
{
    _hints->Fill();
    // Without mastery the button stays in its place but can't be pressed, whereas ShowButtons
    // hides its counterpart after a victory.
    _defeatMasteryButton->SetInteractable(HasMastery()); // gems may be spent anew as well
    UserProfile* profile = UserProfile::Instance();
    if (!profile || profile->MayTryAgain())
        return;
    // One way on is left, to what came of the run.
    _defeatMasteryButton->GetObject().SetActive(false);
    _defeatRestartButton->GetObject().SetActive(false);
    _defeatDoneButton->SetText("@UI_Roguelike_GoOn");
    Transform& done = _defeatDoneButton->GetTransform();
    // With its neighbours gone the button moves to the middle; its height stays.
    done.SetLocalPosition({0, done.LocalPosition().Y});
}

// ------------------------------------------------------------------------------------ the show

// The winner looks at his field before anything covers it. It is all his already.
Routine GameOverMenu::Coroutine_Relief()
{
    constexpr double Relief = 3; // seconds
    _blackCover->SetActive(false);
    // This wait isn't asked of _pace, so skipping doesn't shorten it.
    co_await RealSeconds(Relief);
    _blackCover->SetActive(true);
    Sound::Play(_result.IsFlawless ? "flawlessvictory" : "victory");
    Music::Play(_result.IsFlawless ? "FlawlessVictory" : "Victory");
}

Routine GameOverMenu::Coroutine_Show()
{
    constexpr float BeforeRunes = 1.3f, Startled = 0.7f; // seconds
    // Has to end before the gems are started, because their delay is counted from the music that
    // starts at the end of it.
    if (_isVictory)
        co_await Coroutine_Relief();
    if (IsCounted())
        _result.IsFlawless ? _fireworks->Launch(7, 0.21f, 0.2f)
                           : _fireworks->Launch(2, 0.04f, 0.2f);
    Running gems;
    // Runs beside the counting below rather than before it, and is waited for once the missions
    // are ticked. In endless play there are no gems and it stays empty.
    if (_isVictory && !_isEndless)
        gems = StartRoutine(_gems->Coroutine_StartShowGemSequence(GemDelay(_result)));
    if (!IsCounted()) // else its buttons come up under a hand that is still building
    {
        _defeatWindow->SetActive(false);
        co_await _pace->Coroutine_WaitFixedTime(Startled);
        _defeatWindow->SetActive(true);
    }
    co_await Coroutine_ScaleIn();
    _phase = Phase::Telling;

    if (IsCounted())
    {
        // The runes are told 1.3 seconds before the gems: at 5.6 after a flawless victory, at 4.36
        // after any other.
        _tallies->TimeOfRunes = GemDelay(_result) - BeforeRunes;
        co_await _tallies->Coroutine_Count();
        co_await _missions->Coroutine_Tick();
        co_await Ended(gems);
    }
    else
        LetButtonsBeRead();
    co_await Coroutine_Announce();
    if (IsCounted())
    {
        co_await _pace->Coroutine_WaitFixedTime(0.2f);
        // The others are put in place first, then the done button lands, and only from then on
        // does the time for reading run.
        ShowButtons();
        co_await Coroutine_ShowButton(_doneButton);
        LetButtonsBeRead();
    }
    // Has to change before Leave is called, which would otherwise just note the wish once more.
    _phase = Phase::Told;
    if (_leaves)
        Leave(*_leaves);
}

Routine GameOverMenu::Coroutine_Announce()
{
    UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    if (!profile || !stage)
        co_return;
    UnlockReport report(*GameManager::Instance(), *profile, *stage);
    std::vector<UnlockNews> news;
    // Where winnings are kept, a victory before endless play counts too. In a run there is news
    // for a victory alone.
    if (profile->KeepsWinnings())
        news = _hasWon ? report.OfVictory(_result) : report.OfDefeat();
    else if (_isVictory)
        news = report.OfRun();
    if (!news.empty()) // first the result is read, and why one has lost, for as long as one likes
    {
        // After a victory the news follows by itself. After a defeat it waits without limit, until
        // he presses a button that leaves or skips.
        if (IsCounted())
            co_await _pace->Coroutine_WaitFixedTime(0.5f);
        else
            co_await Until([this] { return _leaves || _pace->IsSkipped(); });
        // _leaves is true for another try and false for the way out; who just skipped has no wish
        // yet. The last two still get the news of runes.
        if (!IsCounted() && _leaves.value_or(false)) // runes are for the map; he has read of them
            std::erase_if(news, [](const auto& one) { return one.Key.starts_with("Rune_"); });
        _skipButton->GetObject().SetActive(false); // the boxes have a button of their own
    }
    co_await _boxes->Coroutine_Announce(std::move(news));
}

// Whoever has ascended had it before.
static bool IsEndlessOpen(const UserProfile* profile)
{
    // Without a profile nothing is locked.
    return !profile || profile->Game.DidAscended() ||
           profile->Game.Level() >= GameConstants::EndlessModeUnlockLevel;
}

// What to do next; the gold one is what most will want.
void GameOverMenu::ShowButtons()
{
    const UserProfile* profile = UserProfile::Instance();
    _restartButton->GetObject().SetActive(!_isEndless && (!profile || profile->MayTryAgain()));
    // Whoever lost there would lose the run that he has just saved.
    _endlessButton->GetObject().SetActive(_isVictory && !_isEndless &&
                                          (!profile || profile->MayTryAgain()));
    // Locked, the button stays in sight, and its tooltip names the level that opens it.
    if (!IsEndlessOpen(profile))
    {
        _endlessButton->SetInteractable(false);
        auto& tooltip = *_endlessButton->GetObject().GetComponent<UITooltipObject>();
        tooltip.Title =
            TextManager::Format("@UI_EndlessLockedTip", GameConstants::EndlessModeUnlockLevel);
        tooltip.Description.clear();
    }
    _screenshotModeButton->GetObject().SetActive(true);
    _masteryButton->GetObject().SetActive(HasUseForMastery());
}

Routine GameOverMenu::Coroutine_ScaleIn()
{
    // Grows to 1.05 within 0.3 seconds and then falls back to 1. At 10 scales a second that takes
    // 0.005 seconds, so a single frame does it, and the maximum below keeps it from going under 1.
    constexpr float Duration = 0.3f, Over = 1.05f, Settling = 10; // seconds; scales a second
    Transform& window = _windowTransform->GetTransform();
    for (float time = 0; time < Duration; co_await NextFrame())
    {
        time += Time::Real.Delta;
        window.SetLocalScale(Over * ResultsPace::Ease(time, Duration));
    }
    for (float scale = Over; scale > 1; co_await NextFrame())
    {
        scale = std::max(scale - Settling * Time::Real.Delta, 1.f);
        window.SetLocalScale(scale);
    }
    window.SetLocalScale(1);
}

// ---------------------------------------------------------------------------------- what moves

Routine GameOverMenu::Coroutine_ShowButton(Ref<UIButton> button)
{
    // The button is passed by value, so that the routine keeps its own reference while it is
    // suspended.
    _skipButton->GetObject().SetActive(false);
    co_await UIImpact::Coroutine_Land(*this, &button->GetObject(), _windowTransform, {}, {});
}

Routine GameOverMenu::Coroutine_MoveWindowToPosition(Vec2 target)
{
    constexpr float Duration = 0.3f;
    Transform& window = _windowTransform->GetTransform();
    // Starts from where the window is now, so that switching back halfway doesn't make it jump.
    const Vec2 start = window.LocalPosition();
    for (Passage way(Time::Real, Duration); way.GoesOn(); co_await NextFrame())
    {
        const float a = EaseOut(way);
        // Bends the way into an S that starts and ends gently: 0.25 becomes 0.1, 0.5 stays 0.5,
        // and 0 and 1 stay what they are.
        window.SetLocalPosition(Lerp(start, target, a * a / (a * a + (1 - a) * (1 - a))));
    }
}

Routine GameOverMenu::Coroutine_Hide()
{
    constexpr float Shrinking = 15; // scales a second
    for (float scale = 1; scale > 0; co_await NextFrame())
    {
        scale -= Shrinking * Time::Real.Delta;
        // The last step would go below 0 and turn the window over, hence the maximum. From full
        // size to nothing takes about 0.07 seconds.
        _windowTransform->GetTransform().SetLocalScale(std::max(scale, 0.f));
    }
    GetObject().SetActive(false);
}

// ------------------------------------------------------------------------------- what is pressed

bool GameOverMenu::TryHandleBack()
{
    constexpr double Surprise = 2; // seconds: who defends himself drops tools with the same key
    // Each way through here answers true, so that the key goes no further, even when nothing comes
    // of it.
    if (IsAnimating())
        return true;
    if (IsScreenshotModeOn())
        SetScreenshotMode(false);
    else if (IsShowFinished())
    {
        // After a defeat the key leaves two seconds later than a click would, at the earliest 2.6
        // after the buttons came. Until then it is swallowed.
        if (IsCounted() || Time::Real.Now > _readAt + Surprise)
            Leave(false);
    }
    else
        SkipShow();
    return true;
}

void GameOverMenu::SetScreenshotMode(bool isOn)
{
    constexpr Vec2 OutOfSight = {0, -2.7f};
    // There is nothing to look at behind a defeat, and before the show is over StopRoutines would
    // cut it off midway.
    if (!IsShowFinished() || _windowTransform != _victoryWindow)
        return;
    Sound::Play("swoosh");
    // Ends a move that is still under way, or two would pull at the window at once.
    StopRoutines();
    _phase = isOn ? Phase::Screenshot : Phase::Told;
    _blackCover->SetActive(!isOn);
    StartRoutine(Coroutine_MoveWindowToPosition(isOn ? OutOfSight : Vec2{}));
}

void GameOverMenu::Update()
{
    // Asked every frame, as the mastery window can change the number while this one is open.
    if (const UserProfile* profile = UserProfile::Instance()) // he may have spent some
        _gemCountText->SetText(Format("{0:#,0}", profile->Campaign.Gems));
    if (GameInputManager* input = GameInputManager::Instance(); input && IsScreenshotModeOn())
        input->ProcessScrollOverUI();
}

// After a defeat the buttons stand there before the news has come, and aren't pressed in vain.
void GameOverMenu::Leave(bool isAgain)
{
    if (IsShowFinished())
        return BattleExit::ExitGame(GetObject().GetWorld(), isAgain);
    // Too early, so the wish is kept and the show hurried along; Coroutine_Show calls this again
    // at its end. If he presses both buttons, the later one counts.
    _leaves = isAgain;
    SkipShow();
}

// From then on its other buttons lead nowhere.
void GameOverMenu::OnClickEndless()
{
    if (!IsShowFinished())
        return;
    // Takes back the end of the show, so that a press on another button while the window shrinks
    // is merely noted in _leaves, which the next Open clears.
    _phase = Phase::Telling;
    StartRoutine(Coroutine_Hide());
    BattleExit::OnClickEndless();
}
