#include "ui/battle/panels/lessons/BattleAdvice.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/heroes/Familiar.h"
#include "battle/units/heroes/Remarks.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/scene/Template.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TrapChoices.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/battle/panels/ObjectivePanel.h"
#include "ui/battle/panels/lessons/TilePlaces.h"
#include "ui/battle/panels/results/GameOverMenu.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/framework/input/IBattleView.h"
#include "ui/tutorial/TutorialManager.h"

#include <algorithm>

COMPONENT(BattleAdvice);

using Places = TutorialHighlight::Places;

static constexpr float Hoard = 1000; // gold, which is more than one saves for the next trap

void BattleAdvice::Describe(Fields& field) { field("goodPlaces", &BattleAdvice::_goodPlaces); }

// There it hides neither news of visitors nor what was achieved; shares of the screen.
static constexpr Vec2 BetweenNews = {0, 0.44f};

// The words go by a click as well: whoever knows it all needs no arrow either.
void BattleAdvice::PointAt(TutorialHighlight::Finder find, std::string words)
{
    StopPointing();
    _pointer =
        Spawn<TutorialHighlight>("TutorialHighlight", GetObject(),
                                 TutorialHighlight::Task{.Find = std::move(find),
                                                         .HasCover = TutorialHighlight::Cover::None,
                                                         .Text = std::move(words),
                                                         .OnSkip = [this] { StopPointing(); },
                                                         .Spot = BetweenNews});
}

void BattleAdvice::StopPointing()
{
    _pupil = nullptr;
    if (_pointer)
        _pointer->GetObject().Destroy();
}

void BattleAdvice::OnPhaseChanged(BattleState)
{
    if (!GameManager::Instance()->IsOver())
        return;
    StopRoutine(_advising);
    StopPointing();
    StartRoutine(Coroutine_ShowMastery());
}

// ---------------------------------------------------------------------------- gold that lies idle

// The first traps win no battle: until one is won, the familiar tells where more of them help.
static bool IsFirstBattle()
{
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    return profile && profile->HasLessons() && stage &&
           stage->UniqueID == GameConstants::Stage_L1 &&
           !profile->Progress().HasClearedStage(stage->UniqueID);
}

// They hang far into the field before the battle, and the arrow above the place needs room as well.
static bool IsUnderGoals(Rect place)
{
    constexpr float Arrow = 0.35f; // units
    place.Max.Y += Arrow;
    const auto* goals = GameUIManager::Panel<ObjectivePanel>();
    const auto panel = ScreenPlaces::Of(goals ? goals->GetObject().FindChild("Panel") : nullptr);
    return std::ranges::any_of(panel.Lit, [&](const Rect& area) { return area.Meets(place); });
}

const TileBase* BattleAdvice::NextGoodPlace() const
{
    const IBattleView* view = IBattleView::Present.Get();
    const auto* belt = GameUIManager::Panel<UI_TrapSlot>();
    if (!view || !belt || !IsFirstBattle())
        return nullptr;
    const auto isFree = [view](const TileBase* tile) {
        return tile && !tile->InstalledTrap() &&
               view->WayIntoView(ScreenPlaces::Of(*tile)) == Vec2{} &&
               !IsUnderGoals(ScreenPlaces::Of(*tile));
    };
    const auto isPaid = [](TrapType trap) {
        return GameManager::Instance()->WhyNotBuild(trap) == GameManager::WhyNot::Nothing;
    };
    for (const Cell cell : _goodPlaces)
        if (const TileBase* tile = Field::Instance()->GetTile(cell); isFree(tile))
            return std::ranges::any_of(TrapOffers::On(*tile, belt->Deck()), isPaid) ? tile
                                                                                    : nullptr;
    return nullptr;
}

void BattleAdvice::Start()
{
    AdviseToBuild(); // to whom a lost battle has brought back
    LookForTrait();
    if (auto* lessons = TutorialManager::Instance()) // who wants none still may want a hint
        lessons->Skipped.Add(this, [this] {
            StopRoutine(_advising);
            _advising = {};
            AdviseToBuild();
        });
}

