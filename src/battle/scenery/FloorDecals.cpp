/*
 * Scatters grass patches or larger overlays over the floor and takes them away where the ground
 * changes. InitOverlayDecals picks one of the two kinds, and both end in Put, which lays a picture
 * through the batcher and records the cells it covers. That record serves OnTileChanged for
 * removal and IsBare for finding free ground. The random numbers start from the stage seed, so the
 * same field gets the same decals.
 */
#include "battle/scenery/FloorDecals.h"

#include "battle/grid/Field.h"
#include "data/stages/TilesetData.h"
#include "engine/core/Contains.h"
#include "engine/scene/Template.h"

COMPONENT(FloorDecals);

namespace
{
constexpr float Depth = -0.015f, CornerDepth = -0.016f; // within the floor
constexpr int CellsPerOverlay = 12;
} // namespace

void FloorDecals::Init(const Field& field, FieldBatcher& batcher)
{
    _field = &field;
    _batcher = &batcher;
    InitOverlayDecals();
}

void FloorDecals::InitOverlayDecals(const Grid<char>* only)
{
    // Without a mask everything starts over, so the old pieces leave the batches. With one they
    // stay, and IsBare keeps new decals off their cells.
    if (!only)
        for (const Decal& decal : std::exchange(_decals, {}))
            _batcher->Remove(decal.Piece);
    Random random(_field->GetStageSeed());
    if (_field->Tileset().GrassTiles.Size() > 0)
        ScatterGrass(random, only);
    else if (!_field->Tileset().OverlayTiles.empty())
        ScatterOverlays(random, only);
}

// New ground, and the walls around it.
bool FloorDecals::IsBare(Cell cell, const Grid<char>* only) const
{
    if (!only)
        return true;
    bool isNew = false;
    for (int row = -1; row <= 1; ++row)
        for (int column = -1; column <= 1; ++column)
            if (const Cell near = cell + Cell{column, row}; only->Contains(near))
                isNew = isNew || (*only)[near];
    return isNew && CountAt(cell) == 0;
}

void FloorDecals::OnTileChanged(const Tile& tile)
{
    if (tile.IsGrassOverlayEnabled() || tile.IsFloorOverlayEnabled())
        return;
    // A decal over several cells goes as a whole when one of them changes. Its piece must be
    // removed from the batch before the record with its entry is dropped.
    std::erase_if(_decals, [&](const Decal& decal) {
        const bool isGone = decal.Covers(tile.GetCell());
        if (isGone)
            _batcher->Remove(decal.Piece);
        return isGone;
    });
}

std::size_t FloorDecals::CountAt(Cell cell) const
{
    return static_cast<std::size_t>(std::count_if(
        _decals.begin(), _decals.end(), [cell](const Decal& decal) { return decal.Covers(cell); }));
}

void FloorDecals::Put(const std::string& name, Cell first, Cell last, int angle, float depth)
{
    // A picture over several cells lies midway between the centres of its first and last cell.
    const Vec2 middle =
        Lerp(PathfindingLibrary::CentreOf(first), PathfindingLibrary::CentreOf(last), 0.5f);
    if (!name.empty())
        _decals.push_back(
            {first, last,
             _batcher->CreateSpriteObject(name, middle, {.Angle = angle, .Depth = depth})});
}

void FloorDecals::ScatterGrass(Random& random, const Grid<char>* only)
{
    const TilesetData& tileset = _field->Tileset();
    Grid<char> isFree(_field->Width(), _field->Height());
    std::vector<Cell> available;
    for (const Tile* tile : _field->Tiles())
        if (tile->IsGrassOverlayEnabled() && IsBare(tile->GetCell(), only))
        {
            available.push_back(tile->GetCell());
            isFree[tile->GetCell()] = true;
        }

    // With a ratio of 0.3 and 50 cells this is 15. Patches of size 6 then count it down to 9, 3
    // and -3, so three are laid.
    int remaining = static_cast<int>(tileset.GrassRatio * static_cast<float>(available.size()));
    while (remaining >= 1 && !available.empty())
    {
        const int size = random.Within(tileset.GrassMinSize, tileset.GrassMaxSize);
        Grid<char> patch(_field->Width(), _field->Height());
        std::vector<Cell> cells, candidates;
        // A patch grows from a random free cell through free neighbours, each listed once. The
        // check at the end of the body leaves the loop before a choice from an empty list.
        for (Cell next = random.Item(available);; next = random.Item(candidates))
        {
            patch[next] = true;
            isFree[next] = false;
            cells.push_back(next);
            std::erase(candidates, next);
            for (Neighbour side : Orthogonal)
                if (const Cell cell = next + StepOf(side);
                    isFree.Contains(cell) && isFree[cell] && !Contains(candidates, cell))
                    candidates.push_back(cell);
            if (std::ssize(cells) >= size || candidates.empty())
                break;
        }
        // Laying waits until the patch is complete, because each picture depends on which
        // neighbours belong to it.
        for (Cell cell : cells)
        {
            LayGrass(patch, cell, random);
            for (Neighbour side : Orthogonal) // no two patches touch
                if (const Cell beside = cell + StepOf(side); isFree.Contains(beside))
                    isFree[beside] = false;
        }
        // At least the patch's own cells drop out here, so the list shrinks each round and the
        // loop ends.
        std::erase_if(available, [&](Cell cell) { return !isFree[cell]; });
        remaining -= size;
    }
}

