#include "ui/battle/field/FieldPointer.h"

#include "battle/control/Battle.h"
#include "battle/decorations/Decoration.h"
#include "battle/decorations/barriers/Decoration_Door.h"
#include "battle/decorations/rolling/MineCart.h"
#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/heroes/Familiar.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIToggle.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/field/TerrainCommands.h"
#include "ui/battle/menus/TrapMenu.h"
#include "ui/battle/panels/UI_HeroStatus.h"
#include "ui/battle/panels/tips/InGameTooltip.h"
#include "ui/framework/input/MouseCursor.h"

COMPONENT(FieldPointer);

// Of several the one that was there before.
static Unit* UnitAt(Vec2 place, const Unit* before = nullptr)
{
    constexpr float Near = 0.06f; // units
    Unit* found = nullptr;
    for (const Contact& contact :
         Physics::InCircle(place, Near, MaskOf(Layer::GroundUnit, Layer::FlyingUnit)))
        if (auto* unit = contact.Owner<Unit>(); unit && (!found || unit == before))
            found = unit;
    return found;
}

static void Explain(const Unit& unit, InGameTooltip& panel)
{
    unit.Visual().SetOutlineVisibility(true);
    panel.Show(unit, unit);
}

void FieldPointer::Describe(Fields& field) { field("inspection", &FieldPointer::_inspection); }

void FieldPointer::Awake()
{
    BattlePanel::Awake();
    _tooltip = GameUIManager::Panel<InGameTooltip>();
    _builtAt = Input::PointerPosition(); // who has just come in points at nothing yet
    _inspection->Toggled.Add(this, [this](bool isOn) {
        _tapped.reset();
        if (isOn)
            GameUIManager::Panel<TerrainCommands>()->EndModes();
    });
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) { Follow(place); });
}

// ----------------------------------------------------------------------------------------- looking

bool FieldPointer::IsInspecting() const { return _inspection->IsToggledOn(); }

// It is for a battle that is halted, and ends with that, or when the player wants to sell or teach
// by single taps instead.
void FieldPointer::Update()
{
    const TimeManager* time = TimeManager::Instance();
    const bool isHalted = time && time->IsTacticalPauseOn();
    const auto& commands = *GameUIManager::Panel<TerrainCommands>();
    _inspection->GetObject().SetActive(isHalted);
    if (!isHalted || commands.IsUpgradeMode() || commands.IsSellMode())
        _inspection->SetToggled(false, Notify::No);
}

bool FieldPointer::TakeTap(Vec2 place, TileBase*)
{
    DeselectUnit();
    if (!IsInspecting())
        return false;
    _selectedUnit = UnitAt(place);
    _tapped = place;
    return true;
}

// ---------------------------------------------------------------------------------------- pointing

void FieldPointer::Rest() { _builtAt = Input::PointerPosition(); }

// Who has just built or pressed something wants to see the ground beside it, and what it does.
// While single taps teach or sell, by Shift or a quick mode, each trap carries its price, and a
// panel would lie over the next.
bool FieldPointer::IsRestingAfterBuilding()
{
    constexpr float Still = 12; // pixels
    const auto pixel = Input::PointerPosition();
    if (const auto& commands = *GameUIManager::Panel<TerrainCommands>();
        Input::IsShiftHeld() || commands.IsUpgradeMode() || commands.IsSellMode())
        _builtAt = pixel;
    if (_builtAt && (!pixel || Distance(*pixel, *_builtAt) > Still))
        _builtAt.reset();
    return _builtAt.has_value();
}

