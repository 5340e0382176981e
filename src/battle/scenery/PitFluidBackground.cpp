#include "battle/scenery/PitFluidBackground.h"

#include "battle/grid/Field.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/Template.h"

COMPONENT(PitFluidBackground, Component, _surface, _looks);

void PitFluidBackground::SetType(PitType type)
{
    const Look* look = _looks.Find(type);
    _type = type;
    _surface->SetEnabled(look);
    if (look)
        _surface->GetLook() = *look;
}

void PitFluidBackground::Follow(const FieldGrid& field)
{
    constexpr float Hem = 0.02f; // units, below the edges of the ground
    const auto hasFluid = [&](Cell cell) {
        const Tile* tile = field.GetTile(cell);
        return tile && (tile->IsPit() || tile->GetType() == TileType::SacrificialPit);
    };
    auto mesh = std::make_shared<Mesh>();
    for (Cell cell; cell.Row < field.Height(); ++cell.Row)
        for (cell.Column = 0; cell.Column < field.Width(); ++cell.Column)
        {
            const Cell first = cell; // of those side by side
            while (hasFluid(cell))
                ++cell.Column;
            if (cell == first)
                continue;
            const Vec2 from = FieldGrid::CornerOf(first) - Vec2{Hem, Hem},
                       to = FieldGrid::CornerOf(cell + Cell{0, 1}) + Vec2{Hem, Hem};
            const auto corner = static_cast<std::uint32_t>(mesh->Vertices.size());
            for (const Vec2 place : {from, Vec2{to.X, from.Y}, to, Vec2{from.X, to.Y}})
                mesh->Vertices.push_back({place, {}, {}});
            for (const std::uint32_t next : {0, 1, 2, 0, 2, 3})
                mesh->Triangles.push_back(corner + next);
        }
    _surface->SetMesh(std::move(mesh));
}
