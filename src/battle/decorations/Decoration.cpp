#include "battle/decorations/Decoration.h"

#include "battle/control/PrefabManager.h"
#include "battle/grid/Field.h"
#include "engine/scene/Template.h"

COMPONENT(Decoration);

void Decoration::Describe(Fields& field)
{
    VisualObject::Describe(field);
    field("name", &Decoration::_name);
    field("desc", &Decoration::_desc);
    field("blockTile", &Decoration::_blockTile);
    field("isHelpfulForPlayer", &Decoration::_isHelpfulForPlayer);
}

Decoration* Decoration::Install(std::string_view name, Tile& tile, const DecorationData& data)
{
    const Template* prefab = PrefabManager::GetDecorationPrefab(name);
    return prefab ? prefab->SpawnAt<Decoration>(
                        tile.Position(), Field::Instance()->ParentOfDecorations(), &tile, data)
                  : nullptr;
}

void Decoration::Init(Tile* tile, DecorationData data)
{
    _installedTile = tile;
    _data = std::move(data);
    SetPosition(tile->Position());
    GetTransform().SetLocalRotation(static_cast<float>(_data.Rotation));
    Field& field = *Field::Instance();
    if (_blockTile)
        field.CloseTile(*tile, *this);
    else
        tile->SetInstalledDecoration(this);
    if (field.IsCoveredWithFakeWall(tile->GetCell()))
        GetObject().SetActive(false); // until the platform above it has gone
}