static Remarks* RemarksOfFamiliar()
{
    const Familiar* familiar = Familiar::Instance();
    return familiar ? familiar->GetObject().GetComponent<Remarks>() : nullptr;
}

// Once the familiar has greeted the visitors, and not for long: they want to be seen.
Routine BattleAdvice::Coroutine_AdviseToBuild()
{
    constexpr double Greeting = 6.5, Reading = 8; // seconds
    co_await RealSeconds(Greeting);
    co_await Until([] { return !ControllerManager::TopWindow(); });
    const auto* lesson = TutorialManager::Instance();
    if (_pointer || !NextGoodPlace() || (lesson && lesson->ShownStep() != TutorialType::None))
        co_return;
    PointAt(
        [this] {
            if (!GameUIManager::Instance()->IsPlayerIdle())
                return Places{};
            _advisedPlace = NextGoodPlace();
            return _advisedPlace ? Places{.Lit = {ScreenPlaces::Of(*_advisedPlace)}} : Places{};
        },
        "@Tutorial_BuildMore");
    if (Remarks* remarks = RemarksOfFamiliar())
        remarks->KeepSilent(Reading);
    const Ref<TutorialHighlight> own = _pointer;
    ++_advices;
    co_await RealSeconds(Reading);
    if (own)
        StopPointing();
}

// Whoever has found a place of his own needs no other.
void BattleAdvice::OnTrapBuilt(Trap& trap)
{
    const TileBase* advised = std::exchange(_advisedPlace, nullptr).Get();
    if (advised && _pointer && !_pupil && &trap.ParentTile() != advised)
        StopPointing();
    LookForTrait();
}

// Who has heard it twice has heard it; after that only a lost life brings it back.
void BattleAdvice::AdviseToBuild()
{
    constexpr int Enough = 2;
    if (!_advising && _advices < Enough && GameManager::Instance()->Gold() >= Hoard &&
        IsFirstBattle())
        _advising = StartRoutine(Coroutine_AdviseToBuild());
}

// In later battles he finds good places by himself, but in the heat of it one forgets one's gold.
// Once he hears of it while there is time to use it, and then whenever it costs a life.
void BattleAdvice::OnWaveStarted(int number, bool)
{
    constexpr int FirstWaves = 3; // in which one still looks round
    constexpr float Riches = 1.5f * Hoard;
    AdviseToBuild();
    if (number > FirstWaves && !_wasRemindedAhead && !IsFirstBattle() &&
        GameManager::Instance()->Gold() >= Riches)
    {
        _wasRemindedAhead = true;
        Remind();
    }
}

void BattleAdvice::OnLifeLost(int)
{
    if (GameManager::Instance()->Gold() >= Hoard)
        Remind();
}

void BattleAdvice::Remind()
{
    constexpr double Pause = 60; // seconds
    if ((_pointer && !IsIgnored()) || Time::Real.Now < _nextReminder ||
        GameManager::Instance()->IsSavingWise())
        return;
    _nextReminder = Time::Real.Now + Pause;
    StartRoutine(Coroutine_Remind());
}

static bool CanTakeTrait(const Trap& trap)
{
    return std::ranges::any_of(TrapChoices::For(trap), [&trap](const TrapChoice& choice) {
        return choice.What == TrapChoice::Kind::Trait &&
               TrapChoices::WhyNot(trap, choice) == GameManager::WhyNot::Nothing;
    });
}

