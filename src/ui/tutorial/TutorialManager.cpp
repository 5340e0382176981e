/*
 * Moves a cursor through the tutorial steps, saves how far the player got, and says what he may do
 * meanwhile. ShowTutorial raises StepShown, and a listener answers with SetUp, which brings the
 * gates, the test for the end and the highlight. Update asks that test and calls HideTutorial,
 * which saves at checkpoints, ends the step and shows the next one unless somebody else has to
 * begin it. _cursor keeps the last step shown, while _shown falls back to None when it ends. Help
 * pages run beside the steps and have a state of their own in the profile.
 */
#include "ui/tutorial/TutorialManager.h"

#include "data/texts/TextManager.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tutorial/TutorialWindow.h"

#include <algorithm>
#include <array>

COMPONENT(TutorialManager);

using enum TutorialType;

namespace
{
// Whoever leaves after one of these goes on behind it.
constexpr std::array Checkpoints = {Start,       InstallStage,      ClickStage, RouteChanged,
                                    TrapUpgrade, TrapUpgradeOpened, InstallTile};
// SkipTutorial takes the first entry that isn't before the given step, so these must stay in the
// order of the enum.
constexpr std::array EndsOfLessons = {Start, RouteChanged};
// After these, somebody else begins the next one.
constexpr std::array Last = {Start,       ClickStage,        RouteChanged,
                             TrapUpgrade, TrapUpgradeOpened, InstallTile};

bool IsOneOf(std::span<const TutorialType> steps, TutorialType step)
{
    return Contains(steps, step);
}

TutorialType StepAt(int index) { return static_cast<TutorialType>(index); }
int IndexOf(TutorialType step) { return static_cast<int>(step); }

TutorialType SavedProgress()
{
    const UserProfile* profile = UserProfile::Instance();
    // Count switches the lessons off: showing, forcing and skipping a step all return at once when
    // the cursor stands there.
    return !profile || !profile->HasLessons() ? Count : StepAt(profile->Game.TutorialProgress);
}
} // namespace

void TutorialManager::Awake()
{
    Claim(*this);
    _cursor = SavedProgress();
}

TutorialType TutorialManager::TutorialCursor()
{
    return Instance() ? Instance()->_cursor : SavedProgress();
}

// ----------------------------------------------------------------------------------- the steps

void TutorialManager::ShowTutorial(TutorialType step)
{
    // Only the direct follower of the cursor is taken. A step asked for twice, too early or too
    // late changes nothing.
    if (_cursor == Count || IndexOf(step) != IndexOf(_cursor) + 1)
        return;
    // Before _shown changes, so that listeners hear the end of the old step before the new one
    // begins.
    End();
    _cursor = _shown = step;
    // Back to the defaults, watched and with nothing to build, until SetUp brings the gates of
    // this step.
    _gates = {};
    UserProfile& profile = *UserProfile::Instance();
    // This notes the step now on the screen. Where to go on after a restart is read from
    // TutorialProgress, which Remember writes.
    profile.Game.TutorialStep = IndexOf(step);
    profile.Save();
    StepShown.Raise(step);
}

void TutorialManager::ForceShowTutorial(TutorialType step)
{
    if (_cursor == Count)
        return;
    // Puts the cursor just before the step, so that it passes as the next one.
    _cursor = StepAt(IndexOf(step) - 1);
    ShowTutorial(step);
}

void TutorialManager::SetUp(TutorialStep step)
{
    _gates = step.Gates;
    if (!_gates.IsWatched && !step.Task.Find) // the player has a free hand
        return;
    _isOver = std::move(step.IsOver);
    // The callback has to be in the task before that is moved into the highlight. A step that
    // isn't watched gets none from here.
    if (_gates.AllowSkip && _gates.IsWatched)
        step.Task.OnSkip = [this] { CheckSkipTutorial(); };
    _highlight = Spawn<TutorialHighlight>("TutorialHighlight", GetObject(), std::move(step.Task));
    MessageBox::StayOnTop();
}

void TutorialManager::StopPointing()
{
    if (_highlight)
        _highlight->GetObject().Destroy();
}

// A click that ends a step is over first: it must not reach what the step has covered. Nor does a
// step end while the player is asked something, or has the menu open, to which the back key leads
// where he can't skip: what follows would lie over that.
void TutorialManager::Update()
{
    const IControllerWindow* window = ControllerManager::TopWindow();
    // Only a window that keeps keys to itself counts as an open menu. The highlight lets them
    // through, so it doesn't hold up its own step.
    const bool isMenuOpen = !_gates.AllowSkip && window && !window->LetsKeysThrough();
    if (_isOver && !isMenuOpen && !MessageBox::CurrentMessageBox() && _isOver() &&
        !Input::IsHeld(PointerButton::Left))
        HideTutorial(_shown);
}

