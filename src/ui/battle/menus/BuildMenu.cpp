/*
 * Offers the traps that fit a tile as a ring of buttons, asks for a direction where a trap has
 * several, and has the GameManager install the result. Show fills the ring; a press goes to Build,
 * which either installs at once or calls AskTurn, whose buttons lead to Install. _chosen tells the
 * two stages apart: at TrapType::Count the buttons stand for _offers, otherwise for _turns. Build
 * can be entered without Show, so it sets _tile itself. Install closes the ring first and may
 * still hand over to a picker or a question.
 */
#include "ui/battle/menus/BuildMenu.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/TimeManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "data/DataManager.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/UI_TrapSlot.h"
#include "ui/battle/companions/MoveCommandButtons.h"
#include "ui/battle/field/RangeHighlight.h"
#include "ui/battle/field/TrapPreview.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/TileMessageBox.h"
#include "ui/battle/menus/TrapChoices.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/framework/input/CameraManager.h"
#include "ui/framework/widgets/UISlot.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tutorial/TutorialManager.h"

#include <cmath>

COMPONENT(BuildMenu);

void BuildMenu::Awake()
{
    RingMenu::Awake();
    _preview = GameUIManager::Panel<TrapPreviewRange>();
}

Vec2 BuildMenu::Place() const { return _tile->Position(); }

// A tile that had no barricade when the ring opened is target enough by itself. One that had it
// stops being a target once that Ref is empty; IsOpen then turns false and the next LateUpdate
// closes the ring.
bool BuildMenu::HasTarget() const { return _tile && (!_isOnBarricade || _barricade); }

// The last offer stands at the first angle, and the others follow it to the left.
static std::vector<Vec2> PlacesOnRing(std::size_t count)
{
    // With 4 offers the radius is 60 and the angles are 315, 225, 135 and 45, one in each corner.
    // With 2 they are 270 and 90, left and right. With 0 the loop doesn't run, so nothing is
    // divided by zero.
    const float radius = count <= 3 ? 45 : count <= 7 ? 60 : 75; // base pixels
    const float first = count == 4       ? 45
                        : count % 2 == 1 ? 0
                                         : 90; // degrees, clockwise from the top
    std::vector<Vec2> places;
    for (std::size_t i = 0; i < count; ++i)
    {
        const auto steps = static_cast<float>(count - 1 - i);
        const float angle = first + steps * 360 / static_cast<float>(count);
        places.push_back(Vec2{0, radius}.Turned(-angle));
    }
    return places;
}

bool BuildMenu::Show(TileBase& tile)
{
    _offers = TrapOffers::On(tile, GameUIManager::Panel<UI_TrapSlot>()->Deck());
    std::erase_if(_offers, [](TrapType type) { return !TutorialManager::IsAllowed(type); });
    constexpr const char* NoWall = "@UI_EdgeIsNoWall";
    const bool isEdge = _offers.empty() && TrapOffers::LooksLikeWall(tile);
    auto* barricade = dynamic_cast<Trap*>(tile.TrapInstallableBarricade());
    // Without offers the ring still opens over a barricade, or where companions can be sent.
    if (_offers.empty() && !barricade && !MoveCommandButtons::CanShow(tile))
    {
        if (isEdge)
            Warn(NoWall);
        return false;
    }
    _tile = &tile;
    _barricade = barricade;
    _isOnBarricade = barricade;
    _chosen = TrapType::Count;
    ClearButtons();
    const std::vector<Vec2> places = PlacesOnRing(_offers.size());
    // The offers come first, so a button's index is also its index in _offers. The sale, added
    // after them, gets the index _offers.size(), by which OnPointed and OnPressed know it.
    for (std::size_t i = 0; i < _offers.size(); ++i)
        AddButton(places[i], "UI/" + DataManager::GetTrapData(_offers[i])->Icon);
    // Beside the ring, or where it would be.
    const float company = ShowCompany(tile, _offers.empty() && !barricade ? 46 : 110);
    // Across from the companions: if they stand at -110, the sale stands at 110.
    if (barricade && barricade->IsSellable)
        OfferSale(-company);
    ShowPrices();
    _preview->ShowTile(tile);
    Open();
    // Open has put the ring in its place by now, and the words are laid out from there.
    if (isEdge) // a warning would lie over the companions
        Explain({{}, NoWall, {}});
    return true;
}

void BuildMenu::OfferSale(float away)
{
    // BesideIt keeps the button out of _reach, so the circle doesn't grow to its distance.
    UISlot& button = AddButton({away, 0}, "UI/icon_sell", Stand::BesideIt);
    button.SetFace(SerializedSprite("UI/round_red"));
    button.SetPrice(_barricade->SellPrice(), true);
}

void BuildMenu::ShowPrices()
{
    const GameManager& battle = *GameManager::Instance();
    for (std::size_t i = 0; i < _offers.size(); ++i)
        Button(i).SetPrice(battle.PriceOf(_offers[i]),
                           battle.WhyNotBuild(_offers[i]) == GameManager::WhyNot::Nothing);
}

