/*
 * Carries one trap or consumable from tile to tile and turns the pointer's events into a preview,
 * a turn or a build. Hovering goes to ShowOn, a drag that starts on a fitting tile to BeginTurn,
 * ShowTurn and EndTurn, and a tap to TakeTap; the last two meet in PutDown, which hands the trap
 * to the BuildMenu. Update takes the same kind up again, explains the place under it and builds
 * what waited for gold. Close empties the hand but leaves _put, on which TakeAgain and
 * TakeElsewhere depend.
 */
#include "ui/battle/field/TrapPreview.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Traps.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/traps/floor/Trap_Barricade.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"
#include "engine/input/Input.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/buttons/ConsumableSlots.h"
#include "ui/battle/field/TrapPreviewRange.h"
#include "ui/battle/menus/BuildMenu.h"
#include "ui/battle/menus/TrapOffers.h"
#include "ui/battle/panels/news/BattleMessages.h"
#include "ui/framework/input/CameraManager.h"

#include <utility>

COMPONENT(TrapPreview);

using Answer = TrapPreviewRange::Answer;

void TrapPreview::Awake()
{
    FieldTool::Awake();
    _range = GameUIManager::Panel<TrapPreviewRange>();
    GameInputManager* input = GameInputManager::Instance();
    if (!input)
        return;
    input->Hovered.Add(this, [this, view = GetObject().GetInParents<CameraManager>()](auto place) {
        // A turn that is still noted when the view isn't held any more is dropped, else the
        // preview would no longer follow the pointer.
        if (!view->IsHeld())
            _turnedOn = nullptr;
        if (IsOpen() && !_turnedOn)
            ShowOn(place ? Field::Instance()->GetTopTile(*place) : nullptr);
    });
    input->Pressed.Add(this, [this](auto& press) { press.HoldsView = BeginTurn(press.Place); });
    input->Dragged.Add(this, [this](Vec2 place) { ShowTurn(place); });
    input->LetGo.Add(this, [this](Vec2 place) { EndTurn(place); });
}

// ----------------------------------------------------------------------------- turned by a drag

bool TrapPreview::BeginTurn(Vec2 place)
{
    TileBase* tile = Field::Instance()->GetTopTile(place);
    const TrapData* trap = DataManager::GetTrapData(_type);
    // With a consumable in the hand _type is Count, so a press then finds no trap to turn.
    const bool isTurned = tile && trap && trap->UseDirection && TrapOffers::Fits(*trap, *tile);
    _turnedOn = isTurned ? tile : nullptr;
    return isTurned;
}

Facing TrapPreview::TurnAt(Vec2 place) const
{
    constexpr float Near = 0.14f; // units
    const Vec2 way = place - _turnedOn->Position();
    // Up to 0.14 from the tile's position counts as no direction, so a press that slips a little
    // leaves the choice open. Callers must have checked _turnedOn.
    if (way.Length() <= Near)
        return Facing::None;
    // The longer axis decides, and a tie goes to the vertical one: (0.3, -0.2) is Right, (0.1,
    // -0.2) Down, (0.2, 0.2) Up.
    const Facing turn = std::abs(way.X) > std::abs(way.Y) ? way.X < 0 ? Facing::Left : Facing::Right
                        : way.Y < 0                       ? Facing::Down
                                                          : Facing::Up;
    const TrapData& trap = *DataManager::GetTrapData(_type);
    return Contains(TrapOffers::Turns(trap, *_turnedOn), turn) ? turn : Facing::None;
}

void TrapPreview::ShowTurn(Vec2 place)
{
    if (!_turnedOn)
        return;
    const TrapData& trap = *DataManager::GetTrapData(_type);
    const Facing turn = TurnAt(place);
    _range->Show(trap, *_turnedOn, TrapOffers::Turns(trap, *_turnedOn),
                 turn == Facing::None ? std::nullopt : std::optional(turn));
}

void TrapPreview::EndTurn(Vec2 place)
{
    if (!_turnedOn)
        return;
    // TurnAt reads _turnedOn, so the turn is taken before the exchange clears it.
    const Facing turn = TurnAt(place);
    PutDown(*std::exchange(_turnedOn, nullptr), turn);
}

void TrapPreview::Update()
{
    TakeAgain();
    ExplainPlace();
    // During a turn nothing that waited is built, as PutDown would empty the hand in the middle of
    // the drag.
    if (!_turnedOn)
        BuildWhatWaited();
}