// The familiar has something to say about the loss itself, and that comes first. Where much is
// built, gold is best spent on what the traps can still learn, which isn't seen from outside.
Routine BattleAdvice::Coroutine_Remind()
{
    constexpr float Reading = 4; // seconds
    constexpr int Many = 3;      // as many pupils are worth teaching in a row
    const Ref<Remarks> remarks = RemarksOfFamiliar();
    co_await NextFrame();
    co_await Until([remarks] { return !remarks || !remarks->IsSpeaking(); });
    int pupils = 0;
    Traps::ForEach([&pupils](const Trap& trap) { pupils += CanTakeTrait(trap); });
    if (remarks)
        remarks->SayLine(TextManager::GetLocalizedText(pupils >= Many
                                                           ? "@Familiar_Dialogue_RichInPupils"
                                                           : "@Familiar_Dialogue_Rich"),
                         Reading);
}

// -------------------------------------------------------------------------------- the first trait

static void NoteTraitLesson()
{
    UserProfile& profile = *UserProfile::Instance();
    profile.Game.HasSeenTraitLesson = true;
    profile.Save();
}

// Whichever he has taught, he knows how.
void BattleAdvice::OnTrapChanged(Trap& trap)
{
    if (!_pupil || trap.TraitTier() == 0)
        return;
    StopPointing();
    NoteTraitLesson();
}

// He has other things to do.
bool BattleAdvice::IsIgnored() const
{
    constexpr float Long = 15; // seconds
    return _pupil && _pupilSeen > Long;
}

void BattleAdvice::LookForTrait()
{
    UserProfile* profile = UserProfile::Instance();
    if (TutorialManager::IsWatchingTutorial() || _pupil || !profile || !profile->HasLessons() ||
        GameManager::Instance()->IsOver() || profile->Game.HasSeenTraitLesson)
        return;
    Trap* pupil = nullptr;
    Traps::ForEach([&pupil](Trap& trap) {
        if (!pupil && CanTakeTrait(trap) &&
            (!IBattleView::Present || ScreenPlaces::IsFree(trap.ParentTile())))
            pupil = &trap;
    });
    if (!pupil)
        return;
    _pupilSeen = 0;
    PointAt(
        [this] {
            const auto isOpen = [](const auto* ring) { return ring && ring->IsOpen(); };
            if (!_pupil || !IBattleView::Present || isOpen(GameUIManager::Panel<BuildMenu>()) ||
                isOpen(GameUIManager::Panel<TrapMenu>()) ||
                !ScreenPlaces::IsFree(_pupil->ParentTile()))
                return Places{};
            constexpr float Read = 2; // seconds
            const float before = std::exchange(_pupilSeen, _pupilSeen + Time::Real.Delta);
            if (before < Read && _pupilSeen >= Read)
                NoteTraitLesson();
            if (IsIgnored())
                return Places{};
            return Places{.Lit = {ScreenPlaces::Of(_pupil->ParentTile())}};
        },
        "@Tutorial_BuyTrait");
    _pupil = pupil;
}

// ---------------------------------------------------------------------------------- the first gems

static bool HasGemsAndNoUse()
{
    const UserProfile* profile = UserProfile::Instance();
    return profile && profile->HasLessons() && profile->Campaign.Gems > 0 &&
           profile->Game.IsStandaloneTutorialAvailable(StandaloneTutorialType::TrapMastery);
}

// They are of use only to those who know where to spend them.
Routine BattleAdvice::Coroutine_ShowMastery()
{
    const auto results = [] { return GameUIManager::Panel<GameOverMenu>(); };
    co_await Until([results] { return results() && results()->IsShowFinished(); });
    if (!HasGemsAndNoUse())
        co_return;
    PointAt(
        [results] {
            Places places;
            places.IsArrowBelow = true; // above are the gems one has, or the advice after a defeat
            if (HasGemsAndNoUse() && ControllerManager::TopWindow() == results())
                for (const char* button : {"Victory/Mastery", "Defeat/Bottom/Mastery"})
                    ScreenPlaces::Add(results()->GetObject().FindChild(button), places.Lit);
            constexpr float Gems = 0.1f; // units that they stand out above
            for (Rect& place : places.Lit)
                place.Max.Y += Gems;
            return places;
        },
        {}); // the arrow says enough, and words would cover what one has just earned
    ControllerManager::Raise(_pointer->GetObject());
}
