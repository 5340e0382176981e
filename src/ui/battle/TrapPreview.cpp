/*
 * Keeps one thing in the player's hand, either a trap type or the slot of a consumable; taking up
 * one clears the other. A hovered tile goes to ShowOn, which picks an answer for the range
 * display, while TakeTap decides whether a tap builds, uses, puts away or changes nothing. Awake
 * has to run first, since it fetches the _range that ShowOn and Close work with.
 */
#include "ui/battle/TrapPreview.h"

#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/ConsumableSlots.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TrapOffers.h"
#include "ui/battle/TrapPreviewRange.h"

COMPONENT(TrapPreview);

using Answer = TrapPreviewRange::Answer;

void TrapPreview::Awake()
{
    FieldTool::Awake();
    _range = GameUIManager::Panel<TrapPreviewRange>();
    if (GameInputManager* input = GameInputManager::Instance())
        input->Hovered.Add(this, [this](std::optional<Vec2> place) {
            if (IsOpen())
                ShowOn(place ? Field::Instance()->GetTile(*place) : nullptr);
        });
}

void TrapPreview::Hold(TrapType type)
{
    CloseOthers();
    _type = type;
    _slot = -1;
}

void TrapPreview::HoldConsumable(int slot)
{
    CloseOthers();
    _type = TrapType::Count;
    _slot = slot;
}

void TrapPreview::Close()
{
    if (!IsOpen())
        return;
    // The barricade's preview is withdrawn while _type still names the trap; after the reset below
    // this test could no longer succeed.
    if (_type == TrapType::Barricade)
        GameManager::Instance()->PreviewBarricade(nullptr);
    _type = TrapType::Count;
    _slot = -1;
    _range->Hide();
}

void TrapPreview::ShowOn(TileBase* tile)
{
    if (!tile)
        return _range->Hide();
    // Has to come before the trap data is read: with a consumable in hand _type is Count, which
    // names no trap to look up.
    if (_slot >= 0)
        return ShowConsumableOn(*tile);
    const TrapData& trap = *DataManager::GetTrapData(_type);
    const bool isBarricade = _type == TrapType::Barricade;
    // Fits is asked first, so Careful is left for a barricade that could stand here. It warns but
    // doesn't forbid: TakeTap checks Fits alone before it builds.
    const Answer answer = !TrapOffers::Fits(trap, *tile) ? Answer::No
                          : isBarricade && !Field::Instance()->IsBlockable(tile->GetCell())
                              ? Answer::Careful // it would close the last way
                              : Answer::Yes;
    _range->Show(trap, *tile, TrapOffers::Turns(trap, *tile), {}, answer);
    if (isBarricade)
        GameManager::Instance()->PreviewBarricade(tile);
}

void TrapPreview::ShowConsumableOn(TileBase& tile)
{
    const auto& skill = GameManager::Instance()->Consumables()[static_cast<std::size_t>(_slot)];
    const ConsumableTrapData* data =
        skill ? DataManager::GetConsumableTrapData(skill->Type()) : nullptr;
    if (!data)
        return Close();
    _range->Show(SerializedSprite("InGame/" + data->PreviewSprite), tile,
                 ConsumableSlots::IsUsableOn(skill->Type(), tile) ? Answer::Yes : Answer::No);
}

// Where it can't stand, it stays in the hand; a tap on another trap puts it away.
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
    else if (const TrapType type = _type; TrapOffers::Fits(*DataManager::GetTrapData(type), *tile))
    {
        // Close sets _type to Count, so Build needs the copy taken in the condition above.
        Close();
        GameUIManager::Panel<BuildMenu>()->Build(*tile, type);
    }
    else if (tile->InstalledTrap())
        Close();
    return true;
}
