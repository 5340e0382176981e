/*
 * Lets the player place a portal before the battle starts, with two taps on the same tile. Open
 * shows the preview and hovering moves it through MoveTo; a first tap sets _isPicked, which holds
 * it still, and a second one builds or refuses by IsPlaceFor. Whether it is open is read from the
 * preview object itself, so ShowState has to run after that object or the number of portals left
 * has changed, to set the button.
 */
#include "ui/battle/field/UI_PortalPreview.h"

#include "battle/control/Battle.h"
#include "battle/grid/Field.h"
#include "engine/audio/Sound.h"
#include "engine/core/Format.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/UIButton.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/panels/news/BattleMessages.h"

#include <algorithm>
#include <cmath>
#include <utility>

COMPONENT(UI_PortalPreview);

static constexpr float MessageSeconds = 3;

void UI_PortalPreview::Describe(Fields& field) { field("button", &UI_PortalPreview::_button); }

void UI_PortalPreview::Awake()
{
    FieldTool::Awake();
    _preview = GameUIManager::Instance()->GetObject().FindChild("Field/Portal");
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            if (!IsOpen() || _isPicked || !place)
                return;
            // MoveTo tests nine tiles and the place itself, so it runs just when the pointer
            // reaches another tile.
            if (Tile* tile = Field::Instance()->GetTile(*place); tile && tile != _tile.Get())
                MoveTo(*tile);
        });
}

void UI_PortalPreview::Start()
{
    _button->Clicked.Add(this, [this] { Open(); });
    ShowState();
}

bool UI_PortalPreview::IsWaiting() const
{
    return !GameManager::Instance()->IsStarted() &&
           !Field::Instance()->InstallablePortalDatas().empty();
}

void UI_PortalPreview::ShowState() { _button->GetObject().SetActive(IsWaiting() && !IsOpen()); }

void UI_PortalPreview::Open()
{
    CloseOthers();
    Battle::Tell(&BattleScreen::ShowHint, std::string("Portal"));
    _preview->SetActive(true);
    _isPicked = false;
    // It opens again where the portal was last, and the first time in the middle of the field.
    MoveTo(_tile ? *_tile : *Field::Instance()->CenterTile());
    ShowState();
}

void UI_PortalPreview::Close()
{
    _preview->SetActive(false);
    auto* messages = GameUIManager::Panel<BattleMessages>();
    if (std::exchange(_isPicked, false) && messages)
        messages->HideMessage(MessageType::Info); // that asked for a second tap
    ShowState();
}

// ------------------------------------------------------------------------------------- the place

// Nothing that the player may still want to open is built over.
static bool HoldsSomethingToOpen(const TileBase& ground)
{
    constexpr std::string_view Kinds[] = {"Decoration_Vault", "Decoration_Tomb", "Decoration_Crypt",
                                          "Decoration_ThirstingObelisk"};
    const auto* tile = dynamic_cast<const Tile*>(&ground);
    const ITileDecoration* standing = tile ? tile->InstalledDecoration() : nullptr;
    // The decoration is known by the exact name of its object, so a kind that is renamed must be
    // renamed in the list too.
    return standing &&
           std::ranges::find(Kinds, standing->GetDecorationObject().Name()) != std::end(Kinds);
}

static bool IsForbidden(const TileBase& tile)
{
    switch (tile.GetType())
    {
    case TileType::Lava:
    case TileType::Portal:
    case TileType::Rail:
    case TileType::SacrificialPit:
    case TileType::DestroyableFloor:
        return true;
    default:
        return tile.IsStartingPoint || tile.IsFinishPoint() || HoldsSomethingToOpen(tile) ||
               Field::Instance()->GetMovingTile(tile.Position());
    }
}

bool UI_PortalPreview::IsPlaceFor(const Tile& tile)
{
    const PathfindingManager& paths = Field::Instance()->Paths();
    bool isReached = false;
    for (const TileBase* side : tile.ConnectedTiles())
    {
        if (!side)
            continue;
        if (IsForbidden(*side))
            return false;
        // It is enough that one open neighbour of one connected floor tile can be reached from the
        // entrance. The loop still goes on, since a forbidden side found later turns the place
        // down.
        if (side->GetType() == TileType::Floor)
            for (const IPathfindingTile* next : side->GetOpenNeighborListForPathfinding(false))
                isReached |= paths.IsTileAccessibleFromEntrance({next->Col(), next->Row()});
    }
    return isReached && !IsForbidden(tile);
}

