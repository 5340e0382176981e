#include "ui/battle/panels/BattleLesson.h"

#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "profile/UserProfile.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/CallWaveButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TrapChoices.h"
#include "ui/battle/TrapMenu.h"
#include "ui/battle/UI_TrapSlot.h"
#include "ui/battle/panels/loadout/AvailableTrapButton.h"
#include "ui/battle/panels/loadout/LoadOutMenu.h"
#include "ui/battle/panels/loadout/LoadOutWidget.h"
#include "ui/framework/CameraManager.h"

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
    const auto* area = widget && widget->IsActive() ? widget->GetInChildren<HitArea>() : nullptr;
    if (area)
        places.push_back(area->GetTransform().Matrix().BoundsOf(area->Area()).Grown(Margin));
}

template <class T> static Places WidgetOf(std::string_view child)
{
    Places places;
    if (const T* panel = GameUIManager::Panel<T>())
        AddAreaOf(panel->GetObject().FindChild(child), places.Lit);
    return places;
}

static Rect AreaOf(const TileBase& tile, float tiles)
{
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
    for (const auto* button : list.GetAllInChildren<AvailableTrapButton>())
        if (button->GetTrapType() != TrapType::Count)
            AddAreaOf(&button->GetObject(), places.Lit);
    return places;
}

// The tile with some ground around it and the trap on the belt; as soon as the ring is open, what
// it asks.
static Places WhereToBuild(Cell cell, TrapType trap)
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
    const TileBase* tile = Field::Instance()->GetTile(cell);
    const IBattleView* view = IBattleView::Present.Get();
    if (!tile || !view)
        return places;
    places.Marked = AreaOf(*tile, 1);
    places.Lit = {AreaOf(*tile, Around)};
    if (const auto* belt = GameUIManager::Panel<UI_TrapSlot>())
        AddAreaOf(belt->SlotOf(trap), places.Lit);
    return places;
}

// ------------------------------------------------------------------------------------- the steps

void BattleLesson::Describe(Fields& field)
{
    field("tutorial", &BattleLesson::_tutorial);
    field("wall", &BattleLesson::_wall);
    field("floor", &BattleLesson::_floor);
    field("gap", &BattleLesson::_gap);
}

void BattleLesson::Start()
{
    _tutorial->StepShown.Add(this, [this](TutorialType step) { SetUp(step); });
    _tutorial->StepEnded.Add(this, [this](TutorialType) { TakeDown(); });
    Begin();
    LookForTrait();
}

void BattleLesson::Begin()
{
    const auto& stage = UserProfile::SelectedStageData;
    const TutorialType last = TutorialManager::TutorialCursor();
    if (!stage || last == Count)
        return;
    if (stage->UniqueID == GameConstants::Stage_L1 && last < TutorialType::Start)
        _tutorial->ForceShowTutorial(LoadOutOpen);
    else if (stage->UniqueID == GameConstants::Stage_L2 && last >= TutorialType::Start &&
             last < RouteChanged)
        _tutorial->ForceShowTutorial(HighlightBarricade);
}

void BattleLesson::SetUp(TutorialType type)
{
    Step step = StepOf(type);
    _isOver = std::move(step.IsOver);
    if (!_isOver)
        return;
    _tutorial->SetGates(step.Gates);
    if (step.Gates.AllowSkip)
        step.Task.OnSkip = [tutorial = _tutorial] { tutorial->CheckSkipTutorial(); };
    _highlight = Spawn<TutorialHighlight>("TutorialHighlight", GetObject(), std::move(step.Task));
}

void BattleLesson::TakeDown()
{
    _isOver = {};
    if (_highlight)
        _highlight->GetObject().Destroy();
}

void BattleLesson::Update()
{
    if (_isOver && _isOver())
        _tutorial->HideTutorial(_tutorial->ShownStep());
}