void TrapPreview::ExplainPlace()
{
    constexpr float Moment = 0.6f, ReadingTime = 4; // seconds
    if (_type == TrapType::Count || !_restsOn)
        return;
    // The message comes in the one frame in which the rest passes 0.6 seconds: from 0.59 to 0.61
    // it is told, from 0.61 to 0.63 no more. ShowOn sets _rested back to zero on another tile.
    const float before = std::exchange(_rested, _rested + Time::Real.Delta);
    if (before >= Moment || _rested < Moment)
        return;
    std::string text;
    const auto* standing = dynamic_cast<const Trap*>(_restsOn->InstalledTrap());
    if (standing && standing->GetType() != _type && standing->IsSellable && standing->Data())
        text = TextManager::Format("@UI_PlaceTaken", TextManager::GetText(standing->Data()->Name));
    else if (!standing && _type == TrapType::Barricade &&
             Contains(Field::Instance()->DoorCells(), _restsOn->GetCell()))
        text = "@UI_BreaksDoor";
    if (!text.empty())
        Battle::Tell(&BattleScreen::ShowMessage, Message::Hint, std::move(text), ReadingTime);
}

void TrapPreview::PutDown(TileBase& tile, Facing turn)
{
    if (MustWait(tile, turn))
        return;
    // Close resets _type, so the kind is copied first. _put notes how many stood before, which
    // lets TakeAgain tell a built trap from a cancelled ring.
    const TrapType type = _type;
    _put = {type, GameManager::Instance()->FreeTrapCount(type) > 0, Traps::BuiltCount(type)};
    Close();
    auto& builder = *GameUIManager::Panel<BuildMenu>();
    if (turn == Facing::None)
        builder.Build(tile, type);
    else
        builder.Install(tile, type, turn);
    // What was built at once can be taken again now; while the BuildMenu is open this does
    // nothing, and Update asks again each frame.
    TakeAgain();
}

void TrapPreview::TakeElsewhere(Vec2 place, TileBase* tile)
{
    if (_put.Type == TrapType::Count)
        return;
    Hold(std::exchange(_put, {}).Type);
    TakeTap(place, tile);
}

// One is seldom enough; but a hand that is full for want of gold is only in the way. Whatever else
// he has begun meanwhile goes before.
void TrapPreview::TakeAgain()
{
    // As long as the ring is open the outcome isn't known, so _put is kept. After that it is used
    // up, whatever the answer.
    if (_put.Type == TrapType::Count || GameUIManager::Panel<BuildMenu>()->IsOpen())
        return;
    const auto put = std::exchange(_put, {});
    const GameManager& battle = *GameManager::Instance();
    const bool isWantedAgain =
        Input::IsShiftHeld() || (DataManager::GetTrapData(put.Type)->BuildContinually &&
                                 battle.WhyNotBuild(put.Type) == GameManager::WhyNot::Nothing);
    // Something must have been built: with Before at 2, a cancelled ring leaves 2 and the hand
    // stays empty, a built trap makes it 3. A kind that was free comes back only while another
    // free one is left, so the hand doesn't pass over to paid ones.
    if (isWantedAgain && Traps::BuiltCount(put.Type) > put.Before &&
        (!put.IsFree || battle.FreeTrapCount(put.Type) > 0) &&
        GameUIManager::Instance()->IsPlayerIdle())
        Hold(put.Type);
}

// ---------------------------------------------------------------------------- gold that is missing

bool TrapPreview::MustWait(TileBase& tile, Facing turn)
{
    constexpr float ReadingTime = 3; // seconds
    const GameManager::WhyNot why = GameManager::Instance()->WhyNotBuild(_type);
    // Only for gold is a place remembered; for other reasons IsRefused decides. The kind isn't
    // stored, as it stays in the hand: _awaited counts together with _type, and Close clears both.
    if (why != GameManager::WhyNot::Gold)
        return IsRefused(why);
    _awaited = &tile;
    _awaitedTurn = turn;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Hint, std::string("@UI_BuiltWithGold"),
                 ReadingTime);
    return true;
}

void TrapPreview::BuildWhatWaited()
{
    if (!_awaited || GameManager::Instance()->WhyNotBuild(_type) != GameManager::WhyNot::Nothing)
        return;
    // Meanwhile something else may stand there; then it says so.
    const bool fits = TrapOffers::Fits(*DataManager::GetTrapData(_type), *_awaited);
    PutDown(*_awaited, fits ? _awaitedTurn : Facing::None);
}