void UI_PortalPreview::MoveTo(Tile& tile)
{
    _tile = &tile;
    _preview->GetTransform().SetLocalPosition(tile.Position());
    for (int i = 0; i < 9; ++i)
    {
        // The index runs through a square of three by three: 0 gives (-1, -1), 5 gives (1, 0) and
        // belongs to Taken6. Where the field has no tile there is no mark.
        const Vec2 away = Vec2{static_cast<float>(i % 3 - 1), static_cast<float>(i / 3 - 1)} *
                          GameConstants::TileSize;
        const Tile* covered = Field::Instance()->GetTile(tile.Position() + away);
        Object& mark = *_preview->FindChild(Format("Taken{0}", i + 1));
        mark.GetTransform().SetLocalPosition(away);
        mark.SetActive(covered && IsForbidden(*covered));
    }
    // The portal can be red without a mark, when no way leads there.
    _preview->GetComponent<Renderer>()->SetColor(IsPlaceFor(tile) ? Color{1, 1, 1, 0.75f}
                                                                  : Color{1, 0.25f, 0.25f, 0.75f});
}

bool UI_PortalPreview::TakeTap(Vec2, TileBase* ground)
{
    if (!IsOpen())
        return false;
    auto* tile = dynamic_cast<Tile*>(ground);
    if (!tile)
        return true;
    // A tap on another tile picks that one instead. An unfit tile is picked as well, but without
    // the request for a second tap; tapping it again brings the warning.
    if (tile != _tile.Get() || !_isPicked)
    {
        MoveTo(*tile);
        _isPicked = true;
        if (IsPlaceFor(*tile))
            Battle::Tell(&BattleScreen::ShowMessage, Message::Plain,
                         std::string("@UI_PlacePortal_Again"), MessageSeconds);
    }
    else if (IsPlaceFor(*tile))
    {
        Close();
        GameManager::Instance()->InstallPortal(*tile);
        // Close has set the button while this portal still counted as waiting, so it is set again
        // after the building.
        ShowState();
    }
    else
    {
        Warn("@UI_InvalidPosition");
        Sound::Play("rune_putdown");
        // Two shakes at once would both move the preview.
        StopRoutine(_shaking);
        _shaking = StartRoutine(Coroutine_Shake());
    }
    return true;
}

Routine UI_PortalPreview::Coroutine_Shake()
{
    constexpr float Seconds = 0.2f, Size = 0.03f;  // units
    constexpr float ToAndFro = 70, UpAndDown = 93; // radians a second
    for (float time = 0; time < Seconds; time += Time::Real.Delta)
    {
        // The swing shrinks evenly from 0.03 to nothing and is at 0.015 after 0.1 seconds. It is
        // measured from the tile and not from the last position, so it doesn't drift.
        const float size = Size * (1 - time / Seconds);
        _preview->GetTransform().SetLocalPosition(
            _tile->Position() + Vec2{std::sin(time * ToAndFro), std::cos(time * UpAndDown)} * size);
        co_await NextFrame();
    }
    // The last frame of the loop can leave a small offset, which is taken away here.
    _preview->GetTransform().SetLocalPosition(_tile->Position());
}

bool UI_PortalPreview::MustComeFirst()
{
    const auto* portals = GameUIManager::Panel<UI_PortalPreview>();
    if (!portals || !portals->IsWaiting())
        return false;
    Battle::Tell(&BattleScreen::ShowMessage, Message::Plain,
                 std::string("@Warning_InstallTrap_CornerstoneFirst"), MessageSeconds);
    return true;
}

// The key that calls waves places the portals before.
bool UI_PortalPreview::TakeCommand(const GameInputManager::Command& command)
{
    // False leaves the command to others, also while the preview is already open.
    if (command.What != BattleCommand::CallNextWave || !IsWaiting() || IsOpen())
        return false;
    Open();
    return true;
}
