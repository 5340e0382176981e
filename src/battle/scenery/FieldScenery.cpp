#include "battle/scenery/FieldScenery.h"

#include "battle/grid/Field.h"
#include "battle/scenery/FieldBatcher.h"
#include "battle/scenery/FieldBatcher_WallFog.h"
#include "battle/scenery/FloorDecals.h"
#include "battle/scenery/FloorShadows.h"
#include "battle/scenery/Gate.h"
#include "battle/scenery/ObjectHPBar.h"
#include "battle/scenery/PitFluidBackground.h"
#include "battle/scenery/Portal.h"
#include "data/stages/TilesetData.h"
#include "engine/scene/Template.h"

COMPONENT(FieldScenery);

void FieldScenery::Init(Field& field)
{
    _field = &field;
    Object& parts = GetObject().AddChild("Scenery");
    _fluid = Spawn<PitFluidBackground>("PitFluidBackground", parts);
    if (_fluid)
    {
        _fluid->SetType(field.GetFieldData().PitType);
        _fluid->Follow(field);
    }
    _batcher = &parts.AddChild("Ground").Add<FieldBatcher>(field);
    _fog = &parts.AddChild("WallFog").Add<FieldBatcher_WallFog>(field, _batcher->Margin(), field.Tileset().Deep);
    _shadows = &parts.AddChild("Shadows").Add<FloorShadows>(field);
    _decals = &parts.AddChild("Decals").Add<FloorDecals>(field, *_batcher);
    for (Tile* tile : field.Tiles())
        Dress(*tile);
    field.TilesDirty.Add(this, [this](const std::vector<Tile*>& changed) { Redraw(changed); });
}

// What a cell looks like depends on the eight around it.
void FieldScenery::Redraw(const std::vector<Tile*>& changed)
{
    std::vector<Cell> cells;
    for (const Tile* tile : changed)
        for (int row = -1; row <= 1; ++row)
            for (int column = -1; column <= 1; ++column)
                cells.push_back(tile->GetCell() + Cell{column, row});
    const auto isBefore = [](Cell one, Cell other) {
        return std::pair(one.Row, one.Column) < std::pair(other.Row, other.Column);
    };
    std::sort(cells.begin(), cells.end(), isBefore);
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());

    for (Cell cell : cells)
    {
        _batcher->UpdateTileVisuals(cell);
        _shadows->Update(cell);
    }
    if (_fluid)
        _fluid->Follow(*_field);
    for (Tile* tile : changed)
    {
        _decals->OnTileChanged(*tile);
        _fog->Update(tile->GetCell());
        Dress(*tile);
    }
}

void FieldScenery::Dress(Tile& tile)
{
    Object& place = tile.GetObject();
    if (tile.IsStartingPoint)
    {
        const auto [length, quarterTurns] = _field->IsGateTile(tile.GetCell());
        if (length > 0 && !place.GetInChildren<Gate>())
            Spawn<Gate>("Gate", place, tile, length, quarterTurns);
    }
    else if (tile.IsPortal() && !place.GetInChildren<Portal>())
        Spawn<Portal>("Portal", place, tile, _field->GetPortalState(tile.GetCell()));
    if (tile.IsDestroyable() && !place.GetInChildren<ObjectHPBar>(Object::Whose::All))
        Spawn<ObjectHPBar>("ObjectHPBar", place);
}
