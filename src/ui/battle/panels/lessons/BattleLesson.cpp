#include "ui/battle/panels/lessons/BattleLesson.h"

#include "battle/control/Battle.h"
#include "battle/decorations/Decoration_Cage.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/units/heroes/Familiar.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "engine/sprites/shapes/SlicedSprite.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/CallWaveButton.h"
#include "ui/battle/buttons/FreeTraps.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/battle/panels/lessons/BattleAdvice.h"
#include "ui/battle/panels/lessons/TilePlaces.h"
#include "ui/battle/panels/lessons/UI_SpeechBubble.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/loadout/LoadOutWidget.h"
#include "ui/framework/MessageBox.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/input/ControllerManager.h"

#include <algorithm>

COMPONENT(BattleLesson, Component, _tutorial, _walls, _floors, _gaps, _aside);

using enum TutorialType;
using Places = TutorialHighlight::Places;
using Cover = TutorialHighlight::Cover;

// --------------------------------------------------------------------------- where things stand

template <class T> static Places WidgetOf(std::string_view child)
{
    const T* panel = GameUIManager::Panel<T>();
    return ScreenPlaces::Of(panel ? panel->GetObject().FindChild(child) : nullptr);
}

// Those that he doesn't take along yet, and the card that tells what they do.
static Places OfferedTraps()
{
    Places places;
    const auto& belt = *GameUIManager::Panel<UI_TrapSlot>();
    const Object& menu = GameUIManager::Panel<LoadOutMenu>()->GetObject();
    constexpr float Button = 0.56f; // units of the card, where nothing may be pressed now
    Rect card = ScreenPlaces::Of(*menu.FindChild("Contents/Preview")->GetComponent<SlicedSprite>());
    card.Min.Y += Button;
    places.Readable = {card};
    for (const auto* button :
         menu.FindChild("Contents/Traps")->GetAllInChildren<AvailableTrapButton>())
        if (const TrapType type = button->GetTrapType();
            type != TrapType::Count && !belt.IsEquipped(type))
            ScreenPlaces::Add(&button->GetObject(), places.Lit);
    return places;
}

// Of the marked tiles the next one that is free; none: all are built on, or the gold is gone, or
// all that he was given stand elsewhere.
static const TileBase* NextToBuildOn(std::span<const Cell> cells, TrapType trap)
{
    const bool isLast = !TrapOffers::IsUnlocked(trap) ||
                        GameManager::Instance()->WhyNotBuild(trap) != GameManager::WhyNot::Nothing;
    if (Traps::Count(trap) > 0 && isLast)
        return nullptr;
    for (const Cell cell : cells)
        if (const TileBase* tile = Field::Instance()->GetTile(cell); tile && !tile->InstalledTrap())
            return tile;
    return nullptr;
}

// The same words again would sound as if he had done it wrong.
static std::string_view WordsAfter(TrapType trap, int built)
{
    if (built != 1)
        return built == 0 ? "" : "@Tutorial_BuildThird";
    return trap == TrapType::Spike       ? "@Tutorial_BuildSecondFloor"
           : trap == TrapType::Barricade ? "@Tutorial_BuildSecondBarricade"
                                         : "@Tutorial_BuildSecond";
}

// Walls are dark: one sees better what is meant when the trap shimmers there.
static void ShowGhost(TrapType type, const TileBase& tile)
{
    const TrapData& trap = *DataManager::GetTrapData(type);
    GameUIManager::Panel<TrapPreviewRange>()->Show(trap, tile, TrapOffers::Turns(trap, tile));
}

// Whoever has pulled it under a panel would click on that.
static void BringBack(const TileBase& tile)
{
    constexpr float Near = 0.3f; // units from the middle of the screen
    const IControllerWindow* window = ControllerManager::TopWindow();
    auto* view = dynamic_cast<CameraManager*>(IBattleView::Present.Get());
    const bool isAtRest =
        view && !view->IsHeld() && !view->IsForceMoving() && (!window || window->LetsKeysThrough());
    if (isAtRest && !ScreenPlaces::IsFree(tile) &&
        Distance(view->RealPosition(), tile.Position()) > Near)
        view->FocusPoint(tile.Position());
}

