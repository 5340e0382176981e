/*
 * Places decorations on the field and manages the tiles they cover. Install spawns one from its
 * prefab, and Init ties it to its tile; the other methods work from that tile, its size and its
 * data.
 */
#include "battle/decorations/Decoration.h"

#include "battle/control/Battle.h"
#include "battle/control/PrefabManager.h"
#include "battle/grid/Field.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"

using GameConstants::TileHalfSize;
using GameConstants::TileSize;

COMPONENT(Decoration, VisualObject, _name, _desc, _size, _blockTile, _isHelpfulForPlayer);

Decoration* Decoration::Install(std::string_view name, Tile& tile, const DecorationData& data)
{
    const Template* prefab = PrefabManager::GetDecorationPrefab(name);
    return prefab ? prefab->SpawnAt<Decoration>(
                        tile.Position(), Field::Instance()->ParentOfDecorations(), &tile, data)
                  : nullptr;
}

// The tile must be stored first, because Ground counts from it. A blocking decoration closes all
// the ground it covers, any other is entered only on its own tile.
void Decoration::Init(Tile* tile, DecorationData data)
{
    _installedTile = tile;
    _data = std::move(data);
    SetPosition(tile->Position());
    GetTransform().SetLocalRotation(static_cast<float>(_data.Rotation));
    Field& field = *Field::Instance();
    if (_blockTile)
        for (Tile* covered : Ground())
            field.CloseTile(*covered, *this);
    else
        tile->SetInstalledDecoration(this);
    if (field.IsCoveredWithFakeWall(tile->GetCell()))
        GetObject().SetActive(false); // until the platform above it has gone
}

// The position is the middle of the first tile, and the ground extends to +X and -Y. Size 3 moves
// the centre by two half tiles each way.
Vec2 Decoration::Center() const
{
    const float away = static_cast<float>(_size - 1) * TileHalfSize;
    return Position() + Vec2{away, -away};
}

bool Decoration::IsStuckIgnored(Vec2 place) const
{
    return _blockTile && Rect::Around(Position(), {TileSize, TileSize}).Contains(place);
}

// Some reach over the edge of the field.
std::vector<Tile*> Decoration::Ground() const
{
    std::vector<Tile*> tiles;
    for (int row = 0; row < _size; ++row)
        for (int column = 0; column < _size; ++column)
            if (Tile* tile =
                    Field::Instance()->GetTile(_installedTile->GetCell() + Cell{column, -row}))
                tiles.push_back(tile);
    return tiles;
}

// Only tiles that still name this decoration are opened, so one held by another stays closed.
void Decoration::OpenGround()
{
    for (Tile* tile : Ground())
        if (tile->InstalledDecoration() == this)
            Field::Instance()->OpenTile(*tile);
}

void Decoration::LeaveGround()
{
    for (Tile* tile : Ground())
        if (tile->InstalledDecoration() == this)
            tile->SetInstalledDecoration(nullptr);
}

// A strength of 1.5 turns 20 into 30; without a profile the damage stays as it is.
float Decoration::DamageForPlayer(float damage)
{
    const UserProfile* profile = UserProfile::Instance();
    return profile ? damage * profile->ObjectStrength() : damage;
}

// The target is counted in tiles from here; 0, 0 stands for none and gives the next tile in +X.
Vec2 Decoration::PlaceOfRelease() const
{
    const Vec2 target = {static_cast<float>(_data.TargetCol), static_cast<float>(_data.TargetRow)};
    return Position() + (target == Vec2{} ? Vec2{1, 0} : target) * TileSize;
}

// A random point at most 0.3 away, so that those released together don't all head for one spot.
Vec2 Decoration::PlaceBeside(Vec2 release)
{
    constexpr float Room = 0.3f; // units
    const Vec2 place = release + Battle::Random().InUnitDisc() * Room;
    return Field::Instance()->Walk(release, place, false);
}
