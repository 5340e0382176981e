#include "ui/battle/TrapPreview.h"

#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "ui/battle/BuildMenu.h"
#include "ui/battle/GameUIManager.h"
#include "ui/battle/TrapOffers.h"
#include "ui/battle/TrapPreviewRange.h"

COMPONENT(TrapPreview);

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
}

void TrapPreview::Close()
{
    if (!IsOpen())
        return;
    _type = TrapType::Count;
    _range->Hide();
}

void TrapPreview::ShowOn(TileBase* tile)
{
    using Answer = TrapPreviewRange::Answer;
    if (!tile)
        return _range->Hide();
    const TrapData& trap = *DataManager::GetTrapData(_type);
    const bool cutsWay =
        _type == TrapType::Barricade && !Field::Instance()->IsBlockable(tile->GetCell());
    const Answer answer = !TrapOffers::Fits(trap, *tile) ? Answer::No
                          : cutsWay                      ? Answer::Careful
                                                         : Answer::Yes;
    _range->Show(trap, *tile, TrapOffers::Turns(trap, *tile), {}, answer);
}

// Where it can't stand, it stays in the hand; a tap on another trap puts it away.
bool TrapPreview::TakeTap(Vec2, TileBase* tile)
{
    if (!IsOpen())
        return false;
    const TrapType type = _type;
    if (!tile || tile->InstalledTrap())
        Close();
    else if (TrapOffers::Fits(*DataManager::GetTrapData(type), *tile))
    {
        Close();
        GameUIManager::Panel<BuildMenu>()->Build(*tile, type);
    }
    return true;
}
