/*
 * Darkens the field except for a square around a spawner and waits for a tap on the tile where its
 * creatures shall gather. The two Show methods set either a standing trap or a type to be built,
 * never both, and ShowAround opens the question. LateUpdate then keeps the square on its tile and
 * closes it once the trap or tile is gone. A tap on a fitting tile closes it too and hands the
 * place to the trap, which is built first if need be.
 */
#include "ui/battle/field/RangeHighlight.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Template.h"
#include "ui/framework/input/IBattleView.h"

COMPONENT(RangeHighlight, Component, _cursor, _taken, _cover);

namespace
{
// One and a half tiles to each side of the middle: a square of three by three tiles.
constexpr float HalfSide = 1.5f * TileSize; // units
}

void RangeHighlight::Awake()
{
    FieldTool::Awake();
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            // IsInRange and the line that places the cursor read _tile, which is only sure to be
            // there while this is open.
            if (!IsOpen())
                return;
            const Tile* tile =
                place && IsInRange(*place) ? Field::Instance()->GetTile(*place) : nullptr;
            _cursor->SetActive(tile && Field::Instance()->HasRoom(tile->GetCell()));
            if (tile)
                _cursor->GetTransform().SetLocalPosition(tile->Position() - _tile->Position());
        });
}

bool RangeHighlight::IsOpen() const
{
    return GetObject().IsSelfActive() && _tile && (_trap || _type != TrapType::Count);
}

void RangeHighlight::Show(Trap& trap)
{
    _trap = &trap;
    _type = TrapType::Count;
    ShowAround(trap.ParentTile());
}

void RangeHighlight::Show(TileBase& tile, TrapType type)
{
    _trap = nullptr;
    _type = type;
    ShowAround(tile);
}

void RangeHighlight::ShowAround(TileBase& tile)
{
    CloseOthers();
    _tile = &tile;
    _cursor->SetActive(false);
    _darkness = 0;
    GetObject().SetActive(true);
    // Puts the square on its new tile at once; the rectangle below would otherwise be reckoned
    // from where it stood last.
    LateUpdate();
    constexpr float Words = 0.2f; // units below it
    const float half = GetTransform().ToWorld({HalfSide, 0}).X - GetTransform().Position().X;
    const Rect square = Rect::Around(GetTransform().Position(), Vec2{2, 2} * half);
    if (const IBattleView* view = IBattleView::Present.Get())
        MoveView(view->WayIntoView({square.Min - Vec2{0, Words}, square.Max}));
}

// Where others gather already, nobody else can.
void RangeHighlight::ShowTaken()
{
    // Marks are used from the front, and those left over are switched off below. The steps run row
    // by row: 0 is (-1, -1), 4 the tile itself, 8 is (1, 1).
    std::size_t count = 0;
    for (int i = 0; i < 9; ++i)
    {
        const Vec2 away =
            Vec2{static_cast<float>(i % 3 - 1), static_cast<float>(i / 3 - 1)} * TileSize;
        const Tile* tile = Field::Instance()->GetTile(_tile->Position() + away);
        if (!tile || !tile->IsOccupiedBySpawner() || count >= _taken.size())
            continue;
        Object& mark = *_taken[count++];
        mark.SetActive(true);
        mark.GetTransform().SetLocalPosition(tile->Position() - _tile->Position());
    }
    for (; count < _taken.size(); ++count)
        _taken[count]->SetActive(false);
}

void RangeHighlight::Close()
{
    // A second call ends here, so the view is given back once for each opening.
    if (!GetObject().IsSelfActive())
        return;
    GetObject().SetActive(false);
    GiveViewBack();
    _trap = nullptr;
    _type = TrapType::Count;
}

void RangeHighlight::LateUpdate()
{
    constexpr float Darkness = 0.6f, Seconds = 0.3f;
    if (!IsOpen()) // a trap sold meanwhile takes the question along, and so does its ground
        return Close();
    GetTransform().SetLocalPosition(_tile->Position()); // it may ride on a platform
    ShowTaken();
    // Grows by 0.6 / 0.3 = 2 a second, so a frame of 0.05 seconds adds 0.1, until it stays at 0.6.
    // It counts in real time.
    _darkness = std::min(_darkness + Time::Real.Delta * Darkness / Seconds, Darkness);
    _cover->SetAlpha(_darkness);
    const Vec2 middle = GetTransform().Position();
    const float side = 2 * (GetTransform().ToWorld({HalfSide, 0}).X - middle.X);
    Look& window = _cover->GetLook();
    window.Set("_CenterX", middle.X);
    window.Set("_CenterY", middle.Y);
    window.Set("_Width", side);
    window.Set("_Height", side);
}

// A tile where others gather counts as out of range as well, so tapping it closes the question
// just like a tap beside the square.
bool RangeHighlight::IsInRange(Vec2 place) const
{
    const Vec2 away = place - _tile->Position();
    const Tile* tile = Field::Instance()->GetTile(place);
    return std::abs(away.X) < HalfSide && std::abs(away.Y) < HalfSide && tile &&
           !tile->IsOccupiedBySpawner();
}

// Beside the square it is called off; on a wall the player is asked again.
bool RangeHighlight::TakeTap(Vec2 place, TileBase*)
{
    if (!IsOpen())
        return false;
    if (!IsInRange(place))
    {
        Close();
        return true;
    }
    if (!Field::Instance()->HasRoom(PathfindingLibrary::CellOf(place)))
        return true;
    // Has to happen before Close, which forgets the trap and sets the type back to Count.
    Trap* trap =
        _trap ? _trap.Get()
              : GameManager::Instance()->InstallTrap(*_tile, _type, Facing::Down, Facing::Left);
    Close();
    if (trap)
        trap->OnClickAction(place);
    return true;
}