// ------------------------------------------------------------------------------------- the hand

void TrapPreview::Hold(TrapType type)
{
    CloseOthers();
    // While a consumable is held _type is Count, so taking a trap then goes through Close too,
    // which resets _slot.
    if (type != _type) // else it may still be waited for
        Close();
    _type = type;
}

void TrapPreview::HoldConsumable(int slot)
{
    CloseOthers();
    Close();
    _slot = slot;
}

void TrapPreview::Close()
{
    if (!IsOpen())
        return;
    if (_type == TrapType::Barricade)
        GameManager::Instance()->PreviewBarricade(nullptr);
    _type = TrapType::Count;
    _slot = -1;
    _awaited = _turnedOn = _restsOn = nullptr;
    _range->Hide();
    WarnOfItsFall(false);
}

void TrapPreview::WarnOfItsFall(bool isOn)
{
    constexpr float Longest = 60; // seconds
    // Hovering calls this again and again; the exchange lets just a change through, so the message
    // is shown once and hidden once.
    if (isOn == std::exchange(_isWarning, isOn))
        return;
    if (isOn)
        Battle::Tell(&BattleScreen::ShowMessage, Message::Warning,
                     std::string("@UI_BarricadeStrikeImmune_Warning"), Longest);
    else if (auto* messages = GameUIManager::Panel<BattleMessages>())
        messages->HideMessage(MessageType::Warning);
}

void TrapPreview::ShowOn(TileBase* tile)
{
    if (tile != _awaited.Get())
        _awaited = nullptr;
    if (tile != std::exchange(_restsOn, tile).Get())
        _rested = 0;
    if (!tile)
    {
        WarnOfItsFall(false);
        return _range->Hide();
    }
    if (_slot >= 0)
        return ShowConsumableOn(*tile);
    const TrapData& trap = *DataManager::GetTrapData(_type);
    const bool isBarricade = _type == TrapType::Barricade;
    // The first case that applies wins: a barricade that would close the last way is shown as
    // Careful even while the gold is missing.
    const Answer answer = !TrapOffers::Fits(trap, *tile) ? Answer::No
                          : isBarricade && !Field::Instance()->IsBlockable(tile->GetCell())
                              ? Answer::Careful // it would close the last way
                          : GameManager::Instance()->WhyNotBuild(_type) == GameManager::WhyNot::Gold
                              ? Answer::NotYet
                              : Answer::Yes;
    // A barricade that would break is shown red and without its range, but a tap can still put it
    // down, since TakeTap goes by Fits.
    const bool breaks =
        isBarricade && answer != Answer::No && Trap_Barricade::BreaksAt(tile->Position());
    WarnOfItsFall(breaks);
    _range->Show(trap, *tile, TrapOffers::Turns(trap, *tile), {}, breaks ? Answer::No : answer);
    if (isBarricade)
        GameManager::Instance()->PreviewBarricade(tile);
}

void TrapPreview::ShowConsumableOn(TileBase& tile)
{
    const auto& skill = GameManager::Instance()->Consumables()[static_cast<std::size_t>(_slot)];
    const ConsumableTrapData* data =
        skill ? DataManager::GetConsumableTrapData(skill->Type()) : nullptr;
    const ConsumableTrap* asked = skill ? ConsumableTrap::Of(skill->Type()) : nullptr;
    if (!data || !asked)
        return Close();
    _range->Show(*asked, SerializedSprite("InGame/" + data->PreviewSprite), tile,
                 asked->IsUsableOn(tile) ? Answer::Yes : Answer::No);
}

// Where it can't stand, or as long as the gold is missing, it stays in the hand; a tap on another
// trap puts it away and is meant for that one.
bool TrapPreview::TakeTap(Vec2, TileBase* tile)
{
    if (!IsOpen())
        return false;
    if (!tile)
        Close();
    else if (_slot >= 0)
    {
        if (GameManager::Instance()->UseConsumable(_slot, *tile))
            Close();
    }
    else if (TrapOffers::Fits(*DataManager::GetTrapData(_type), *tile))
        PutDown(*tile);
    else if (tile->InstalledTrap())
    {
        // Fits was asked before, so a trap that may go onto an occupied tile has been put down by
        // now. Otherwise false passes the tap on to what stands here.
        Close();
        return false;
    }
    else
        Warn(TrapOffers::WhyNotOn(*DataManager::GetTrapData(_type), *tile));
    return true;
}
