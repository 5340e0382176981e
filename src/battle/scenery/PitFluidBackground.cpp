/*
 * Draws the fluid of all pits as one mesh with a quad for each cell that holds some. SetType
 * chooses the look and Follow builds the shape; neither touches what the other has set, so they
 * may come in either order.
 */
#include "battle/scenery/PitFluidBackground.h"

#include "battle/grid/Field.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Template.h"

COMPONENT(PitFluidBackground, Component, _surface, _looks);

std::string_view PitFluidBackground::SplashEffectName(PitType type)
{
    switch (type)
    {
    case PitType::BlueWater:
        return "Splash_Liquid";
    case PitType::LightBlueWater:
        return "Splash_Liquid_LightBlue";
    case PitType::Slime:
        return "Splash_Liquid_Slime";
    case PitType::Lava:
        return "Splash_Liquid_Lava";
    default:
        return "";
    }
}

void PitFluidBackground::SetType(PitType type)
{
    // A type without a look hides the surface but keeps its mesh, which shows again with the next
    // type that has one.
    const Look* look = _looks.Find(type);
    _type = type;
    _surface->SetEnabled(look);
    if (look)
        _surface->GetLook() = *look;
}

// Each cell is told on which sides it has a shore, bit by bit in the order of neighbours.
void PitFluidBackground::Follow(const FieldGrid& field)
{
    constexpr float Hem = 0.02f; // units, below the edges of the ground
    // A cell outside the field has no tile and so counts as shore.
    const auto hasFluid = [&](Cell cell) {
        const Tile* tile = field.GetTile(cell);
        return tile && (tile->IsPit() || tile->GetType() == TileType::SacrificialPit);
    };
    auto mesh = std::make_shared<Mesh>();
    for (Cell cell; cell.Row < field.Height(); ++cell.Row)
        for (cell.Column = 0; cell.Column < field.Width(); ++cell.Column)
        {
            if (!hasFluid(cell))
                continue;
            int shores = 0;
            // None ends the sides here. A lone shore at side n gives the number 1 << n.
            for (int side = 0; side < static_cast<int>(Neighbour::None); ++side)
                shores |= !hasFluid(cell + StepOf(static_cast<Neighbour>(side))) << side;
            const auto hem = [&](Neighbour side) {
                return shores >> static_cast<int>(side) & 1 ? Hem : 0;
            };
            const Vec2 corner = FieldGrid::CornerOf(cell);
            // Only sides with a shore reach out under the ground. Between two cells of fluid there
            // is no hem, so their quads meet without overlapping.
            const Vec2 from = corner - Vec2{hem(Neighbour::Left), hem(Neighbour::Down)};
            const Vec2 to = FieldGrid::CornerOf(cell + Cell{1, 1}) +
                            Vec2{hem(Neighbour::Right), hem(Neighbour::Up)};
            // Cells share no vertices, because each vertex carries the shores of its own cell. The
            // second quad starts at 4 and has the triangles 4, 5, 6 and 4, 6, 7.
            const auto first = static_cast<std::uint32_t>(mesh->Vertices.size());
            for (const Vec2 place : {from, Vec2{to.X, from.Y}, to, Vec2{from.X, to.Y}})
                mesh->Vertices.push_back({place,
                                          (place - corner) / GameConstants::TileSize,
                                          {},
                                          {{static_cast<float>(shores), 0}, {}}});
            for (const std::uint32_t next : {0, 1, 2, 0, 2, 3})
                mesh->Triangles.push_back(first + next);
        }
    _surface->SetMesh(std::move(mesh));
}