void FloorDecals::LayGrass(const Grid<char>& patch, Cell cell, Random& random)
{
    const TilesetData& tileset = _field->Tileset();
    const auto grows = [&](int column, int row) {
        const Cell next = cell + Cell{column, row};
        return patch.Contains(next) && patch[next];
    };
    const auto [piece, angle] =
        GameConstants::CalcWallState(grows(0, -1), grows(1, 0), grows(0, 1), grows(-1, 0));
    Put(tileset.GetGrassTileName(static_cast<int>(piece), random), cell, cell, angle, Depth);
    // An inner corner: grass on both sides but not between them. Its smaller depth puts it over
    // the cell's main piece.
    for (auto [right, up, cornerAngle] :
         {std::tuple(1, 1, 0), {-1, 1, 90}, {-1, -1, 180}, {1, -1, 270}})
        if (grows(right, 0) && grows(0, up) && !grows(right, up))
            Put(tileset.GetGrassTileName(-1, random), cell, cell, cornerAngle, CornerDepth);
}

void FloorDecals::ScatterOverlays(Random& random, const Grid<char>* only)
{
    Grid<char> isFree(_field->Width(), _field->Height());
    int count = 0;
    // The inner assignment runs first, and its value, 0 or 1, is what gets counted. With 60 free
    // cells there are 60 / 12 = 5 tries.
    for (const Tile* tile : _field->Tiles())
        count += isFree[tile->GetCell()] =
            tile->IsFloorOverlayEnabled() && IsBare(tile->GetCell(), only);

    std::map<std::pair<int, int>, std::vector<Cell>> roomFor; // by reach; it only shrinks
    for (int tries = count / CellsPerOverlay; tries > 0; --tries)
    {
        const TileInfo overlay = random.Item(_field->Tileset().OverlayTiles);
        const int turns = overlay.RotationEnabled ? random.Next(4) : 0;
        // An odd number of quarter turns swaps width and height. An overlay 3 wide and 1 high
        // reaches 2 columns on, or 2 rows once turned.
        const Cell reach = turns % 2 ? Cell{overlay.Height - 1, overlay.Width - 1}
                                     : Cell{overlay.Width - 1, overlay.Height - 1};
        const auto hasRoom = [&](Cell first) {
            for (int row = 0; row <= reach.Row; ++row)
                for (int column = 0; column <= reach.Column; ++column)
                    if (const Cell cell = first + Cell{column, row};
                        !isFree.Contains(cell) || !isFree[cell])
                        return false;
            return true;
        };
        const auto [known, isNew] = roomFor.try_emplace({reach.Column, reach.Row});
        std::vector<Cell>& candidates = known->second;
        if (isNew)
            for (const Tile* tile : _field->Tiles())
                candidates.push_back(tile->GetCell());
        // Cells only ever lose their freedom here, so a place without room never regains it. The
        // list for this reach can thus be kept and thinned out at each try.
        std::erase_if(candidates, [&](Cell first) { return !hasRoom(first); });
        // The try is used up all the same, so a crowded field ends with fewer overlays rather than
        // an endless search.
        if (candidates.empty())
            continue;
        const Cell first = random.Item(candidates);
        Put(overlay.Name, first, first + reach, turns * 90, Depth);
        for (int row = 0; row <= reach.Row; ++row)
            for (int column = 0; column <= reach.Column; ++column)
                isFree[first + Cell{column, row}] = false;
    }
}
