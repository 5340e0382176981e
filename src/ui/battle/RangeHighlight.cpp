/*
 * Asks the player for a place within a square around a tile, either for a trap that stands there
 * or for one still to be built. Exactly one of _trap and _type is set while it asks, and
 * TrapType::Count means no type. Hovering moves the cursor from tile to tile, and TakeTap ends the
 * question by handing the place to the trap.
 */
#include "ui/battle/RangeHighlight.h"

#include "battle/control/GameManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "engine/scene/Template.h"
#include "engine/sprites/SizedSprite.h"

COMPONENT(RangeHighlight);

namespace
{
// One and a half tiles to each side make a square three tiles wide. The comparison is strict, so a
// place right on the edge is outside.
constexpr float HalfSide = 1.5f * TileSize; // units
}

void RangeHighlight::Describe(Fields& field)
{
    field("square", &RangeHighlight::_square);
    field("cursor", &RangeHighlight::_cursor);
}

void RangeHighlight::Awake()
{
    FieldTool::Awake();
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            // IsInRange reads _tile, which ShowAround sets before it makes the object active.
            if (!IsOpen())
                return;
            _cursor->SetActive(place && IsInRange(*place));
            // The highlight itself stands on _tile, so the cursor needs the difference between the
            // two tiles. GetTile finds one here, as IsInRange has asked for it already.
            if (place && IsInRange(*place))
                _cursor->GetTransform().SetLocalPosition(
                    Field::Instance()->GetTile(*place)->Position() - _tile->Position());
        });
}

bool RangeHighlight::IsOpen() const { return GetObject().IsSelfActive(); }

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
    GetTransform().SetLocalPosition(tile.Position());
    GetObject().SetActive(true);
}

void RangeHighlight::Close()
{
    GetObject().SetActive(false);
    _trap = nullptr;
    _type = TrapType::Count;
}

// A trap sold meanwhile takes the question along.
void RangeHighlight::Update()
{
    // A trap still to be built leaves _trap empty too, so that alone doesn't end the question;
    // _type must be Count as well.
    if (!_tile || (!_trap && _type == TrapType::Count))
        Close();
}

bool RangeHighlight::IsInRange(Vec2 place) const
{
    const Vec2 away = place - _tile->Position();
    const Tile* tile = Field::Instance()->GetTile(place);
    return std::abs(away.X) < HalfSide && std::abs(away.Y) < HalfSide && tile &&
           !tile->IsOccupiedBySpawner();
}

// Beside the square it is called off; on a wall the player is asked again.
bool RangeHighlight::TakeTap(Vec2 place, TileBase* tile)
{
    if (!IsOpen())
        return false;
    // A spawner's tile counts as out of range, so a tap there calls it off even inside the square.
    if (!IsInRange(place))
    {
        Close();
        return true;
    }
    if (!tile->IsUnitPassable(false))
        return true;
    // Trap and type have to be read before Close, which clears both. A new trap is built only now
    // that its place is chosen, and if InstallTrap yields none, the question just ends.
    Trap* trap = _trap.Get();
    if (!trap && _type != TrapType::Count)
        trap = GameManager::Instance()->InstallTrap(*_tile, _type, Facing::Down, Facing::Left);
    Close();
    if (trap)
        trap->OnClickAction(place);
    return true;
}
