/*
 * Puts a ring of buttons around a standing trap, one for each entry of TrapChoices::For, and turns
 * presses, keys and pointing into those choices. Show fills _choices and adds the buttons in the
 * same order, so a button's index is also its index into _choices. While the ring is open,
 * LateUpdate refreshes the trap's numbers and range and rebuilds the ring when the trait tier has
 * changed. Changes of gold or prices only renew locks and price labels.
 */
#include "ui/battle/menus/TrapMenu.h"

#include "battle/control/GameManager.h"
#include "battle/grid/TileBase.h"
#include "battle/traps/Trap.h"
#include "data/options/KeyLabel.h"
#include "data/options/OptionManager.h"
#include "data/traps/TrapData.h"
#include "engine/input/Keys.h"
#include "engine/render/Camera.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/field/RangeHighlight.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/panels/tips/InGameTooltip.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TrapTooltip.h"

COMPONENT(TrapMenu);

using Kind = TrapChoice::Kind;

void TrapMenu::Awake()
{
    RingMenu::Awake();
    _preview = GameUIManager::Panel<TrapPreviewRange>();
    _information = GameUIManager::Panel<InGameTooltip>();
}

// Reads _trap unchecked, so it may be asked only while HasTarget holds.
Vec2 TrapMenu::Place() const { return _trap->Position(); }
bool TrapMenu::HasTarget() const { return static_cast<bool>(_trap); }

void TrapMenu::LateUpdate()
{
    RingMenu::LateUpdate();
    // Asked after the base update, so that nothing below reads _trap once the ring is closed.
    if (!IsOpen())
        return;
    // The buttons were laid out for _traitTier. Show stores the new tier, so one change leads to
    // one rebuild; the explanation goes first because it belongs to an old button.
    if (_trap->TraitTier() != _traitTier) // some learn by themselves
    {
        StopExplaining();
        return Show(*_trap);
    }
    _information->Show(*_trap, *_trap, Area(), !HasRoomForWords());
    _preview->Show(*_trap); // whose platform may carry it elsewhere
}

// The trap's numbers stand at one side of the ring, what a button does at the other. Where that is
// too narrow, it is told above the numbers: one wants to compare them.
bool TrapMenu::HasRoomForWords() const
{
    constexpr float Words = 2; // units
    const Camera* camera = Camera::Showing(GetObject());
    const Rect screen = camera ? camera->VisibleArea() : Rect{}, ring = Area();
    // The free width is measured on the side away from the numbers. With the numbers at the left,
    // the ring ending at x = 5.5 and the screen at x = 8, 2.5 units are left, which is enough;
    // exactly 2 would not be.
    return (_information->IsLeftOf(ring.Centre()) ? screen.Max.X - ring.Max.X
                                                  : ring.Min.X - screen.Min.X) > Words;
}

// Has to agree with the side chosen in OnPointed: without room the words go above the numbers'
// panel, so that panel is the area they keep to.
Rect TrapMenu::AreaBesideWords() const { return HasRoomForWords() ? Area() : _information->Area(); }

// One on another trap leads to that one's ring.
bool TrapMenu::TakeTap(Vec2 place, TileBase* tile)
{
    // Worked out before the base class gets the tap, so that a ring it closes still counts as
    // having been open.
    const bool isOther = IsOpen() && tile && tile->InstalledTrap() && tile != &_trap->ParentTile();
    return RingMenu::TakeTap(place, tile) && !isOther;
}

// The first choice stands below, the others follow clockwise.
void TrapMenu::Show(Trap& trap)
{
    constexpr float Radius = 54, BesideIt = 110; // base pixels
    constexpr GameKeyType Keys[] = {GameKeyType::TrapUpgrade1, GameKeyType::TrapUpgrade2,
                                    GameKeyType::TrapUpgrade3};
    _choices = TrapChoices::For(trap);
    // A rebuild can end here too, when a trap has learnt its last trait and has nothing else to
    // offer.
    if (_choices.empty())
        return Close();
    _trap = &trap;
    _traitTier = trap.TraitTier();
    // Show may run while the ring is open. Old buttons left in place would shift the indices
    // against _choices.
    ClearButtons();
    // Keys are counted apart from the buttons: with Sell, Tier, Tier the two tiers get
    // TrapUpgrade1 and TrapUpgrade2. A fourth upgrade would stay without a key.
    std::size_t upgrades = 0;
    for (std::size_t i = 0; i < _choices.size(); ++i)
    {
        // Four choices give 0, 90, 180 and 270 degrees: the first button lies at (0, -54), the
        // second at (-54, 0).
        const float angle = 360 * static_cast<float>(i) / static_cast<float>(_choices.size());
        UISlot& button =
            AddButton(Vec2{0, -Radius}.Turned(-angle), TrapChoices::IconOf(trap, _choices[i]));
        const Kind what = _choices[i].What;
        if (what == Kind::Sell)
            button.SetFace(SerializedSprite("UI/round_red"));
        else if (what == Kind::RallyPoint)
            button.SetKey(KeyLabel(OptionManager::GetKeyCode(GameKeyType::TrapRally, 0)));
        else if (upgrades < std::size(Keys))
            button.SetKey(KeyLabel(OptionManager::GetKeyCode(Keys[upgrades++], 0)));
    }
    ShowCompany(trap.ParentTile(), BesideIt);
    Open();
    GameUIManager::Panel<UI_TrapSlot>()->ShowKeys(false);
    // Has to follow Open, since ShowPrices returns at once while the ring is closed.
    ShowPrices();
}

