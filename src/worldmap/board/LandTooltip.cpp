#include "engine/scene/Template.h"
#include "ui/framework/UITooltipPanel.h"
#include "ui/tooltips/LandTexts.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBoard.h"
#include "worldmap/board/WorldMapBuilding.h"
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
    Ref<WorldMapBoard> _board; // given by the template, as the panel
    Ref<UITooltipPanel> _panel;

    std::optional<Cell> _cell;
    double _since = 0; // in real time, the pointer is there
    int _shown = 0;
};
COMPONENT(LandTooltip, Component, _board, _panel);

void LandTooltip::LateUpdate()
{
    constexpr double Rest = 0.35;             // seconds
    constexpr Vec2 SizeOfCell = {0.5f, 0.6f}; // with what stands there, in units
    const std::optional<Cell> cell = _board->IsOffering() ? std::nullopt : _board->UnderPointer();
    if (cell != _cell)
    {
        _cell = cell;
        _since = Time::Real.Now;
        _panel->Hide(_shown);
    }
    if (!cell || _panel->IsVisible() || Time::Real.Now < _since + Rest)
        return;
    const WorldMapTile& tile = *_board->At(*cell);
    const TooltipText text =
        tile.Building() ? LandTexts::OfBuilding(tile.Building()->BuildingData().BuildingType)
                        : LandTexts::OfLand(tile.DisplayTileType(), tile.Button());
    const WorldMapCamera& eye = _board->Eye();
    _shown = _panel->Show(
        text.Title, text.Text,
        Rect::Around(eye.ToInterface(tile.Position()), SizeOfCell * eye.CurrentScale()));
}
