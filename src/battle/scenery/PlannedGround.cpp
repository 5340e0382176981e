#include "battle/scenery/PlannedGround.h"

#include "battle/grid/Field.h"
#include "engine/scene/Template.h"

COMPONENT(PlannedGround);

void PlannedGround::Init(const Field& field)
{
    _field = &field;
    _tiles = Grid<Tile*>(field.Width(), field.Height());
    Object& tiles = GetObject().AddChild("Tiles");
    tiles.SetActive(false);
    for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
    {
        const Cell cell = _tiles.CellAt(i);
        Tile& tile = tiles.AddChild("Tile").Add<Tile>();
        tile.SetCell(cell);
        tile.SetTileset(field.GetTile(cell)->RealTileset(), field.GetTile(cell)->TilesetIndex());
        _tiles[cell] = &tile;
    }
    for (Tile* tile : Tiles())
        for (int side = 0; side < 8; ++side)
            tile->SetConnectedTile(static_cast<Neighbour>(side),
                                   GetTile(tile->GetCell() + StepOf(static_cast<Neighbour>(side))));
}

std::vector<Cell> PlannedGround::Follow(const FieldData& drawn)
{
    _movingPlatforms = _field->MovingPlatforms();
    std::vector<Cell> planned;
    for (Tile* tile : Tiles())
    {
        const Cell cell = tile->GetCell();
        const Tile& now = *_field->GetTile(cell);
        const char sign = drawn.At(cell.Row, cell.Column);
        const bool isPlanned = sign != _field->GetFieldData().At(cell.Row, cell.Column);
        if (isPlanned)
            planned.push_back(cell);
        tile->RailTileType = isPlanned ? RailTileType::None : now.RailTileType;
        tile->RailType = now.RailType;
        tile->Direction = now.Direction;
        tile->IsStartingPoint = isPlanned ? Field::IsEntrance(sign) : now.IsStartingPoint;
        // What has broken looks like what it left.
        const TileType type = isPlanned              ? Field::TypeOf(sign)
                              : !now.IsDestroyed()   ? now.GetType()
                              : now.IsHole           ? TileType::Lava
                                                     : TileType::Floor;
        if (tile->GetType() != type)
            tile->Become(type);
    }
    return planned;
}