void TrapMenu::ShowPrices()
{
    if (!IsOpen())
        return;
    for (std::size_t i = 0; i < _choices.size(); ++i)
    {
        const TrapChoice& choice = _choices[i];
        const bool isAllowed = TrapChoices::IsAllowed(*_trap, choice);
        Button(i).SetLocked(!isAllowed);
        if (choice.What == Kind::RallyPoint || !isAllowed)
            continue;
        const int price = TrapChoices::PriceOf(*_trap, choice);
        // A sale brings gold in, so its price is shown as payable whatever the player owns.
        Button(i).SetPrice(price,
                           choice.What == Kind::Sell || GameManager::Instance()->CanPay(price));
    }
}

// ---------------------------------------------------------------------------------------- a press

void TrapMenu::OnPressed(std::size_t button)
{
    if (!IsOpen())
        return;
    // Copied, so that it stays whole even if _choices is refilled while it is carried out.
    const TrapChoice choice = _choices[button];
    Trap& trap = *_trap;
    if (!IsPressedAgain(button, TrapChoices::IsAllowed(trap, choice)))
        return;
    if (choice.What == Kind::RallyPoint)
    {
        // The ring closes before the picker takes over; the trap was taken out of _trap above for
        // that. In the other branch a refused or failed purchase leaves the ring open.
        Close();
        if (auto* picker = GameUIManager::Panel<RangeHighlight>())
            picker->Show(trap);
    }
    else if (!IsRefused(TrapChoices::WhyNot(trap, choice)) && TrapChoices::Take(trap, choice))
        Close();
}

static TooltipText TextOf(const Trap& trap, const TrapChoice& choice)
{
    switch (choice.What)
    {
    case Kind::Sell:
        return TrapTooltip::OfSale(trap);
    case Kind::Tier:
        return TrapTooltip::OfTier(trap, choice.Tier);
    case Kind::Trait:
        return TrapTooltip::OfTrait(trap, choice.Tier, choice.Index);
    default:
        return TrapTooltip::OfRallyPoint();
    }
}

void TrapMenu::OnPointed(std::size_t button, bool isOver)
{
    if (!IsOpen())
        return;
    if (!isOver && !PressedButton())
        return StopExplaining();
    // When the pointer leaves while a button is pressed, the words return to the pressed one
    // instead of vanishing.
    const std::size_t told = isOver ? button : *PressedButton();
    ExplainChoice(told, TextOf(*_trap, _choices[told]),
                  !HasRoomForWords()                        ? UITooltipPanel::Side::Above
                  : _information->IsLeftOf(Area().Centre()) ? UITooltipPanel::Side::Right
                                                            : UITooltipPanel::Side::Left);
}

// The keys press what stands there, in the two steps of a press.
bool TrapMenu::TakeCommand(const GameInputManager::Command& command)
{
    if (!IsOpen())
        return false;
    const bool isRally = command.What == BattleCommand::TrapRally;
    if (!isRally && command.What != BattleCommand::TrapUpgrade)
        return RingMenu::TakeCommand(command);
    // Counts down over the matching buttons only: with Sell, Tier, Tier an Index of 1 passes the
    // first tier, reaches 0 at the second and presses button 2.
    int left = isRally ? 0 : command.Index;
    for (std::size_t i = 0; i < _choices.size(); ++i)
    {
        const Kind what = _choices[i].What;
        const bool isMeant =
            isRally ? what == Kind::RallyPoint : what == Kind::Trait || what == Kind::Tier;
        if (isMeant && left-- == 0)
        {
            OnPressed(i);
            break;
        }
    }
    // True even if no button fits: while the ring is open, both commands count as used.
    return true;
}

void TrapMenu::OnClosed()
{
    // Takes back what Show and LateUpdate have put up: the belt's keys return, range and numbers
    // go.
    GameUIManager::Panel<UI_TrapSlot>()->ShowKeys(true);
    _preview->Hide();
    _information->Hide();
}