// While it asks for a direction, its buttons are no offers.
void BuildMenu::RefreshPrices()
{
    if (IsOpen() && _chosen == TrapType::Count)
        ShowPrices();
}

// What it would reach stays in sight.
static std::optional<UITooltipPanel::Side> SideBehind(std::span<const Facing> turns)
{
    // Left alone puts the words on the right, right alone on the left. With both or neither
    // nothing is returned, and the caller or SideOfWords decides.
    const bool isLeft = Contains(turns, Facing::Left);
    if (isLeft == Contains(turns, Facing::Right))
        return {};
    return isLeft ? UITooltipPanel::Side::Right : UITooltipPanel::Side::Left;
}

// The pointer isn't the sole caller: IsPressedAgain comes here too, so the first press on the sale
// explains it even where nothing hovers.
void BuildMenu::OnPointed(std::size_t button, bool isOver)
{
    if (!IsOpen())
        return;
    // The words stay as AskTurn has set them. Just the preview is drawn anew, with the turn under
    // the pointer or with none.
    if (_chosen != TrapType::Count)
    {
        const TrapData& trap = *DataManager::GetTrapData(_chosen);
        _preview->Show(trap, *_tile, _turns, isOver ? std::optional(_turns[button]) : std::nullopt);
    }
    else if (isOver && button >= _offers.size())
    {
        if (_barricade)
            ExplainChoice(button, TrapTooltip::OfSale(*_barricade));
    }
    else if (isOver)
    {
        const TrapData& trap = *DataManager::GetTrapData(_offers[button]);
        const std::vector<Facing> turns = TrapOffers::Turns(trap, *_tile);
        _preview->Show(trap, *_tile, turns);
        Explain(TrapTooltip::Of(trap.Type), SideBehind(turns));
    }
    else
    {
        _preview->ShowTile(*_tile);
        StopExplaining();
    }
}

void BuildMenu::OnPressed(std::size_t button)
{
    if (!IsOpen())
        return;
    if (_chosen != TrapType::Count)
    {
        Sound::Play("metal_lock");
        // _chosen is passed by value, which matters: Install closes the ring, and OnClosed sets
        // _chosen back to Count before the trap is placed.
        Install(*_tile, _chosen, _turns[button]);
    }
    else if (button < _offers.size())
        Build(*_tile, _offers[button]);
    else if (IsPressedAgain(button))
    {
        // OnClosed leaves _barricade alone, so it can still be sold after closing.
        Close();
        if (_barricade)
            TrapChoices::Take(*_barricade, {TrapChoice::Kind::Sell});
    }
}

// ------------------------------------------------------------------------------------- building

void BuildMenu::Build(TileBase& tile, TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap || !TrapOffers::Fits(*trap, tile))
        return Close(); // something else stands there now
    // A refusal leaves an open ring as it is, so that another offer can be pressed.
    if (IsRefused(GameManager::Instance()->WhyNotBuild(type)))
        return;
    // Must be set before AskTurn, where WayOntoScreen asks Place for the position of this tile.
    _tile = &tile;
    const std::vector<Facing> turns = TrapOffers::Turns(*trap, tile);
    if (turns.size() > 1)
        AskTurn(type, turns);
    else
        Install(tile, type, turns.empty() ? Facing::Down : turns.front());
}

void BuildMenu::AskTurn(TrapType type, std::vector<Facing> turns)
{
    constexpr float Away = 42, Width = 40; // base pixels
    const TrapData& trap = *DataManager::GetTrapData(type);
    StopExplaining();
    _chosen = type;
    _turns = std::move(turns);
    ClearButtons();
    HideCompany();
    // Where one of them would lie beyond the screen, only that one comes nearer: the hand expects
    // the others in their places. In a corner all of them move, and where it would lie on the one
    // across.
    const Vec2 inwards =
        WayOntoScreen(Rect::Around({}, Vec2{2, 2} * (Away / PixelsPerUnit))) * PixelsPerUnit;
    // Counts the directions along the push. If the push is sideways, Left and Right both count and
    // lie across from each other; Up and Down give 0.
    const bool areAcross = std::ranges::count_if(_turns, [inwards](Facing turn) {
                               return Dot(DirectionVector(turn), inwards) != 0;
                           }) > 1;
    // The two across stand 84 apart. A push of 30 leaves 54 between them, enough for a width of
    // 40, so one moves alone. A push of 50 would leave 34, so all of them move.
    const bool doAllMove =
        (inwards.X != 0 && inwards.Y != 0) || (areAcross && 2 * Away - inwards.Length() < Width);
    for (Facing turn : _turns)
    {
        const Vec2 side = DirectionVector(turn) * Away;
        // Against the push means beyond the edge. If all must move, the buttons keep their places
        // here and Follow pushes the whole ring.
        const bool isBeyond = !doAllMove && Dot(side, inwards) < 0;
        const bool isCircling = trap.UseRotateDirection;
        const char* icon = !isCircling            ? "UI/icon_turn"
                           : turn == Facing::Left ? "UI/arrow_axetrap_cw"
                                                  : "UI/arrow_axetrap";
        UISlot& button = AddButton(isBeyond ? side + inwards : side, icon);
        button.GetObject().FindChild("Picture")->GetTransform().SetLocalRotation(
            isCircling ? 0 : DirectionVector(turn).Angle());
    }
    _preview->Show(trap, *_tile, _turns);
    // Opening anew restarts the time IsDoubleClick measures, so the second half of a double click
    // on an offer doesn't choose the direction that has appeared beneath it.
    Open(View::Rests);
    using enum UITooltipPanel::Side;
    Explain({TextManager::GetText(trap.Name), TextManager::GetLocalizedText("@UI_WhichWay"), {}},
            SideBehind(_turns).value_or(Contains(_turns, Facing::Left) ? Above : Right));
}

