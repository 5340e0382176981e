/*
 * Keeps a second set of tiles, as large as the field, and gives them the types that a drawing
 * would bring. Init builds and links them once; Follow then compares the drawing with the field's
 * own data, sign by sign. ShowThings puts pictures of new traps and decorations under one object,
 * to which Outline adds its edges and which HideThings destroys. Outline therefore needs a
 * ShowThings before it, with no HideThings in between.
 */
#include "battle/scenery/PlannedGround.h"

#include "battle/control/PrefabManager.h"
#include "battle/grid/Field.h"
#include "data/DataManager.h"
#include "data/traps/TrapData.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "engine/sprites/shapes/StretchedSprite.h"

#include <algorithm>

COMPONENT(PlannedGround);

void PlannedGround::Init(const Field& field)
{
    _field = &field;
    _tiles = Grid<Tile*>(field.Width(), field.Height());
    Object& tiles = GetObject().AddChild("Tiles");
    tiles.SetActive(false);
    // The field must already have a tile in each cell, since the tileset is read from it without a
    // test.
    for (std::size_t i = 0; i < _tiles.Cells().size(); ++i)
    {
        const Cell cell = _tiles.CellAt(i);
        Tile& tile = tiles.AddChild("Tile").Add<Tile>();
        tile.SetCell(cell);
        tile.SetTileset(field.GetTile(cell)->RealTileset(), field.GetTile(cell)->TilesetIndex());
        _tiles[cell] = &tile;
    }
    // A second pass, because a tile can be linked only when its neighbours exist.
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
        // A planned cell loses its rail, while the type and direction of the rail are still copied
        // from the field.
        tile->RailTileType = isPlanned ? RailTileType::None : now.RailTileType;
        tile->RailType = now.RailType;
        tile->Direction = now.Direction;
        tile->IsStartingPoint = isPlanned ? Field::IsEntrance(sign) : now.IsStartingPoint;
        // What has broken looks like what it left.
        const TileType type = isPlanned            ? Field::TypeOf(sign)
                              : !now.IsDestroyed() ? now.GetType()
                              : now.IsHole         ? TileType::Lava
                                                   : TileType::Floor;
        // Only a real change reaches Become, so following the same drawing twice changes no type
        // the second time.
        if (tile->GetType() != type)
            tile->Become(type);
    }
    return planned;
}

void PlannedGround::HideThings()
{
    if (_things)
        _things->Destroy();
}

void PlannedGround::ShowThings(const FieldData& drawn)
{
    constexpr int AboveFloor = 12;
    constexpr float Alpha = 0.8f;
    // Clears the old pictures and outlines first, so that a further call replaces them and does
    // not double them.
    HideThings();
    _things = &GetObject().AddChild("Things");
    const FieldData& now = _field->GetFieldData();
    // Known means the same row, column and type. A thing that is merely turned is not new.
    const auto isNew = [](const auto& record, const auto& known) {
        return std::ranges::none_of(known, [&record](const auto& other) {
            return other.Row == record.Row && other.Col == record.Col && other.Type == record.Type;
        });
    };
    const auto show = [&](int row, int column, const SerializedSprite& picture, int degrees) {
        auto& sprite = _things->AddChild("Thing").Add<Sprite>();
        sprite.SetSprite(picture);
        sprite.SetOrder(AboveFloor);
        sprite.SetAlpha(Alpha);
        // Data counts by row and column, a Cell takes the column first.
        sprite.GetTransform().SetPosition(PathfindingLibrary::CentreOf(Cell{column, row}));
        sprite.GetTransform().SetRotation(static_cast<float>(degrees));
    };
    // Passes over traps of a kind without data and those whose FieldIndex is not 0.
    for (const PrebuiltTrapData& trap : drawn.PrebuiltTrapDatas)
        if (const TrapData* kind = DataManager::GetTrapData(trap.Type);
            kind && trap.FieldIndex == 0 && isNew(trap, now.PrebuiltTrapDatas))
            show(trap.Row, trap.Col, SerializedSprite("InGame/" + kind->PreviewSprite),
                 (360 - 90 * static_cast<int>(trap.Direction)) % 360);
    for (const DecorationData& thing : drawn.Decorations.value_or(std::vector<DecorationData>{}))
    {
        if (thing.Type == "Torch" || // they are lit when the room stands
            !isNew(thing, now.Decorations.value_or(std::vector<DecorationData>{})))
            continue;
        const Template* prefab = PrefabManager::GetDecorationPrefab(thing.Type);
        const auto* sprite = prefab ? prefab->Prototype().GetInChildren<Sprite>() : nullptr;
        // The idle picture also stands in where the type has no prefab.
        if (sprite && sprite->GetSprite().IsNonEmpty())
            show(thing.Row, thing.Col, sprite->GetSprite(), thing.Rotation);
        else // it moves
            show(thing.Row, thing.Col,
                 SerializedSprite("InGame/Decoration_" + thing.Type + ".Idle.0"), thing.Rotation);
    }
}

void PlannedGround::Outline(Cell cell)
{
    const Template* edge = Template::Named("PlannedEdge"); // lies flat
    // The cell must lie on the ground, as its tile is used without a test.
    const Tile& tile = *GetTile(cell);
    if (tile.IsWall())
        return;
    for (Facing side : {Facing::Up, Facing::Left, Facing::Down, Facing::Right})
        if (const TileBase* next = tile.ConnectedTile(To<Neighbour>(side)); next && next->IsWall())
        {
            // Halfway between the two centres lies the edge that both tiles share.
            const Vec2 place = (tile.Position() + next->Position()) / 2;
            const bool isUpright = side == Facing::Left || side == Facing::Right;
            edge->SpawnAt<StretchedSprite>(place, *_things)
                ->GetTransform()
                .SetRotation(isUpright ? 90 : 0);
        }
}