void FieldPointer::Follow(std::optional<Vec2> place)
{
    if (Battle::Ask(&BattleScreen::HoldsBattle)) // he chooses a room, and words would cover arrows
        place.reset();
    const TileBase* tile = place ? Field::Instance()->GetTopTile(*place) : nullptr;
    MouseCursor::Set(tile && tile->InstalledTrap() && !GameManager::Instance()->IsOver()
                         ? CursorType::MouseRight
                         : CursorType::Default);
    if (!place && IsInspecting())
        place = _tapped;
    if (_selectedUnit && _selectedUnit->IsDead())
        DeselectUnit();
    if (!GameUIManager::Instance()->IsPlayerIdle())
    {
        DeselectUnit();
        if (!GameUIManager::Panel<TrapMenu>()->IsOpen()) // which tells of its trap
            _tooltip->Hide();
    }
    else if (_selectedUnit)
        Explain(*_selectedUnit, *_tooltip);
    else if (place && IsRestingAfterBuilding())
        _tooltip->Hide();
    else if (place)
        PointAt(*place);
    else if (const auto* status = GameUIManager::Panel<UI_HeroStatus>(); status->PointedHero())
        _tooltip->Show(*status->PointedHero(), *status->PointedHero(), status->Area());
    else
        _tooltip->Hide();
}

// An entrance and a portal cover several tiles: the upper left one speaks for all.
const Tile& FieldPointer::HeadOf(const Tile& tile)
{
    const auto isSame = [&](const TileBase* other) {
        return other && ((tile.IsStartingPoint && other->IsStartingPoint &&
                          other->StartPointID == tile.StartPointID) ||
                         (tile.IsFinishPoint() && other->IsFinishPoint() &&
                          other->FinishPointID() == tile.FinishPointID()));
    };
    const TileBase* head = &tile;
    for (Neighbour side : {Neighbour::Right, Neighbour::Down})
        while (isSame(head->ConnectedTile(side)))
            head = head->ConnectedTile(side);
    return static_cast<const Tile&>(*head);
}

// Under a throng somebody else comes by every moment: only who stays below the pointer is meant.
Unit* FieldPointer::UnitMeantAt(Vec2 place)
{
    constexpr double Moment = 0.5; // seconds
    Unit* unit = UnitAt(place, _pointed.Get());
    if (unit != _pointed.Get())
        _pointedSince = Time::Real.Now;
    _pointed = unit;
    const TimeManager* time = TimeManager::Instance();
    const bool isCalm = !GameManager::Instance()->IsStarted() || (time && time->IsPaused());
    return isCalm || Time::Real.Now >= _pointedSince + Moment ? unit : nullptr;
}

void FieldPointer::PointAt(Vec2 place)
{
    InGameTooltip& panel = *_tooltip;
    const auto show = [&](const auto* target) {
        const bool isTold = target && target->IsTopPanelDisplayable();
        if (isTold)
            panel.Show(*target, *target);
        return isTold;
    };
    if (const Unit* unit = UnitMeantAt(place))
        return Explain(*unit, panel);
    if (const Contact cart = Physics::At(place, MaskOf(Layer::MineCart)).First())
        if (show(cart.Owner<MineCart>()))
            return;
    constexpr float Near = 0.1f; // units
    if (const Familiar* familiar = Familiar::Instance();
        familiar && familiar->IsOn() && Distance(familiar->Position(), place) < Near)
    {
        show(familiar);
        return;
    }
    const Field& field = *Field::Instance();
    const TileBase* top = field.GetTopTile(place);
    const Tile* tile = field.GetTile(place);
    if (!tile)
        return panel.Hide();
    if (GameUIManager::Panel<TerrainCommands>()->WouldPasteOn(*top))
        return panel.Show(*top, *top);
    if (show(dynamic_cast<const Trap*>(top->InstalledTrap())))
        return;
    if (field.IsCoveredWithFakeWall(tile->GetCell())) // which hides what lies below it
        return panel.Hide();
    auto* decoration = dynamic_cast<Decoration*>(tile->InstalledDecoration());
    if (decoration)
        decoration->OnCursorOver();
    const Object* lying = tile->InstalledConsumableTrap();
    if (!show(dynamic_cast<const Trap*>(tile->InstalledTrap())) && !show(decoration) &&
        !show(Decoration_Door::On(*tile)) && !show(tile->InstalledObstacle()) &&
        !show(&HeadOf(*tile)) && !show(lying ? lying->GetComponent<Trap>() : nullptr))
        panel.Hide();
}
