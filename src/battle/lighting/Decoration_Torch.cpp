/*
 * Hangs torches on walls, lets their light flicker and removes them with their wall. Torches come
 * from the field's own decorations or are worked out for the two ends of each gate; both ways
 * describe them by the same data and spawn them from one template. The rotation in that data, in
 * degrees, decides the place, the picture and the wall that a torch depends on.
 */
#include "battle/lighting/Decoration_Torch.h"

#include "battle/grid/Field.h"
#include "battle/lighting/FieldLight.h"
#include "data/stages/TilesetData.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Decoration_Torch, VisualObject, _lightSprite, _light);

namespace
{
constexpr std::string_view TemplateName = "Decoration_Torch";
constexpr int OrderBeforeRims = 15;

void Place(Field& field, const DecorationData& data)
{
    // Without the template, or for a cell outside the field, no torch appears.
    const Template* torch = Template::Find(TemplateName);
    Tile* tile = field.GetTile(Cell{data.Col, data.Row});
    if (torch && tile)
        torch->Spawn<Decoration_Torch>(field.ParentOfDecorations(), field, *tile, data);
}
} // namespace

// It stands upright whatever wall it hangs on.
void Decoration_Torch::Init(Field& field, Tile& tile, const DecorationData& data)
{
    constexpr float ToWall = 0.18f, AboveFront = 0.215f; // units from the middle of the tile
    const Vec2 toWall = Vec2{0, 1}.Turned(static_cast<float>(data.Rotation));
    SetPosition(tile.Position() + toWall * (data.Rotation == 0 ? AboveFront : ToWall));
    tile.SetInstalledDecoration(this);
    _light->SetColor(tile.RealTileset().Torchlight);

    // Each rotation but 0 has a sprite library of its own, such as the one ending in @90; at 0 the
    // template's picture stays.
    if (auto* body = GetObject().GetInChildren<Animator>(); body && data.Rotation != 0)
    {
        body->SetLibrary("InGame/Decoration_Torch@" + std::to_string(data.Rotation));
        body->PlayDefault();
    }
    // On the near wall it stands before the rim that hides whoever is behind that wall.
    if (Sprite* sprite = MainSprite(); sprite && data.Rotation == 180)
        sprite->SetOrder(OrderBeforeRims);

    // Turning leaves small float errors, and a plain cast would cut 0.9999 down to 0, which would
    // be the torch's own tile.
    const Tile* wall =
        field.GetTile(tile.GetCell() + Cell{static_cast<int>(std::lround(toWall.X)),
                                            static_cast<int>(std::lround(toWall.Y))});
    // If there is no tile on that side, the pointer is null and matches no changed tile, so the
    // torch stays.
    field.TerrainChanged.Add(this, [this, wall](const Tile& changed) {
        if (&changed == wall && !changed.IsWall())
            GetObject().Destroy();
    });
}

void Decoration_Torch::Start() { StartRoutine(Coroutine_Light()); }

Routine Decoration_Torch::Coroutine_Light()
{
    // The flicker ends when the light's sprite is gone.
    for (Beat beat(Time::Game, 0.08); _lightSprite;)
    {
        _lightSprite->SetScale(Looks::Random().Range(0.85f, 1.05f));
        _lightSprite->SetAlpha(Looks::Random().Range(0.8f, 1));
        co_await beat.Next();
    }
}

void Decoration_Torch::PlaceAll(Field& field, const Grid<char>* only)
{
    const auto& decorations = field.GetFieldData().Decorations;
    if (!decorations)
        return;
    // Without a mask all torches are placed, otherwise those on cells where it isn't zero.
    for (const DecorationData& data : *decorations)
        if (data.Type == "Torch" && (!only || (*only)[{data.Col, data.Row}]))
            Place(field, data);
}

void Decoration_Torch::PlaceEntranceTorches(Field& field, const std::vector<Tile*>& entrances)
{
    std::vector<DecorationData> torches;
    // Directions are counted in quarter turns here. An end gets a torch only on bare floor with a
    // wall beside it.
    const auto lightEnd = [&](Cell cell, int outward) {
        const Tile* tile = field.GetTile(cell);
        const Tile* wall = field.GetTile(cell + FieldGrid::TurnedStep(outward));
        if (!tile || !wall || tile->GetType() != TileType::Floor || tile->InstalledDecoration() ||
            wall->GetType() != TileType::Wall)
            return;
        DecorationData& torch = torches.emplace_back();
        torch.Type = "Torch";
        torch.Row = cell.Row;
        torch.Col = cell.Column;
        // The two counts start a quarter apart: direction 0 becomes 90 degrees, and 3 becomes 360
        // and thus 0.
        torch.Rotation = (outward * 90 + 90) % 360;
    };
    for (const Tile* entrance : entrances)
    {
        const auto [length, side] = field.IsGateTile(entrance->GetCell());
        if (length < 1)
            continue;
        Cell ground = entrance->GetCell() + FieldGrid::TurnedStep(side + 1); // before the gate
        lightEnd(ground, side);
        // This walks to the other end of the gate, away from the side just lit. A length of 3
        // takes two steps; with 1, both torches are for the same tile.
        for (int step = 1; step < length; ++step)
            ground = ground + FieldGrid::TurnedStep(side + 2);
        lightEnd(ground, (side + 2) % 4);
    }
    for (const DecorationData& torch : torches)
        Place(field, torch);
}
