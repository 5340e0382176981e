#include "battle/scenery/FieldBatcher_WallFog.h"

#include "battle/grid/Field.h"
#include "data/stages/TilesetData.h"
#include "engine/scene/Template.h"

COMPONENT(FieldBatcher_WallFog);

static constexpr float Strength = 0.05f; // each cell adds this share of the ambient light

void FieldBatcher_WallFog::Init(const Field& field)
{
    _field = &field;
    _lights = Grid<std::optional<StaticBatch::Entry>>(field.Width(), field.Height());
    _batch = &GetObject().Add<StaticBatch>();
    _batch->SetOrder(Order);
    GetTransform().SetLocalDepth(-0.1f);
    _batch->GetLook().SetMaterial(Material::Shared("AdditiveLight"));
    _batch->GetLook().Set("_Color", field.Tileset().Ambient.WithAlpha(Strength));
    for (const Tile* tile : field.Tiles())
        Update(tile->GetCell());
}

void FieldBatcher_WallFog::Update(Cell cell)
{
    static const SerializedSprite gradient("InGame/light_generic_gradient");
    const bool isOpen = _field->GetTile(cell)->GetType() != TileType::Wall;
    auto& light = _lights[cell];
    if (isOpen && !light)
        light = _batch->Add(
            {gradient, Affine::From(PathfindingLibrary::CentreOf(cell), 0, {1.5f, 1.5f})});
    else if (!isOpen && light)
    {
        _batch->Remove(*light);
        light.reset();
    }
}
