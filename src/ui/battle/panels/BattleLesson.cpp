/*
 * Runs the lessons of the first two stages, and beside them points at good places to build and at
 * the first trait that can be bought. Begin picks the step to start from; _tutorial then announces
 * each step, SetUp turns it through StepOf into gates, a highlight and an end condition, and
 * Update hides the step once that condition holds. Some conditions ask the battle or a panel,
 * others wait for _isDone, which the callbacks of speech and flight set. Advice and trait pointer
 * are highlights of their own, apart from the steps.
 */
#include "ui/battle/panels/BattleLesson.h"

#include "battle/control/Battle.h"
#include "battle/decorations/Decoration_Cage.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/Unit.h"
#include "battle/units/heroes/Familiar.h"
#include "data/GameConstants.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "profile/UserProfile.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/CallWaveButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TrapChoices.h"
#include "ui/battle/TrapMenu.h"
#include "ui/battle/TrapOffers.h"
#include "ui/battle/UI_TrapSlot.h"
#include "ui/battle/panels/UI_SpeechBubble.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/loadout/LoadOutWidget.h"
#include "ui/framework/CameraManager.h"
#include "ui/framework/MessageBox.h"

#include <algorithm>

COMPONENT(BattleLesson);

using enum TutorialType;
using Places = TutorialHighlight::Places;
using Cover = TutorialHighlight::Cover;

// --------------------------------------------------------------------------- where things stand

// What a widget takes of the screen; nothing while it isn't there.
static void AddAreaOf(const Object* widget, std::vector<Rect>& places)
{
    constexpr float Margin = 0.03f; // units
    // A null widget, an inactive one and one without a HitArea are treated alike, so callers can
    // pass on what FindChild returns without a check.
    const auto* area = widget && widget->IsActive() ? widget->GetInChildren<HitArea>() : nullptr;
    if (area)
        places.push_back(area->GetTransform().Matrix().BoundsOf(area->Area()).Grown(Margin));
}

// Looks the panel up by its type and lights the child of that name. If either is absent the places
// stay empty.
template <class T> static Places WidgetOf(std::string_view child)
{
    Places places;
    if (const T* panel = GameUIManager::Panel<T>())
        AddAreaOf(panel->GetObject().FindChild(child), places.Lit);
    return places;
}

static Rect AreaOf(const TileBase& tile, float tiles)
{
    // The size counts in whole tiles: 1 reaches from the centre to the tile's own edges, 4 gives a
    // square four tiles wide. The corners are then turned from field into interface places, which
    // needs a present battle view.
    const Vec2 half = Vec2{tiles, tiles} * GameConstants::TileHalfSize;
    const IBattleView& view = *IBattleView::Present;
    return {view.FieldToInterface(tile.Position() - half),
            view.FieldToInterface(tile.Position() + half)};
}

static Places OfferedTraps()
{
    Places places;
    const Object& list =
        *GameUIManager::Panel<LoadOutMenu>()->GetObject().FindChild("Contents/Traps");
    // A button whose type is Count offers no trap and must not be lit.
    for (const auto* button : list.GetAllInChildren<AvailableTrapButton>())
        if (button->GetTrapType() != TrapType::Count)
            AddAreaOf(&button->GetObject(), places.Lit);
    return places;
}

// Of the marked tiles the next one that is free; none: all are built on, or the gold is gone.
static const TileBase* NextToBuildOn(std::span<const Cell> cells, TrapType trap)
{
    // The first trap is asked for even while it can't be built. Once one stands, whatever stops
    // another one ends the task: with two marked tiles and gold for one trap, the step is over
    // after the first instead of waiting for more gold.
    if (Traps::Count(trap) > 0 &&
        GameManager::Instance()->WhyNotBuild(trap) != GameManager::WhyNot::Nothing)
        return nullptr;
    // The order of the list is the order of building. Any installed trap makes a tile count as
    // done, whichever kind it is.
    for (const Cell cell : cells)
        if (const TileBase* tile = Field::Instance()->GetTile(cell); tile && !tile->InstalledTrap())
            return tile;
    return nullptr;
}

