#include "battle/scenery/FloorDecals.h"

#include "battle/grid/Field.h"
#include "data/stages/TilesetData.h"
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

void FloorDecals::InitOverlayDecals()
{
    for (const auto& decals : _decals.Cells())
        for (FieldBatcher::Lying decal : decals)
            _batcher->Remove(decal);
    _decals = Grid<std::vector<FieldBatcher::Lying>>(_field->Width(), _field->Height());

    Random random(_field->GetStageSeed());
    if (_field->Tileset().GrassTiles.Size() > 0)
        ScatterGrass(random);
    else if (!_field->Tileset().OverlayTiles.empty())
        ScatterOverlays(random);
}

void FloorDecals::OnTileChanged(const Tile& tile)
{
    if (tile.IsGrassOverlayEnabled() || tile.IsFloorOverlayEnabled())
        return;
    for (FieldBatcher::Lying decal : std::exchange(_decals[tile.GetCell()], {}))
        _batcher->Remove(decal);
}

void FloorDecals::Put(const std::string& name, Cell cell, Vec2 place, int angle, float depth)
{
    if (!name.empty())
        _decals[cell].push_back(
            _batcher->CreateSpriteObject(name, place, {.Angle = angle, .Depth = depth}));
}

void FloorDecals::ScatterGrass(Random& random)
{
    const TilesetData& tileset = _field->Tileset();
    std::vector<Cell> available;
    for (const Tile* tile : _field->Tiles())
        if (tile->IsGrassOverlayEnabled())
            available.push_back(tile->GetCell());
    const auto take = [](std::vector<Cell>& from, Cell cell) { return std::erase(from, cell) > 0; };

    int remaining = static_cast<int>(tileset.GrassRatio * static_cast<float>(available.size()));
    while (remaining >= 1 && !available.empty())
    {
        const int size = random.Within(tileset.GrassMinSize, tileset.GrassMaxSize);
        Grid<char> patch(_field->Width(), _field->Height());
        std::vector<Cell> cells, candidates;
        for (Cell next = random.Item(available);; next = random.Item(candidates))
        {
            patch[next] = true;
            cells.push_back(next);
            take(available, next);
            take(candidates, next);
            for (Neighbour side : Orthogonal)
                if (const Cell cell = next + StepOf(side);
                    std::find(available.begin(), available.end(), cell) != available.end() &&
                    std::find(candidates.begin(), candidates.end(), cell) == candidates.end())
                    candidates.push_back(cell);
            if (std::ssize(cells) >= size || candidates.empty())
                break;
        }
        for (Cell cell : cells)
        {
            LayGrass(patch, cell, random);
            for (Neighbour side : Orthogonal) // no two patches touch
                take(available, cell + StepOf(side));
        }
        remaining -= size;
    }
}

void FloorDecals::LayGrass(const Grid<char>& patch, Cell cell, Random& random)
{
    const TilesetData& tileset = _field->Tileset();
    const Vec2 place = PathfindingLibrary::CentreOf(cell);
    const auto grows = [&](int column, int row) {
        const Cell next = cell + Cell{column, row};
        return patch.Contains(next) && patch[next];
    };
    const auto [piece, angle] =
        GameConstants::CalcWallState(grows(0, -1), grows(1, 0), grows(0, 1), grows(-1, 0));
    Put(tileset.GetGrassTileName(static_cast<int>(piece), random), cell, place, angle, Depth);
    for (auto [right, up, cornerAngle] :
         {std::tuple(1, 1, 0), {-1, 1, 90}, {-1, -1, 180}, {1, -1, 270}})
        if (grows(right, 0) && grows(0, up) && !grows(right, up))
            Put(tileset.GetGrassTileName(-1, random), cell, place, cornerAngle, CornerDepth);
}

void FloorDecals::ScatterOverlays(Random& random)
{
    Grid<char> isFree(_field->Width(), _field->Height());
    int count = 0;
    for (const Tile* tile : _field->Tiles())
        count += isFree[tile->GetCell()] = tile->IsFloorOverlayEnabled();

    for (int tries = count / CellsPerOverlay; tries > 0; --tries)
    {
        const TileInfo overlay = random.Item(_field->Tileset().OverlayTiles);
        const int turns = overlay.RotationEnabled ? random.Next(4) : 0;
        const auto [width, height] = turns % 2 ? std::pair(overlay.Height, overlay.Width)
                                               : std::pair(overlay.Width, overlay.Height);
        const auto forEach = [width = width, height = height](Cell corner, auto visit) {
            for (int row = 0; row < height; ++row)
                for (int column = 0; column < width; ++column)
                    if (!visit(corner + Cell{column, row}))
                        return false;
            return true;
        };
        std::vector<Cell> candidates;
        for (const Tile* tile : _field->Tiles())
            if (forEach(tile->GetCell(),
                        [&](Cell cell) { return isFree.Contains(cell) && isFree[cell]; }))
                candidates.push_back(tile->GetCell());
        if (candidates.empty())
            continue;
        const Cell cell = random.Item(candidates);
        const Vec2 span{static_cast<float>(width - 1), static_cast<float>(height - 1)};
        Put(overlay.Name, cell,
            PathfindingLibrary::CentreOf(cell) + span * PathfindingLibrary::TileHalfSize,
            turns * 90, Depth);
        forEach(cell, [&](Cell covered) { return !(isFree[covered] = false); });
    }
}