// The tile with some ground around it; as soon as the ring is open, what it asks.
static Places WhereToBuild(std::span<const Cell> cells, TrapType trap)
{
    Places places;
    places.Words = WordsAfter(trap, Traps::Count(trap));
    if (const auto* ring = GameUIManager::Panel<BuildMenu>(); ring && ring->IsOpen())
    {
        places.IsDarkEnough = true;
        for (const auto* button : ring->GetObject().GetAllInChildren<UIButton>())
            ScreenPlaces::Add(&button->GetObject(), places.Lit);
        return places;
    }
    constexpr float Around = 4; // tiles
    const TileBase* tile = NextToBuildOn(cells, trap);
    if (!tile || !IBattleView::Present)
        return places;
    BringBack(*tile);
    places.Marked = ScreenPlaces::Of(*tile);
    places.Lit = {ScreenPlaces::Of(*tile, Around)};
    // It may also be taken in hand first.
    ScreenPlaces::Add(GameUIManager::Panel<UI_TrapSlot>()->SlotOf(trap), places.Lit);
    ScreenPlaces::Add(GameUIManager::Panel<FreeTraps>()->SlotOf(trap), places.Lit);
    if (GameUIManager::Instance()->IsPlayerIdle())
        ShowGhost(trap, *tile);
    return places;
}

// ------------------------------------------------------------------------------------- the steps

void BattleLesson::Start()
{
    _tutorial->StepShown.Add(this, [this](TutorialType step) { SetUp(step); });
    _tutorial->StepEnded.Add(this, [this](TutorialType step) { TakeDown(step); });
    _tutorial->Skipped.Add(this, [this] { OnSkipped(); });
    if (Familiar* familiar = Familiar::Instance())
        familiar->StepTapped.Add(this, [this](TutorialType) { AskAboutBarricades(); });
    Begin();
    ShowWhatIsTaught();
}

static Decoration_Cage* FindCage()
{
    return Field::Instance()->GetObject().GetInChildren<Decoration_Cage>();
}

// Who has left in the middle of the first lesson finds the familiar as free as it was, but none of
// his traps.
static TutorialType FirstStep(const UserGameProfile& game)
{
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
    const bool isFirst = stage->UniqueID == GameConstants::Stage_L1 && last < TutorialType::Start;
    const bool isSecond = stage->UniqueID == GameConstants::Stage_L2 &&
                          last >= TutorialType::Start && last < RouteChanged;
    if (!isFirst && !isSecond)
        return;
    const TutorialType step = isFirst ? FirstStep(profile->Game) : RouteQuestion;
    if (!Familiar::Instance() || (isFirst && step <= TutorialType::Cage && !FindCage()))
        _tutorial->SkipTutorial(step);
    else
        _tutorial->ForceShowTutorial(step);
}

void BattleLesson::SetUp(TutorialType type)
{
    _isDone = false;
    TutorialStep step = StepOf(type);
    if (!step.IsOver)
        step.IsOver = [this] { return _isDone; };
    _tutorial->SetUp(std::move(step));
}

void BattleLesson::TakeDown(TutorialType step)
{
    if (step == BuildTrapWall || step == BuildTrapFloor || step == BuildBarricade ||
        step == TutorialType::Start)
    {
        GameUIManager::Instance()->CloseTools();
        GameUIManager::Panel<TrapPreviewRange>()->Hide();
    }
    if (step == TutorialType::Start || step == RouteChanged)
        Familiar::Instance()->Clear();
}

// To where the long way leads now, clear of the waves.
void BattleLesson::LookAtLongWay() const
{
    constexpr Vec2 Panels = {0.5f, 0.25f}; // units that they cover at the right and above
    const Field& field = *Field::Instance();
    const Vec2 size = {static_cast<float>(field.Width()), static_cast<float>(field.Height())};
    GetObject().GetInParents<CameraManager>()->FocusPoint(size / 2 * TileSize + Panels);
}

