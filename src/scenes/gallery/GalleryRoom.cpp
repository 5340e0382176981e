/*
 * Builds a room around its object's position when it awakes: one tile map to look at, and four
 * colliders to bump into. Floor() gives the rectangle inside the walls, and Awake takes the size
 * of the colliders from it. Tiles and colliders are separate children, tied together only by the
 * columns, rows and CellSize.
 */
#include "scenes/gallery/GalleryRoom.h"

#include "engine/core/Format.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Layers.h"
#include "engine/scene/Template.h"
#include "engine/sprites/TileMap.h"

COMPONENT(GalleryRoom, Component, _tileset, _columns, _rows);

Rect GalleryRoom::Floor() const
{
    return Rect::Around(Position(),
                        Vec2(static_cast<float>(_columns), static_cast<float>(_rows)) * CellSize);
}

void GalleryRoom::Awake()
{
    // The walls take cell 0 and these two, the floor what lies between. With 10 columns and 6
    // rows, right is 11, top is 7 and the map 12 by 8.
    const int right = _columns + 1, top = _rows + 1;
    Object& ground = GetObject().AddChild("Ground");
    ground.GetTransform().SetLocalPosition(
        Vec2(static_cast<float>(right + 1), static_cast<float>(top + 1)) * (-CellSize / 2));
    auto& map = ground.Add<TileMap>();
    Collection& pictures = Collection::Get("InGame");
    map.SetCollection(pictures);
    map.SetOrder(-5);
    map.SetSize(right + 1, top + 1, 2);
    const auto set = [&](int layer, Cell cell, std::string_view piece) {
        map.Set(layer, cell, pictures.Show(Format("{0}_{1}", _tileset, piece)));
    };

    // Divided by 3, 7 leaves 1 and 5 leaves 2, so direct neighbours differ: {1, 1} gets floor_1,
    // {2, 1} floor_2 and {1, 2} floor_3.
    for (int column = 1; column < right; ++column)
        for (int row = 1; row < top; ++row)
            set(0, {column, row}, Format("floor_{0}", 1 + (column * 7 + row * 5) % 3));
    for (int column = 1; column < right; ++column)
    {
        set(0, {column, 0}, "wall_1");
        set(0, {column, top}, "wall_1@180");
    }
    for (int row = 1; row < top; ++row)
    {
        set(0, {0, row}, "wall_1@270");
        set(0, {right, row}, "wall_1@90");
    }
    const std::pair<Cell, const char*> corners[] = {{{0, 0}, "wall_corner"},
                                                    {{right, 0}, "wall_corner@90"},
                                                    {{right, top}, "wall_corner@180"},
                                                    {{0, top}, "wall_corner@270"}};
    for (const auto& [cell, piece] : corners)
    {
        set(0, cell, "wall_fill");
        set(1, cell, piece);
    }

    // Thick enough that nothing ever gets out.
    const Vec2 half = Floor().Size() * 0.5f;
    for (const Vec2 side : {Vec2{1, 0}, Vec2{0, 1}, Vec2{-1, 0}, Vec2{0, -1}})
    {
        Object& wall = GetObject().AddChild("Wall");
        wall.SetLayer(Layer::Wall);
        auto& collider = wall.Add<BoxCollider>();
        // The centre lies 1 beyond the floor's edge and the wall is 2 thick, so its inner face
        // meets the edge: with half.X at 1.6 it reaches from 1.6 to 3.6.
        collider.SetOffset(side * (half + Vec2{1, 1}));
        // The extra 4 is 2 at either end, which closes the corners.
        collider.SetSize({side.X != 0 ? 2 : half.X * 2 + 4, side.Y != 0 ? 2 : half.Y * 2 + 4});
    }
}