// Who is asked for a direction and taps another place means the trap to stand there.
bool BuildMenu::TakeTap(Vec2 place, TileBase* tile)
{
    // Has to be read first: closing sets _chosen back. If the tap was the second half of a double
    // click, the ring is still open afterwards and nothing is passed on.
    const bool isAsking = IsOpen() && _chosen != TrapType::Count;
    const bool isTaken = RingMenu::TakeTap(place, tile);
    if (isAsking && !IsOpen())
        GameUIManager::Panel<TrapPreview>()->TakeElsewhere(place, tile);
    return isTaken;
}

// Just a trap that goes round is built without an answer, with the first turn it was offered. For
// others the question stays open.
void BuildMenu::StopAsking()
{
    const TrapData* trap = IsOpen() ? DataManager::GetTrapData(_chosen) : nullptr;
    if (trap && trap->UseRotateDirection)
        Install(*_tile, _chosen, _turns.front());
}

// Until the player knows what happens when no way is left.
static bool MustAskAboutBarricades()
{
    const UserGameProfile* game = UserProfile::GameProfile();
    return game && game->IsStandaloneTutorialAvailable(StandaloneTutorialType::BarricadeBlocking);
}

void BuildMenu::AskAboutBarricade(TileBase& tile)
{
    auto* box = GameUIManager::Panel<TileMessageBox>();
    if (auto* camera = GetObject().GetInParents<CameraManager>())
        camera->Shift(tile.Position() - camera->RealPosition());
    // Either way the battle waits until the player has looked around.
    const auto halt = [] {
        const GameManager& battle = *GameManager::Instance();
        if (battle.IsStarted() && !battle.IsOver())
            TimeManager::Instance()->Interrupt();
    };
    // The answer comes later, so the tile is held by a Ref and tested again; if it is gone,
    // nothing is built but the battle still halts. InstallTrap is called directly, because Install
    // would ask the same question again.
    const auto install = [ground = Ref(&tile), halt] {
        if (ground)
            GameManager::Instance()->InstallTrap(*ground, TrapType::Barricade);
        halt();
    };
    // The refusal must be the right one of the two answers, since the box gives that one when the
    // player goes back.
    box->Show(
        tile,
        TrapPreviewRange::Picture(*DataManager::GetTrapData(TrapType::Barricade), Facing::Down),
        "@Tutorial_Popup_BarricadeBlocking_Continue", {"@UI_Yes", install}, {"@UI_Cancel", halt});
    Battle::Tell(&BattleScreen::ShowHint, std::string("BarricadeBlocking"));
}

void BuildMenu::Install(TileBase& tile, TrapType type, Facing turn)
{
    const TrapData& trap = *DataManager::GetTrapData(type);
    Close();
    // The picker takes over the tile and type, and nothing is installed here. Without that panel
    // the trap is built at once, as if the place were chosen automatically.
    if (trap.RequirePositionInput && !OptionManager::SetSpawnerRallyPointAutomatically())
    {
        if (auto* picker = GameUIManager::Panel<RangeHighlight>())
            return picker->Show(tile, type);
    }
    if (type == TrapType::Barricade && !Field::Instance()->IsBlockable(tile.GetCell()) &&
        MustAskAboutBarricades())
        return AskAboutBarricade(tile);
    // InstallTrap takes the facing and the way round separately. A trap that goes round gets Down
    // and the turn, another one the turn and Left.
    Trap* built = GameManager::Instance()->InstallTrap(
        tile, type, trap.UseRotateDirection ? Facing::Down : turn,
        trap.UseRotateDirection ? turn : Facing::Left);
    // Nobody has picked a position on this path, so the nearest suitable tile is given to the new
    // trap as if it had been clicked. If none is found, the trap keeps what it has.
    if (built && trap.RequirePositionInput)
        if (const Tile* nearest =
                Field::Instance()->FindNearestSuitableUnitSummonTile(tile.GetCell()))
            built->OnClickAction(nearest->Position());
}

void BuildMenu::OnClosed()
{
    _preview->Hide();
    _chosen = TrapType::Count;
}
