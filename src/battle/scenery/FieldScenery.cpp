/*
 * Builds the visible parts of a field and keeps them in step with it. Init creates the parts,
 * dresses each tile and subscribes to TilesDirty, which leads to Redraw. Both Redraw and the
 * showing or hiding of a plan go through Lay, which renews ground, shadows and fog for the given
 * cells. Follow decides whether those parts read the field or the plan, so it has to be called
 * before Lay.
 */
#include "battle/scenery/FieldScenery.h"

#include "battle/grid/Field.h"
#include "battle/scenery/FieldBatcher.h"
#include "battle/scenery/FieldBatcher_WallFog.h"
#include "battle/scenery/FloorDecals.h"
#include "battle/scenery/FloorShadows.h"
#include "battle/scenery/Gate.h"
#include "battle/scenery/ObjectHPBar.h"
#include "battle/scenery/PitFluidBackground.h"
#include "battle/scenery/PlannedGround.h"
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
    // The batcher comes first: the fog needs the margin it worked out, and the decals lay their
    // pieces into its batches.
    _batcher = &parts.AddChild("Ground").Add<FieldBatcher>(field);
    _fog = &parts.AddChild("WallFog").Add<FieldBatcher_WallFog>(field, _batcher->Margin(),
                                                                field.Tileset().Deep);
    _shadows = &parts.AddChild("Shadows").Add<FloorShadows>(field);
    _decals = &parts.AddChild("Decals").Add<FloorDecals>(field, *_batcher);
    for (Tile* tile : field.Tiles())
        Dress(*tile);
    field.TilesDirty.Add(this, [this](const std::vector<Tile*>& changed) { Redraw(changed); });
}

// What a cell looks like depends on the eight around it.
static std::vector<Cell> WithThoseAround(const std::vector<Cell>& changed)
{
    std::vector<Cell> cells;
    for (Cell cell : changed)
        for (int row = -1; row <= 1; ++row)
            for (int column = -1; column <= 1; ++column)
                cells.push_back(cell + Cell{column, row});
    const auto isBefore = [](Cell one, Cell other) {
        return std::pair(one.Row, one.Column) < std::pair(other.Row, other.Column);
    };
    // Equal cells must stand side by side for unique to drop them. Two neighbours in a row give 18
    // cells, of which 12 remain.
    std::sort(cells.begin(), cells.end(), isBefore);
    cells.erase(std::unique(cells.begin(), cells.end()), cells.end());
    return cells;
}

void FieldScenery::Lay(const std::vector<Cell>& cells, const std::function<Color(Cell)>& tintOf)
{
    for (Cell cell : WithThoseAround(cells))
    {
        _batcher->SetFloorTint(tintOf ? tintOf(cell) : Color{});
        _batcher->UpdateTileVisuals(cell);
        _shadows->Update(cell);
    }
    // The tint stays with the batcher until it is set again, so it is put back for whatever is
    // laid later. The fog gets only the changed cells, since its Update reaches outwards by
    // itself.
    _batcher->SetFloorTint({});
    for (Cell cell : cells)
        _fog->Update(cell);
}

void FieldScenery::ShowPlan(const FieldData& drawn, const std::function<Color(Cell)>& tintOf,
                            const std::function<bool(Cell)>& isMeant)
{
    // The cells of an earlier plan go back to the field first, while _planned still names them.
    HidePlan();
    if (!_plan)
        _plan = &GetObject().AddChild("Plan").Add<PlannedGround>(*_field);
    _planned = _plan->Follow(drawn);
    Follow(*_plan);
    Lay(_planned, tintOf);
    _plan->ShowThings(drawn);
    for (Cell cell : _planned)
        if (isMeant(cell))
            _plan->Outline(cell);
}

void FieldScenery::HidePlan()
{
    // The field has to be followed before laying, or the cells would be read from the plan again.
    // With no cells planned, nothing is laid.
    Follow(*_field);
    Lay(std::exchange(_planned, {}));
    if (_plan)
        _plan->HideThings();
}

void FieldScenery::Follow(const FieldGrid& grid)
{
    _batcher->Follow(grid);
    _shadows->Follow(grid);
    _fog->Follow(grid);
    if (_fluid)
        _fluid->Follow(grid);
}

void FieldScenery::Redraw(const std::vector<Tile*>& changed)
{
    std::vector<Cell> cells;
    for (const Tile* tile : changed)
        cells.push_back(tile->GetCell());
    Lay(cells);
    if (_fluid)
        _fluid->Follow(*_field);
    for (Tile* tile : changed)
    {
        _decals->OnTileChanged(*tile);
        Dress(*tile);
    }
}

void FieldScenery::Dress(Tile& tile)
{
    Object& place = tile.GetObject();
    // Dress runs again after each change, so it looks for what is already there before it spawns
    // anything. A starting point with a gate length of 0 gets no gate of its own, and a gate goes
    // once its tile is no starting point.
    auto* gate = place.GetInChildren<Gate>();
    if (tile.IsStartingPoint)
    {
        const auto [length, quarterTurns] = _field->IsGateTile(tile.GetCell());
        if (length > 0 && !gate)
            Spawn<Gate>("Gate", place, tile, length, quarterTurns);
    }
    else if (gate)
        gate->GetObject().Destroy();
    if (tile.IsPortal() && !place.GetInChildren<Portal>())
        Spawn<Portal>("Portal", place, tile, _field->GetPortalState(tile.GetCell()));
    if (tile.IsDestroyable() && !place.GetInChildren<ObjectHPBar>(Object::Whose::All))
        Spawn<ObjectHPBar>("ObjectHPBar", place);
}