// The tile with some ground around it; as soon as the ring is open, what it asks.
static Places WhereToBuild(std::span<const Cell> cells, TrapType trap)
{
    Places places;
    if (const auto* ring = GameUIManager::Panel<BuildMenu>(); ring && ring->IsOpen())
    {
        places.IsDarkEnough = true;
        for (const auto* button : ring->GetObject().GetAllInChildren<UIButton>())
            AddAreaOf(&button->GetObject(), places.Lit);
        return places;
    }
    constexpr float Around = 4; // tiles
    const TileBase* tile = NextToBuildOn(cells, trap);
    if (!tile || !IBattleView::Present)
        return places;
    places.Marked = AreaOf(*tile, 1);
    places.Lit = {AreaOf(*tile, Around)};
    return places;
}

// ------------------------------------------------------------------------------------- the steps

void BattleLesson::Describe(Fields& field)
{
    field("tutorial", &BattleLesson::_tutorial);
    field("walls", &BattleLesson::_walls);
    field("floors", &BattleLesson::_floors);
    field("gaps", &BattleLesson::_gaps);
    field("aside", &BattleLesson::_aside);
    field("goodPlaces", &BattleLesson::_goodPlaces);
}

void BattleLesson::Start()
{
    _tutorial->StepShown.Add(this, [this](TutorialType step) { SetUp(step); });
    _tutorial->StepEnded.Add(this, [this](TutorialType step) { TakeDown(step); });
    _tutorial->Skipped.Add(this, [this] { OnSkipped(); });
    if (Familiar* familiar = Familiar::Instance())
        familiar->StepTapped.Add(this, [this](TutorialType) { AskAboutBarricades(); });
    // Comes after the subscriptions: Begin may show a step at once, and SetUp has to hear of it.
    Begin();
    ShowWhatIsTaught();
    LookForTrait();
}

// Null once the cage is gone, which is what ends the Cage step.
static Decoration_Cage* FindCage()
{
    return Field::Instance()->GetObject().GetInChildren<Decoration_Cage>();
}

// Who has left in the middle of the first lesson finds the familiar as free as it was, but none of
// his traps.
static TutorialType FirstStep(const UserGameProfile& game)
{
    // The ranges rest on the order of the values in TutorialType. Who left at LoadOutClose starts
    // again at LoadOutOpen, and who left later goes straight to FocusWall.
    const auto left = static_cast<TutorialType>(game.TutorialStep);
    return left < TutorialType::Cage    ? Hello
           : left == TutorialType::Cage ? left
           : left <= LoadOutQuestion    ? LoadOutQuestion
           : left <= LoadOutClose       ? LoadOutOpen
                                        : FocusWall;
}

// Only for who has come here by his campaign. Nobody can teach without the familiar.
void BattleLesson::Begin()
{
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    const TutorialType last = TutorialManager::TutorialCursor();
    if (!stage || last == Count || profile->Game.LastPlayedStageID != stage->UniqueID)
        return;
    // The first lesson belongs to stage L1 until the cursor reaches Start, the second to L2 from
    // Start until RouteChanged. Outside these ranges nothing is taught.
    const bool isFirst = stage->UniqueID == GameConstants::Stage_L1 && last < TutorialType::Start;
    const bool isSecond = stage->UniqueID == GameConstants::Stage_L2 &&
                          last >= TutorialType::Start && last < RouteChanged;
    if (!isFirst && !isSecond)
        return;
    const TutorialType step = isFirst ? FirstStep(profile->Game) : RouteQuestion;
    // The steps up to Cage read the cage's position unchecked, so without a cage they must not be
    // shown. Later steps do without it.
    if (!Familiar::Instance() || (isFirst && step <= TutorialType::Cage && !FindCage()))
        _tutorial->SkipTutorial(step);
    else
        _tutorial->ForceShowTutorial(step);
}

void BattleLesson::SetUp(TutorialType type)
{
    // Reset before StepOf, because StepOf already starts the flights and speeches whose callbacks
    // set _isDone.
    _isDone = false;
    Step step = StepOf(type);
    _tutorial->SetGates(step.Gates);
    // LoadOutQuestion ends here: its message box leads on by its answers, so it gets neither
    // highlight nor condition. RouteQuestion is unwatched too, but has something to point at and
    // goes on.
    if (!step.Gates.IsWatched && !step.Task.Find) // the player has a free hand
        return;
    // A step that brings no condition of its own waits for _isDone.
    _isOver = step.IsOver ? std::move(step.IsOver) : [this] { return _isDone; };
    if (step.Gates.AllowSkip && step.Gates.IsWatched)
        step.Task.OnSkip = [tutorial = _tutorial] { tutorial->CheckSkipTutorial(); };
    _highlight = Spawn<TutorialHighlight>("TutorialHighlight", GetObject(), std::move(step.Task));
}

