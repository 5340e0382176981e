/*
 * One square of a moving platform: it keeps its place in the platform's grid, notes the field cell
 * it is over, and draws itself from child sprites. The platform calls Init for each tile, links
 * all neighbours and only then calls Draw, because the shape of a wall depends on them. After each
 * move it calls Follow, and SetAlpha serves the fading of a fake wall.
 */
#include "battle/decorations/platforms/MovingTile.h"

#include "battle/decorations/platforms/MovingPlatform.h"
#include "battle/grid/Field.h"
#include "battle/scenery/FieldBatcher.h"
#include "data/stages/TilesetData.h"
#include "data/traps/TrapData.h"
#include "engine/math/Looks.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/sprites/Sprite.h"

using GameConstants::TileSize;

void MovingTile::Init(MovingPlatform* platform, Cell place, TileType type)
{
    _platform = platform;
    _place = place;
    SetType(type);
    SetGround(type == TileType::Floor, type == TileType::Lava);
    SetBuildType(type == TileType::Lava ? TileType::Count : type);
    SetTileset(platform->Tileset(), 0);
    GetTransform().SetLocalPosition(FieldGrid::CornerOf(place));
    // Goes by the position in the world, so it has to follow the line that places the tile.
    Follow();
    if (type != TileType::Wall)
        return;
    // Only walls get a body for physics; floor and lava have none.
    GetObject().SetLayer(Layer::Wall);
    auto& wall = GetObject().Add<BoxCollider>();
    wall.SetSize({TileSize, TileSize});
    SetSharedWallCollider(&wall);
}

// The cell it started from, which stays the same while the noted one changes: place (1, 0) of a
// platform at (5, 2) gives (6, 2).
Cell MovingTile::FirstCell() const { return _platform->FirstCell() + _place; }
void MovingTile::Follow() { NoteCell(PathfindingLibrary::CellOf(Position())); }

bool MovingTile::IsTrapBuildAvailable(const TrapData& trap) const
{
    // A fake wall stands still, so it also takes traps not meant for moving platforms. The
    // ordinary rules of a tile apply on top.
    return trap.Type != TrapType::DecorationBoulder &&
           (trap.InstallableOnMovingPlatform || _platform->IsFakeWall()) &&
           TileBase::IsTrapBuildAvailable(trap);
}

// ------------------------------------------------------------------------------------------ looks

void MovingTile::Add(const std::string& picture, int angle, int order)
{
    if (picture.empty())
        return;
    const auto [sprite, degrees] = FieldBatcher::PictureAt(picture, angle);
    // Each picture gets a child of its own, so turning it does not turn the tile.
    Object& piece = GetObject().AddChild("Piece");
    piece.GetTransform().SetLocalRotation(degrees);
    auto& shown = piece.Add<Sprite>();
    shown.SetSprite(sprite);
    shown.SetOrder(order);
    shown.GetLook().SetMaterial(Material::Shared("Ground"));
}

// Once all its neighbours stand. It lies over the ground, and its wall over other walls.
void MovingTile::Draw()
{
    constexpr int AboveGround = 4, AboveOthers = 1;
    // Each call adds new pieces to those already there, so it must run only once for a tile. Lava
    // adds none, and the ground below stays visible.
    Random& random = Looks::Random();
    if (GetType() == TileType::Floor)
    {
        Add(RealTileset().GetFloorTileName(random).Name, 0, AboveGround);
        Add("platform_floor", 0, AboveGround + 1);
    }
    if (GetType() != TileType::Wall)
        return;
    const auto belongs = [this](Neighbour side) { return _platform->HasWall(*this, side); };
    for (const auto& piece : FieldBatcher::WallPieces(belongs, RealTileset(), false, random))
        Add(piece.Name, piece.How.Angle,
            FieldBatcher::Orders[static_cast<std::size_t>(piece.How.Into)] + AboveOthers);
    // A fake wall goes without this picture and so looks like the rock around it.
    if (!_platform->IsFakeWall()) // one sees that it is a machine
        Add("platform_wall", 0, FieldBatcher::Orders[1] + AboveOthers + 1);
}

void MovingTile::SetAlpha(float alpha)
{
    // Reaches every sprite below the tile, so it has an effect only after Draw has made the
    // pieces.
    for (Sprite* piece : GetObject().GetAllInChildren<Sprite>())
        piece->SetAlpha(alpha);
}
