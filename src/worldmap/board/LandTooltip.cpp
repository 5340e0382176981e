#include "engine/scene/Template.h"
#include "engine/ui/HitArea.h"
#include "engine/ui/UIPointer.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/framework/input/ControllerManager.h"
#include "ui/tooltips/texts/LandTexts.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"
#include "worldmap/board/WorldMapCamera.h"

// Tells what the land does on which the pointer rests, or the building there.
class LandTooltip : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void LateUpdate() override;
    LatePhase Phase() const override { return LatePhase::Tooltips; }

private:
    std::optional<Cell> Asked() const;

    Ref<WorldMapBoard> _board; // given by the template, as the panel
    Ref<UITooltipPanel> _panel;

    std::optional<Cell> _cell;
    double _since = 0; // in real time, the pointer is there
    int _shown = 0;
};
COMPONENT(LandTooltip, Component, _board, _panel);

// Towers have a name of their own, and so much to tell that the land below them stays silent. Keys
// reach buildings as well. What is seen anew below a pointer that rests waits until that moves.
std::optional<Cell> LandTooltip::Asked() const
{
    if (const UIItem* chosen = ControllerManager::FocusedUI())
    {
        const auto* building = dynamic_cast<const WorldMapBuilding*>(chosen);
        return building
                   ? std::optional(building->GetObject().GetInParents<WorldMapTile>()->GridPos())
                   : std::nullopt;
    }
    const HitArea* top = UIPointer::Top();
    const bool isTower = top && top->GetObject().GetInParents<WorldMapButton>();
    const bool isMeant = _cell || UIPointer::HasMoved();
    return isTower || !isMeant || _board->IsOffering() ? std::nullopt : _board->UnderPointer();
}

void LandTooltip::LateUpdate()
{
    constexpr double Rest = 0.35;                            // seconds
    constexpr Rect Seen = {{-0.32f, -0.25f}, {0.32f, 0.5f}}; // of a cell and what stands there
    const std::optional<Cell> cell = Asked();
    if (cell != _cell)
    {
        _cell = cell;
        _since = Time::Real.Now;
        _panel->Hide(_shown);
    }
    if (!cell || Time::Real.Now < _since + Rest)
        return;
    const WorldMapTile& tile = *_board->At(*cell);
    const WorldMapCamera& eye = _board->Eye();
    const Rect beside = {eye.ToInterface(tile.Position() + Seen.Min),
                         eye.ToInterface(tile.Position() + Seen.Max)};
    if (_panel->IsVisible())
        return _panel->Place(_shown, beside, UITooltipPanel::Side::Above);
    const TooltipText text =
        tile.Building() ? LandTexts::OfBuilding(tile.Building()->BuildingData().BuildingType)
                        : LandTexts::OfLand(tile.DisplayTileType(), tile.Button());
    _shown = _panel->Show(text.Title, text.Text, beside);
}