BattleLesson::Step BattleLesson::StepOf(TutorialType type)
{
    constexpr Vec2 BesideTraps = {1, 0.15f}; // in the loadout, as shares of the screen
    const LoadOutMenu* loadout = GameUIManager::Panel<LoadOutMenu>();
    const auto lookAt = [this](Cell cell) {
        auto* camera = GetObject().GetInParents<CameraManager>();
        camera->FocusPoint(Field::Instance()->GetTile(cell)->Position());
        return Step{{.HasCover = Cover::Clear}, [camera] { return !camera->IsForceMoving(); }};
    };
    const auto build = [](Cell cell, TrapType trap, const char* text) {
        return Step{{.Find = [=] { return WhereToBuild(cell, trap); }, .Text = text},
                    [trap] { return Traps::Count(trap) > 0; },
                    {.AllowedTrapType = trap}};
    };
    switch (type)
    {
    // What to take along
    case LoadOutOpen:
        GameUIManager::Panel<UI_TrapSlot>()->Reset();
        return {{.Find = [] { return WidgetOf<LoadOutWidget>("Button"); },
                 .Text = "@Tutorial_OpenLoadOut"},
                [loadout] { return loadout->IsWindowVisible(); }};
    case LoadOutCover:
        return {{}, [loadout] { return !loadout->IsAnimating(); }};
    case SelectTraps:
        return {{.Find = OfferedTraps, .Text = "@Tutorial_SelectTrap_Mobile", .Spot = BesideTraps},
                [] {
                    constexpr int Enough = 2;
                    const auto& deck = GameUIManager::Panel<UI_TrapSlot>()->Deck();
                    return std::ssize(deck) - std::ranges::count(deck, TrapType::Count) >= Enough;
                }};
    case LoadOutClose:
        return {{.Find = [] { return WidgetOf<LoadOutMenu>("Contents/Done"); },
                 .Text = "@Tutorial_CloseLoadOut",
                 .Spot = BesideTraps},
                [loadout] { return !loadout->IsWindowVisible() || loadout->IsAnimating(); }};

    // Where to build, and how to begin
    case FocusWall:
        return lookAt(_wall);
    case BuildTrapWall:
        return build(_wall, TrapType::Dart, "@Tutorial_BuildDartTrap_PC");
    case FocusFloor:
        return lookAt(_floor);
    case BuildTrapFloor:
        return build(_floor, TrapType::Spike, "@Tutorial_BuildSpikeTrap_PC");
    case TutorialType::Start:
        return {
            {.Find = [] { return WidgetOf<CallWaveButton>("Bell"); }, .Text = "@Tutorial_Begin"},
            [] { return GameManager::Instance()->IsStarted(); }};

    // What barricades are good for
    case HighlightBarricade:
        return lookAt(_gap);
    case BuildBarricade:
        return build(_gap, TrapType::Barricade, "@Tutorial_BuildBarricade");
    default:
        return {};
    }
}

// ------------------------------------------------------------------------------------ the pages

void BattleLesson::ShowHint(const std::string& tutorial)
{
    if (const auto page = FindValue<StandaloneTutorialType>(tutorial))
        _tutorial->ShowTutorial(*page);
}

// --------------------------------------------------------------------------- the first trait

void BattleLesson::OnTrapChanged(Trap& trap)
{
    if (_pupil.Get() == &trap && trap.TraitTier() > 0)
        FinishTrait();
}

static bool CanTakeTrait(const Trap& trap)
{
    return std::ranges::any_of(TrapChoices::For(trap), [&trap](const TrapChoice& choice) {
        return choice.What == TrapChoice::Kind::Trait &&
               TrapChoices::WhyNot(trap, choice) == GameManager::WhyNot::Nothing;
    });
}

void BattleLesson::LookForTrait()
{
    UserProfile* profile = UserProfile::Instance();
    if (TutorialManager::IsWatchingTutorial() || _pupil || !profile || profile->IsInRun() ||
        GameManager::Instance()->IsOver() || profile->Game.HasSeenTraitLesson)
        return;
    Traps::ForEach([this](Trap& trap) {
        if (!_pupil && CanTakeTrait(trap))
            _pupil = &trap;
    });
    if (!_pupil)
        return;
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
    profile->Game.HasSeenTraitLesson = true;
    profile->Save(SavedParts::Game);
}

void BattleLesson::FinishTrait()
{
    _pupil = nullptr;
    if (_pointer)
        _pointer->GetObject().Destroy();
}

void BattleLesson::OnPhaseChanged(BattleState)
{
    if (GameManager::Instance()->IsOver())
        FinishTrait();
}