void BattleLesson::TakeDown(TutorialType step)
{
    // Emptied so that Update can't judge a later step by the condition of this one.
    _isOver = {};
    if (_highlight)
        _highlight->GetObject().Destroy();
    // These are the last steps of the two lessons. Between the others the familiar keeps its
    // state, since the next step still uses it.
    if (step == TutorialType::Start || step == RouteChanged)
        Familiar::Instance()->Clear();
}

void BattleLesson::OnSkipped()
{
    if (auto* bubble = UI_SpeechBubble::Instance())
        bubble->Hide();
    // A skip may come before RouteExplain, which would otherwise return them.
    GiveBarricadesBack();
    if (auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        belt->FillIfEmpty(); // it was emptied for the lesson
    Familiar* familiar = Familiar::Instance();
    // The familiar is left alone if a step is still reserved on it, or if the battle has begun.
    if (familiar && familiar->ReservedTutorialType == Count &&
        !GameManager::Instance()->IsStarted())
        familiar->Clear();
}

// Who has just arrived sees the lair, and nothing to press or read: each panel grows out of its
// corner when it is explained.
void BattleLesson::ShowWhatIsTaught()
{
    struct Panel
    {
        std::string_view Name;
        TutorialType From;
    };
    // Each panel is shown from its step on: at FocusWall the purse and the trap belt are there,
    // while objective, waves, speed buttons and wave button wait for Start. The names are looked
    // up below the object of GameUIManager.
    constexpr std::array Panels = {
        Panel{"Panels/LoadoutButton", LoadOutOpen},  Panel{"Purse", FocusWall},
        Panel{"TrapSlotPanel", FocusWall},           Panel{"Panels/Objective", TutorialType::Start},
        Panel{"Panels/Waves", TutorialType::Start},  Panel{"SpeedButtons", TutorialType::Start},
        Panel{"CallWaveButton", TutorialType::Start}};
    constexpr float Growing = 0.25f, Least = 0.001f; // seconds; of the size
    const GameUIManager* hub = GameUIManager::Instance();
    const TutorialType step = _tutorial->ShownStep();
    // The first call, from Start, finds _shown empty. It sets the panels to their state at once,
    // before any of them could be seen shrinking.
    const bool isNew = _shown.empty();
    _shown.resize(Panels.size(), 1);
    for (std::size_t i = 0; i < Panels.size(); ++i)
    {
        // Without a running step every panel is wanted. As _shown begins at 1, panels of an
        // ordinary battle are then left untouched.
        const float target = step == None || step >= Panels[i].From ? 1 : 0;
        Object* panel = hub ? hub->GetObject().FindChild(Panels[i].Name) : nullptr;
        if (!panel || _shown[i] == target)
            continue;
        // A full change takes 0.25 seconds: a frame of 0.05 seconds moves it by 0.2.
        const float way = isNew ? 1 : Time::Real.Delta / Growing;
        _shown[i] = std::clamp(_shown[i] + (target > 0 ? way : -way), 0.0f, 1.0f);
        // Fast at first, then slower: halfway, 0.5 * (2 - 0.5) gives a scale of 0.75. The lower
        // bound keeps the scale from becoming zero.
        panel->GetTransform().SetLocalScale(std::max(_shown[i] * (2 - _shown[i]), Least));
    }
}

// A click that ends a step is over first: it must not reach the field that the step has covered.
void BattleLesson::Update()
{
    ShowWhatIsTaught();
    if (_isOver && _isOver() && !Input::IsHeld(PointerButton::Left))
        _tutorial->HideTutorial(_tutorial->ShownStep());
}

// ---------------------------------------------------------------------------------- the questions

void BattleLesson::AskWhetherToTeach()
{
    // Makes the handler for one of the two buttons. The step has no end condition, so each answer
    // must lead on by itself; the zoom is toggled after both.
    const auto answer = [this](bool isWanted) {
        return [this, isWanted] {
            if (isWanted)
                _tutorial->ShowTutorial(LoadOutOpen);
            else
                _tutorial->SkipTutorial();
            GetObject().GetInParents<CameraManager>()->ToggleZoom(true);
        };
    };
    MessageBox::CreateMessageBox("@Tutorial_QuestionTrap", *GetObject().Parent(), "@UI_Yes",
                                 answer(true), "@UI_No", answer(false));
}

// Where the familiar waits to be asked: beside the short way.
const TileBase* BattleLesson::Waiting() const { return Field::Instance()->GetTile(_aside); }

// It waits for a tap. Until it is asked, nothing closes the short way.
void BattleLesson::OfferBarricades()
{
    GameManager& battle = *GameManager::Instance();
    // Added up, not assigned: with 3 free ones the first call stores 3 and sets the free count to
    // 0, and a second call then adds 0 instead of losing them.
    _takenBarricades += battle.FreeTrapCount(TrapType::Barricade);
    battle.SetFreeTrapCount(TrapType::Barricade, 0);
    Familiar& familiar = *Familiar::Instance();
    familiar.MoveAndWait(Waiting()->Position());
    ReserveBarricades();
}

void BattleLesson::ReserveBarricades()
{
    Familiar::Instance()->ShowEmote("Familiar_Exclamation");
    // The reservation is also what RouteQuestion's highlight looks at: it points at the familiar
    // only while RouteExplain is reserved.
    Familiar::Instance()->ReservedTutorialType = RouteExplain;
}

// Called when the familiar is tapped. Yes takes the emote away and goes on to RouteExplain; No
// reserves the step again, so that the question can be asked once more.
void BattleLesson::AskAboutBarricades()
{
    const auto explain = [this] {
        Familiar::Instance()->ShowEmote({});
        _tutorial->ShowTutorial(RouteExplain);
    };
    MessageBox::CreateMessageBox("@Tutorial_QuestionBarricade", *GetObject().Parent(), "@UI_Yes",
                                 explain, "@UI_No", [this] { ReserveBarricades(); });
}

void BattleLesson::GiveBarricadesBack()
{
    // The store is emptied as it is read, so a skip after RouteExplain finds 0 and leaves the free
    // count alone.
    if (const int count = std::exchange(_takenBarricades, 0); count > 0)
        GameManager::Instance()->SetFreeTrapCount(TrapType::Barricade, count);
}

// --------------------------------------------------------------------------------- what each is

// The familiar says some lines, "..._1" and on, from a place of the field or from where it is.
// Clicks that follow hastily still belong to what it has said.
BattleLesson::Step BattleLesson::Speak(std::string_view lines, float delay,
                                       std::optional<Vec2> place, bool isSkippable)
{
    constexpr Vec2 OverHead = {0, 0.16f}; // units
    std::vector<std::string> texts = TutorialManager::GetConsecutiveStrings(lines);
    const auto onRead = [this] { _isDone = true; };
    UI_SpeechBubble& bubble = *UI_SpeechBubble::Instance();
    if (place)
        bubble.Show(std::move(texts), *place + OverHead, onRead, delay);
    else
        bubble.ShowOnFamiliar(std::move(texts), onRead, delay);
    // Holds the time since the left button was last down, afresh for each speech. Clicks 0.3
    // seconds apart keep setting it back to 0, so even a bubble that was read to its end stays the
    // current step until more than 0.4 seconds pass without one.
    const auto isOver = [this, calm = 0.0f]() mutable {
        constexpr float Haste = 0.4f; // seconds between two clicks
        calm = Input::IsPressed(PointerButton::Left) || Input::IsHeld(PointerButton::Left)
                   ? 0
                   : calm + Time::Real.Delta;
        return _isDone && calm > Haste;
    };
    return {{.HasCover = Cover::Clear}, isOver, {.AllowSkip = isSkippable}};
}

// The familiar flies there, and the view follows.
BattleLesson::Step BattleLesson::LeadTo(Cell cell)
{
    TileBase* tile = Field::Instance()->GetTile(cell);
    Familiar::Instance()->FocusOnTile(tile, [this] { _isDone = true; });
    auto* camera = GetObject().GetInParents<CameraManager>();
    camera->FocusPoint(tile->Position());
    // Flight and camera may take different times. The step waits for both, so that the next one
    // finds the tile in view.
    return {{.HasCover = Cover::Clear},
            [this, camera] { return _isDone && !camera->IsForceMoving(); }};
}

// Points at the next free tile until NextToBuildOn finds none, and admits only this kind of trap
// meanwhile. Both functions keep the span, not a copy of the cells, so the list behind it must
// outlive the step.
static BattleLesson::Step Build(std::span<const Cell> cells, TrapType trap, const char* text)
{
    return {{.Find = [=] { return WhereToBuild(cells, trap); }, .Text = text},
            [=] { return !NextToBuildOn(cells, trap); },
            {.AllowedTrapType = trap}};
}

// More than a lookup: several cases move the camera, start a speech, open a message box or change
// the free barricades. It should run once for each step shown, as SetUp does.
BattleLesson::Step BattleLesson::StepOf(TutorialType type)
{
    constexpr Vec2 BesideTraps = {1, 0.8f};      // in the loadout, as shares of the screen
    constexpr float Closeness = 1.5f, Pause = 2; // of the view; seconds before somebody speaks
    const LoadOutMenu* loadout = GameUIManager::Panel<LoadOutMenu>();
    auto* camera = GetObject().GetInParents<CameraManager>();
    const auto lookAtCage = [camera] {
        camera->SetZoom(Closeness);
        camera->FocusPointImmediately(FindCage()->Position());
    };
    switch (type)
    {
    // Somebody needs help
    case Hello:
        lookAtCage();
        return Speak("@Familiar_Tutorial_HelpPre", Pause, FindCage()->Position(), false);
    case TutorialType::Cage:
        // Done again here because FirstStep can enter the lesson at this step, without Hello
        // before it.
        lookAtCage();
        return {{.Find =
                     [] {
                         return Places{{AreaOf(*FindCage()->InstalledTile(), 2)}, {}};
                     },
                 .HasCover = Cover::Clear,
                 .Text = "@Tutorial_BreakCage_Mobile"},
                [] { return !FindCage(); },
                {.AllowSkip = false}};
    case ThankYou:
        return Speak("@Familiar_Tutorial_HelpPost", Pause, std::nullopt, false);
    case LoadOutQuestion:
        AskWhetherToTeach();
        // Unwatched and without anything to find, which makes SetUp stop after setting the gates.
        return {{}, {}, {.IsWatched = false}};

    // What to take along
    case LoadOutOpen:
        // Empties the belt, so that SelectTraps counts what is picked now. After a skip, OnSkipped
        // fills it again.
        GameUIManager::Panel<UI_TrapSlot>()->Reset();
        return {{.Find = [] { return WidgetOf<LoadOutWidget>("Button"); },
                 .Text = "@Tutorial_OpenLoadOut"},
                [loadout] { return loadout->IsWindowVisible(); }};
    case LoadOutCover:
        // Waits until the window has stopped moving, so that the buttons lit next stand where they
        // will stay.
        return {{}, [loadout] { return !loadout->IsAnimating(); }};
    case SelectTraps:
        return {{.Find = OfferedTraps, .Text = "@Tutorial_SelectTrap_Mobile", .Spot = BesideTraps},
                [] {
                    constexpr int Enough = 2;
                    const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
                    // Slots without a trap hold Count: a deck of five slots, three of them Count,
                    // has two traps, and that is enough.
                    return std::ssize(deck) - std::ranges::count(deck, TrapType::Count) >= Enough;
                }};
    case LoadOutClose:
        // The step ends as soon as the window begins to close, without waiting for the end of its
        // animation.
        return {{.Find = [] { return WidgetOf<LoadOutMenu>("Contents/Done"); },
                 .Text = "@Tutorial_CloseLoadOut",
                 .Spot = BesideTraps},
                [loadout] { return !loadout->IsWindowVisible() || loadout->IsAnimating(); }};

    // Where to build, and how to begin
    case FocusWall:
        // Takes the first cell of the list, so _walls must not be empty; the same goes for _floors
        // and _gaps below.
        return LeadTo(_walls.front());
    case BuildTrapWall:
        return Build(_walls, TrapType::Dart, "@Tutorial_BuildDartTrap_PC");
    case FocusFloor:
        return LeadTo(_floors.front());
    case BuildTrapFloor:
        return Build(_floors, TrapType::Spike, "@Tutorial_BuildSpikeTrap_PC");
    case TutorialType::Start:
        return {
            {.Find = [] { return WidgetOf<CallWaveButton>("Bell"); }, .Text = "@Tutorial_Begin"},
            [] { return GameManager::Instance()->IsStarted(); }};

    // What barricades are good for
    case RouteQuestion:
        // This step has no end of its own, as its condition stays false. It is left through the
        // answer to the familiar's question, or through OnPhaseChanged when the player begins the
        // battle without asking.
        OfferBarricades();
        return {{.Find =
                     [this] {
                         const bool isWaiting =
                             Familiar::Instance()->ReservedTutorialType == RouteExplain;
                         return isWaiting ? Places{{AreaOf(*Waiting(), 1)}, {}} : Places{};
                     },
                 .HasCover = Cover::None,
                 .Text = "@Tutorial_AskFamiliar"},
                [] { return false; },
                {.IsWatched = false}};
    case RouteExplain:
        // They must be back before BuildBarricade, which asks the player to place them.
        GiveBarricadesBack();
        camera->ToggleZoom(true);
        camera->FocusPoint(Field::Instance()->GetTile(_gaps.front())->Position());
        // The player was free to build before he asked. A trap in the first gap would count as
        // done in BuildBarricade, so it is sold to leave a tile to build on.
        if (TileBase* gap = Field::Instance()->GetTile(_gaps.front()); gap->InstalledTrap())
            Traps::Sell(*gap);
        return Speak("@Familiar_Tutorial_PathPre", 0.5f);
    case HighlightBarricade:
        return LeadTo(_gaps.front());
    case BuildBarricade:
        return Build(_gaps, TrapType::Barricade, "@Tutorial_BuildBarricade");
    case MoveToEmptyArea:
        return LeadTo(_aside);
    case RouteChanged:
        return Speak("@Familiar_Tutorial_PathPost", 0.1f);
    default:
        return {};
    }
}

// ----------------------------------------------------------------------------- after the lesson

static bool IsInSight(const TileBase& tile)
{
    // A way of zero means that the view need not move to show the tile.
    return IBattleView::Present && IBattleView::Present->WayIntoView(AreaOf(tile, 1)) == Vec2{};
}

// The next one that is free and in sight, as soon as there is gold for a trap on it.
Places BattleLesson::NextGoodPlace() const
{
    const GameManager& battle = *GameManager::Instance();
    const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
    if (!GameUIManager::Instance()->IsPlayerIdle())
        return {};
    // The first tile that is free and in sight decides alone: if no trap for it can be built now,
    // nothing is marked, even if a later place would do.
    for (const Cell cell : _goodPlaces)
        if (const TileBase* tile = Field::Instance()->GetTile(cell);
            tile && !tile->InstalledTrap() && IsInSight(*tile))
        {
            // TrapOffers::On gives what fits this tile, from the deck or free of charge;
            // WhyNotBuild then tells whether one of these can be built at the moment.
            const bool isPaid =
                std::ranges::any_of(TrapOffers::On(*tile, deck), [&](TrapType trap) {
                    return battle.WhyNotBuild(trap) == GameManager::WhyNot::Nothing;
                });
            return isPaid ? Places{{AreaOf(*tile, 1)}, {}} : Places{};
        }
    return {};
}

void BattleLesson::PointAtGoodPlaces(std::string text)
{
    // There is one advice at a time: the old highlight goes before _advice refers to the new one.
    // An empty text leaves the mark without words.
    if (_advice)
        _advice->GetObject().Destroy();
    _advice = Spawn<TutorialHighlight>(
        "TutorialHighlight", GetObject(),
        TutorialHighlight::Task{.Find = [this] { return NextGoodPlace(); },
                                .HasCover = Cover::None,
                                .Text = std::move(text),
                                .OnSkip = [this] { _advice->GetObject().Destroy(); }});
}

// After the familiar has greeted the visitors. Said once, it need not be said again: a small arrow
// tells enough.
Routine BattleLesson::Coroutine_Advise()
{
    // The mark stands alone for 3.5 seconds, then with words for 10, during which the familiar
    // keeps silent, then alone again.
    constexpr double Greeting = 3.5, Reading = 10; // seconds
    PointAtGoodPlaces({});
    co_await RealSeconds(Greeting);
    PointAtGoodPlaces("@Tutorial_BuildMore");
    if (Familiar* familiar = Familiar::Instance())
        familiar->KeepSilent(Reading);
    co_await RealSeconds(Reading);
    // If the advice was dismissed or taken away while its words were shown, it isn't brought back.
    if (_advice)
        PointAtGoodPlaces({});
}

void BattleLesson::OnTrapBuilt(Trap&)
{
    LookForTrait();
    if (!_advice)
        return;
    // Stopped before the mark is renewed, or the routine would later put the words back for
    // somebody who is already building.
    StopRoutine(_advising);
    PointAtGoodPlaces({});
}

// The first traps win no battle: until one is won, the familiar tells where more of them help.
void BattleLesson::ShowGoodPlaces()
{
    const UserProfile* profile = UserProfile::Instance();
    const auto& stage = UserProfile::SelectedStageData;
    // An advice that is still there keeps a second routine from starting when the battle enters
    // Playing again.
    if (_advice || !profile || profile->IsInRun() || !stage ||
        stage->UniqueID != GameConstants::Stage_L1 ||
        profile->Progress().HasClearedStage(stage->UniqueID))
        return;
    _advising = StartRoutine(Coroutine_Advise());
}

// --------------------------------------------------------------------------- the first trait

void BattleLesson::OnTrapChanged(Trap& trap)
{
    // Any trait will do, not just the one that could be bought when the pointer appeared.
    if (_pupil.Get() == &trap && trap.TraitTier() > 0)
        FinishTrait();
}

static bool CanTakeTrait(const Trap& trap)
{
    // For lists the traits on offer, and WhyNot adds gold and permission, so this holds only if
    // one could be bought right now.
    return std::ranges::any_of(TrapChoices::For(trap), [&trap](const TrapChoice& choice) {
        return choice.What == TrapChoice::Kind::Trait &&
               TrapChoices::WhyNot(trap, choice) == GameManager::WhyNot::Nothing;
    });
}

void BattleLesson::LookForTrait()
{
    UserProfile* profile = UserProfile::Instance();
    // One pupil at a time, and one such lesson for a profile. Nothing is looked for during the
    // tutorial, in a run or after the battle's end.
    if (TutorialManager::IsWatchingTutorial() || _pupil || !profile || profile->IsInRun() ||
        GameManager::Instance()->IsOver() || profile->Game.HasSeenTraitLesson)
        return;
    // The walk visits the remaining traps as well; testing _pupil keeps the first one that was
    // found.
    Traps::ForEach([this](Trap& trap) {
        if (!_pupil && CanTakeTrait(trap))
            _pupil = &trap;
    });
    if (!_pupil)
        return;
    // Gives no place while either ring is open or the pupil is gone. Since the highlight holds
    // this function and not a fixed place, the mark can return when the ring closes.
    const auto find = [this] {
        const auto isOpen = [](const auto* ring) { return ring && ring->IsOpen(); };
        if (!_pupil || !IBattleView::Present || isOpen(GameUIManager::Panel<BuildMenu>()) ||
            isOpen(GameUIManager::Panel<TrapMenu>()))
            return Places{};
        return Places{{AreaOf(_pupil->ParentTile(), 1)}, {}};
    };
    _pointer =
        Spawn<TutorialHighlight>("TutorialHighlight", GetObject(),
                                 TutorialHighlight::Task{find, Cover::None, "@Tutorial_BuyTrait",
                                                         [this] { FinishTrait(); }});
    // Noted and saved when the pointer appears, not when a trait is bought, so leaving the battle
    // early doesn't bring the lesson back.
    profile->Game.HasSeenTraitLesson = true;
    profile->Save(SavedParts::Game);
}

void BattleLesson::FinishTrait()
{
    // Reached when the trait is learnt, when the pointer is skipped and when the battle is over,
    // so there may be no pupil or pointer left to clear.
    _pupil = nullptr;
    if (_pointer)
        _pointer->GetObject().Destroy();
}

void BattleLesson::OnPhaseChanged(BattleState state)
{
    // Advice belongs to the playing phase: a change to any other state takes it away, and
    // ShowGoodPlaces decides anew at the next change to Playing.
    if (state == BattleState::Playing)
        ShowGoodPlaces();
    else if (_advice)
        _advice->GetObject().Destroy();
    // Whoever begins without having asked has skipped it; the familiar helps him by itself.
    if (_tutorial->ShownStep() == RouteQuestion)
        _tutorial->SkipTutorial();
    if (GameManager::Instance()->IsOver())
        FinishTrait();
}