// From a little above, so that there is room for words between the familiar and the goals.
void BattleLesson::LookAtGap() const
{
    constexpr Vec2 Goals = {0, 0.4f}; // units
    const TileBase* gap = Field::Instance()->GetTile(_gaps.front());
    GetObject().GetInParents<CameraManager>()->FocusPoint(gap->Position() + Goals);
}

void BattleLesson::OnSkipped()
{
    if (auto* bubble = UI_SpeechBubble::Instance())
        bubble->Hide();
    GiveBarricadesBack();
    if (auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        belt->FillIfEmpty(); // it was emptied for the lesson
    Familiar* familiar = Familiar::Instance();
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
    constexpr std::array Panels = {
        Panel{"Panels/LoadoutButton", LoadOutOpen},  Panel{"Purse", FocusWall},
        Panel{"TrapSlotPanel", FocusWall},           Panel{"Panels/Objective", TutorialType::Start},
        Panel{"Panels/Waves", TutorialType::Start},  Panel{"SpeedButtons", TutorialType::Start},
        Panel{"CallWaveButton", TutorialType::Start}};
    constexpr float Growing = 0.25f, Least = 0.001f; // seconds; of the size
    const GameUIManager* hub = GameUIManager::Instance();
    const TutorialType step = _tutorial->ShownStep();
    const bool isNew = _shown.empty();
    _shown.resize(Panels.size(), 1);
    for (std::size_t i = 0; i < Panels.size(); ++i)
    {
        const float target = step == None || step >= Panels[i].From ? 1 : 0;
        Object* panel = hub ? hub->GetObject().FindChild(Panels[i].Name) : nullptr;
        if (!panel || _shown[i] == target)
            continue;
        const float way = isNew ? 1 : Time::Real.Delta / Growing;
        _shown[i] = std::clamp(_shown[i] + (target > 0 ? way : -way), 0.0f, 1.0f);
        panel->GetTransform().SetLocalScale(std::max(_shown[i] * (2 - _shown[i]), Least));
    }
}

// ---------------------------------------------------------------------------------- the questions

void BattleLesson::AskWhetherToTeach()
{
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
    _takenBarricades += battle.FreeTrapCount(TrapType::Barricade);
    battle.SetFreeTrapCount(TrapType::Barricade, 0);
    Familiar& familiar = *Familiar::Instance();
    familiar.MoveAndWait(Waiting()->Position());
    ReserveBarricades();
}

void BattleLesson::ReserveBarricades()
{
    Familiar::Instance()->ShowEmote("Familiar_Exclamation");
    Familiar::Instance()->ReservedTutorialType = RouteExplain;
}

void BattleLesson::AskAboutBarricades()
{
    const auto explain = [this] {
        Familiar::Instance()->ShowEmote({});
        _tutorial->ShowTutorial(RouteExplain);
    };
    MessageBox::CreateMessageBox("@Tutorial_QuestionBarricade", *GetObject().Parent(), "@UI_Yes",
                                 explain, "@UI_No", [this] {
                                     ReserveBarricades(); // he can still be asked
                                     _tutorial->StopPointing();
                                 });
}

void BattleLesson::GiveBarricadesBack()
{
    if (const int count = std::exchange(_takenBarricades, 0); count > 0)
        GameManager::Instance()->SetFreeTrapCount(TrapType::Barricade, count);
}

// --------------------------------------------------------------------------------- what each is

// The familiar says some lines, "..._1" and on, from a place of the field or from where it is.
// Clicks that follow hastily still belong to what it has said.
TutorialStep BattleLesson::Speak(std::string_view lines, float delay, std::optional<Vec2> place,
                                 bool isSkippable)
{
    constexpr Vec2 OverHead = {0, 0.16f}; // units
    std::vector<std::string> texts = TutorialManager::GetConsecutiveStrings(lines);
    const auto onRead = [this] { _isDone = true; };
    UI_SpeechBubble& bubble = *UI_SpeechBubble::Instance();
    if (place)
        bubble.Show(std::move(texts), *place + OverHead, onRead, delay);
    else
        bubble.ShowOnFamiliar(std::move(texts), onRead, delay);
    const auto isOver = [this, calm = 0.0f]() mutable {
        constexpr float Haste = 0.4f; // seconds between two clicks
        calm = Input::IsHeld(PointerButton::Left) ? 0 : calm + Time::Real.Delta;
        return _isDone && calm > Haste;
    };
    return {{.HasCover = Cover::Clear}, isOver, {.AllowSkip = isSkippable}};
}

// The familiar flies there, but not into the way, and the view follows.
TutorialStep BattleLesson::LeadTo(Cell cell)
{
    constexpr Cell Beside = {-3, 0};
    const TileBase* tile = Field::Instance()->GetTile(cell);
    TileBase* perch = Field::Instance()->GetTile(cell + Beside);
    Familiar::Instance()->FocusOnTile(perch, [this] { _isDone = true; });
    auto* camera = GetObject().GetInParents<CameraManager>();
    camera->FocusPoint(tile->Position());
    return {{.HasCover = Cover::Clear},
            [this, camera] { return _isDone && !camera->IsForceMoving(); }};
}

// As long as he has gold for more, he sees a good place for it; he rings when he likes.
Places BattleLesson::PlacesBeforeTheBell()
{
    constexpr float Label = 0.1f; // units that it hangs below the bell
    if (!GameUIManager::Instance()->IsPlayerIdle())
        return {};
    Places places = WidgetOf<CallWaveButton>("Bell");
    for (Rect& place : places.Lit)
        place.Min.Y -= Label;
    places.Words = "@Tutorial_Begin";
    _advised = GetObject().GetComponent<BattleAdvice>()->NextGoodPlace();
    if (const TileBase* tile = _advised.Get())
    {
        const int built = Traps::Count(TrapType::Dart) + Traps::Count(TrapType::Spike);
        const bool hasGoneOn = built > std::ssize(_walls) + std::ssize(_floors);
        places.Lit.insert(places.Lit.begin(), ScreenPlaces::Of(*tile));
        places.Words = hasGoneOn ? "@Tutorial_LookAround" : "@Tutorial_BuildFreely";
        ShowGhost(TrapOffers::On(*tile, GameUIManager::Panel<UI_TrapSlot>()->Deck()).front(),
                  *tile);
    }
    else
        GameUIManager::Panel<TrapPreviewRange>()->Hide();
    return places;
}

static TutorialStep Build(std::span<const Cell> cells, TrapType trap, const char* text)
{
    constexpr Vec2 AboveAim = {0, 0.78f};   // which the marked trap shows across the field
    constexpr Vec2 BelowGoals = {0, 0.64f}; // that the first lesson doesn't have yet
    return {{.Find = [=] { return WhereToBuild(cells, trap); },
             .Text = text,
             .Spot = trap == TrapType::Barricade ? BelowGoals : AboveAim},
            [=] { return !NextToBuildOn(cells, trap); },
            {.AllowedTrapType = trap}};
}

TutorialStep BattleLesson::StepOf(TutorialType type)
{
    constexpr Vec2 BelowBelt = {0, 0.19f};       // in the loadout, as shares of the screen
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
        lookAtCage();
        return {{.Find =
                     [] {
                         const auto* cage = FindCage(); // none: the click that broke it goes on
                         return cage ? Places{{ScreenPlaces::Of(*cage->InstalledTile(), 1.3f)}, {}}
                                     : Places{};
                     },
                 .HasCover = Cover::Clear,
                 .Text = "@Tutorial_BreakCage_Mobile"},
                [] { return !FindCage(); },
                {.AllowSkip = false}};
    case ThankYou:
        return Speak("@Familiar_Tutorial_HelpPost", Pause, std::nullopt, false);
    case LoadOutQuestion:
        AskWhetherToTeach();
        return {{}, {}, {.IsWatched = false}};

    // What to take along
    case LoadOutOpen:
        GameUIManager::Panel<UI_TrapSlot>()->Reset();
        return {{.Find = [] { return WidgetOf<LoadOutWidget>("Button"); },
                 .Text = "@Tutorial_OpenLoadOut"},
                [loadout] { return loadout->IsWindowVisible(); }};
    case LoadOutCover:
        return {{}, [loadout] { return !loadout->IsAnimating(); }};
    case SelectTraps:
        return {{.Find = OfferedTraps, .Text = "@Tutorial_SelectTrap_Mobile", .Spot = BelowBelt},
                [] {
                    constexpr int Enough = 2;
                    const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
                    return std::ssize(deck) - std::ranges::count(deck, TrapType::Count) >= Enough;
                }};
    case LoadOutClose:
        return {{.Find = [] { return WidgetOf<LoadOutMenu>("Contents/Done"); },
                 .Text = "@Tutorial_CloseLoadOut",
                 .Spot = BelowBelt},
                [loadout] { return !loadout->IsWindowVisible() || loadout->IsAnimating(); }};

    // Where to build, and how to begin
    case FocusWall:
        return LeadTo(_walls.front());
    case BuildTrapWall:
        return Build(_walls, TrapType::Dart, "@Tutorial_BuildDartTrap_PC");
    case FocusFloor:
        return LeadTo(_floors.front());
    case BuildTrapFloor:
        return Build(_floors, TrapType::Spike, "@Tutorial_BuildSpikeTrap_PC");
    case TutorialType::Start:
        LookAtGoodPlaces();
        return {{.Find = [this] { return PlacesBeforeTheBell(); },
                 .HasCover = Cover::None,
                 .Text = "@Tutorial_Begin"},
                [] { return GameManager::Instance()->IsStarted(); },
                {.IsWatched = false}};

    // What barricades are good for
    case RouteQuestion:
        OfferBarricades();
        return {{.Find =
                     [this] {
                         const bool isWaiting =
                             Familiar::Instance()->ReservedTutorialType == RouteExplain;
                         return isWaiting ? Places{{ScreenPlaces::Of(*Waiting())}, {}} : Places{};
                     },
                 .HasCover = Cover::None,
                 .Text = "@Tutorial_AskFamiliar",
                 .Spot = {1, 0.5f}}, // below the goals
                [] { return false; },
                {.IsWatched = false}};
    case RouteExplain:
        GiveBarricadesBack();
        camera->ToggleZoom(true);
        LookAtGap();
        if (TileBase* gap = Field::Instance()->GetTile(_gaps.front()); gap->InstalledTrap())
            Traps::Sell(*gap);
        return Speak("@Familiar_Tutorial_PathPre", 0.5f);
    case HighlightBarricade:
    {
        TutorialStep step = LeadTo(_gaps.front());
        LookAtGap();
        return step;
    }
    case BuildBarricade:
        return Build(_gaps, TrapType::Barricade, "@Tutorial_BuildBarricade");
    case MoveToEmptyArea:
    {
        TutorialStep step = LeadTo(_aside);
        LookAtLongWay();
        return step;
    }
    case RouteChanged:
        return Speak("@Familiar_Tutorial_PathPost", 0.1f);
    default:
        return {};
    }
}

// From there all of them can be seen.
void BattleLesson::LookAtGoodPlaces() const
{
    GetObject().GetInParents<CameraManager>()->FocusPoint(
        Field::Instance()->GetTile(_walls.back())->Position());
}

// Who follows the advice is led on to the next place. Who builds elsewhere wants to stay there.
void BattleLesson::OnTrapBuilt(Trap& trap)
{
    if (_tutorial->ShownStep() == TutorialType::Start && &trap.ParentTile() == _advised.Get())
        LookAtGoodPlaces();
}

bool BattleLesson::IsTeachingToBuild() const
{
    const TutorialType step = _tutorial->ShownStep();
    return step == BuildTrapWall || step == BuildTrapFloor || step == BuildBarricade;
}

// Whoever begins without having asked has skipped it; the familiar helps him by itself.
void BattleLesson::OnPhaseChanged(BattleState)
{
    if (_tutorial->ShownStep() == RouteQuestion)
        _tutorial->SkipTutorial();
}