void TutorialManager::End()
{
    _isOver = {};
    StopPointing();
    // _shown is cleared before the event is raised, so a listener that asks finds no step on the
    // screen, and a second End raises nothing.
    if (const TutorialType step = std::exchange(_shown, None); step != None)
        StepEnded.Raise(step);
}

void TutorialManager::Remember(TutorialType progress) const
{
    UserProfile& profile = *UserProfile::Instance();
    profile.Game.TutorialProgress = IndexOf(progress);
    profile.Save();
}

bool TutorialManager::HideTutorial(TutorialType step)
{
    // Without the test for None, a call with None would pass while no step is shown, and go on to
    // the next one.
    if (step == None || _shown != step)
        return false;
    // Saved before the step ends. Between two checkpoints the saved progress stays at the earlier
    // one, and the steps since then come again.
    if (IsOneOf(Checkpoints, step))
        Remember(step);
    End();
    // The cursor still stands on the step that ended, so the one after it is accepted.
    if (!IsOneOf(Last, step))
        ShowTutorial(StepAt(IndexOf(step) + 1));
    return true;
}

void TutorialManager::CheckSkipTutorial()
{
    // Back key and button both lead here; while a box is open no second one is put over it.
    if (!MessageBox::CurrentMessageBox())
        MessageBox::CreateMessageBox("@Tutorial_CancelConfirm", *GetObject().Parent(), "@UI_Yes",
                                     [this] { SkipTutorial(); }, "@UI_Cancel", {});
}

void TutorialManager::SkipTutorial(TutorialType step)
{
    if (_cursor == Count)
        return;
    const auto end = std::ranges::find_if(EndsOfLessons, [step](auto one) { return one >= step; });
    // A step after Start and up to RouteChanged moves the cursor to RouteChanged. Beyond that no
    // end is found, and the cursor stays where it is.
    if (end != EndsOfLessons.end())
        _cursor = *end;
    Remember(_cursor);
    End();
    Skipped.Raise();
}

std::vector<std::string> TutorialManager::GetConsecutiveStrings(std::string_view base)
{
    std::vector<std::string> lines;
    // Numbers must follow without a gap: with texts for 1, 2 and 4 the speech has two lines.
    for (int number = 1;; ++number)
    {
        const std::string key = Format("{0}_{1}", base, number);
        if (!TextManager::HasLocalizedText(key))
            return lines;
        lines.push_back(TextManager::GetLocalizedText(key));
    }
}

// ---------------------------------------------------------------------------------- what it allows

bool TutorialManager::IsWatchingTutorial()
{
    const TutorialManager* lesson = Instance();
    // An open help page counts even where the step itself leaves the player a free hand.
    return lesson && (lesson->_page || (lesson->_shown != None && lesson->_gates.IsWatched));
}

bool TutorialManager::IsHidingStartButton()
{
    constexpr std::array Building = {BuildTrapWall,   FocusFloor,         BuildTrapFloor,
                                     RouteExplain,    HighlightBarricade, BuildBarricade,
                                     MoveToEmptyArea, RouteChanged};
    return IsWatchingTutorial() && IsOneOf(Building, Instance()->_shown);
}

bool TutorialManager::IsTeachingToBuild()
{
    const TutorialType step = Instance() ? Instance()->_shown : None;
    // Both ranges go by the order of the enum; a step put in between belongs to them as well.
    return (step >= Hello && step <= BuildTrapFloor) ||
           (step >= RouteQuestion && step <= MoveToEmptyArea);
}

bool TutorialManager::IsAllowed(TrapType type)
{
    if (!IsWatchingTutorial())
        return true;
    const TrapType allowed =
        Instance()->_page ? TrapType::Count : Instance()->_gates.AllowedTrapType;
    // Count as the question means any trap at all, and is answered yes if the step allows one.
    // Count as the allowed type, as while a page is open, refuses everything.
    return allowed != TrapType::Count && (type == TrapType::Count || type == allowed);
}

// ------------------------------------------------------------------------------- the help pages

bool TutorialManager::ShowTutorial(StandaloneTutorialType page)
{
    const UserProfile* profile = UserProfile::Instance();
    // Also false when the page is new but another one is open; it then stays available for the
    // next time.
    return profile && profile->Game.IsStandaloneTutorialAvailable(page) && OpenPage(page);
}

bool TutorialManager::OpenPage(StandaloneTutorialType page)
{
    if (_page)
        return false;
    _page = Spawn<TutorialWindow>("TutorialWindow", *GetObject().Parent(), page);
    _page->ShowWindow();
    return true;
}

void TutorialManager::HideTutorial(StandaloneTutorialType page)
{
    UserProfile& profile = *UserProfile::Instance();
    // Called when the window has gone, not when it opens, so a page that was never closed comes
    // again.
    profile.Game.SetStandaloneTutorialState(page);
    profile.Save();
}
