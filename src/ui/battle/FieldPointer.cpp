/*
 * Turns each movement of the pointer into an entry in the top panel. While a tool is open the
 * panel is hidden instead. Otherwise PointAt looks for a unit first and then for the tile and what
 * stands on it, and the first thing willing to be displayed wins.
 */
#include "ui/battle/FieldPointer.h"

#include "battle/decorations/Decoration.h"
#include "battle/grid/Field.h"
#include "battle/grid/Obstacle.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TopPanel.h"

COMPONENT(FieldPointer);

void FieldPointer::Awake()
{
    BattlePanel::Awake();
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            // An idle player whose pointer has no place changes nothing: the panel keeps its last
            // entry.
            if (!GameUIManager::Instance()->IsPlayerIdle())
                GameUIManager::Panel<TopPanel>()->Hide();
            else if (place)
                PointAt(*place);
        });
}

// An entrance and a portal cover several tiles: the upper left one speaks for all.
const Tile& FieldPointer::HeadOf(const Tile& tile)
{
    // The IDs must match too, so that two entrances side by side aren't taken for one. A missing
    // neighbour is never the same, which ends the walk at the edge of the field.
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

void FieldPointer::PointAt(Vec2 place)
{
    auto& panel = *GameUIManager::Panel<TopPanel>();
    // False both for nothing there and for something that doesn't want to be displayed, so the
    // caller can simply try the next candidate.
    const auto show = [&](const auto* target) {
        if (!target || !target->IsTopPanelDisplayable())
            return false;
        panel.SetInfo(*target, *target);
        return true;
    };
    constexpr float Near = 0.01f; // units
    // A unit hides the tile beneath it: the search ends at the first one, even if the panel can't
    // show it. Contacts that belong to no unit are passed over.
    for (const Contact& contact :
         Physics::InCircle(place, Near, MaskOf(Layer::GroundUnit, Layer::FlyingUnit)))
        if (auto* unit = contact.Owner<Unit>())
        {
            if (auto* visual = unit->GetObject().GetInChildren<UnitVisual>())
                visual->SetOutlineVisibility(true);
            show(unit);
            return;
        }
    const Tile* tile = Field::Instance()->GetTile(place);
    if (!tile)
        return;
    const auto* trap = dynamic_cast<const Trap*>(tile->InstalledTrap());
    const auto* consumable = tile->InstalledConsumableTrap()
                                 ? tile->InstalledConsumableTrap()->GetComponent<Trap>()
                                 : nullptr;
    auto* decoration = dynamic_cast<Decoration*>(tile->InstalledDecoration());
    // A trap that is shown also keeps the decoration from hearing of the cursor.
    if (show(trap))
        return;
    if (decoration)
        decoration->OnCursorOver();
    // The order is the priority. The tile itself comes before the consumable, which therefore gets
    // its turn only where the tile has nothing to display.
    if (!show(decoration) && !show(tile->InstalledObstacle()) && !show(&HeadOf(*tile)))
        show(consumable);
}
