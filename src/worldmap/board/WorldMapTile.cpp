/*
 * Shows one cell of the map and moves it. Init has to come first, since Show reads the looks that
 * it stores. Changes of land, displayed kind or structure all end in Show, which sets the sprites,
 * height and swing anew and so also ends a preview. Fall and Ripple move the body or what stands
 * on it, while Update moves just the picture of the land.
 */
#include "worldmap/board/WorldMapTile.h"

#include "data/DataManager.h"
#include "data/world/WorldMapTileData.h"
#include "engine/core/Log.h"
#include "engine/math/Ease.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"
#include "worldmap/board/HexGrid.h"
#include "worldmap/board/WorldMapBuilding.h"
#include "worldmap/board/WorldMapButton.h"

#include <numbers>

COMPONENT(WorldMapTile, Component, _body, _ground, _picture, _frame, _planned, _arrow);

void LandLook::Describe(Fields& field)
{
    field("ground", &LandLook::Ground);
    field.Length("height", &LandLook::Height);
    field("isFlat", &LandLook::IsFlat);
    field.Length("swing", &LandLook::Swing);
}

void WorldMapTile::Init(Cell gridPos, const LandLooks& looks)
{
    // Just the address is kept, so the looks have to outlive the tile.
    _looks = &looks;
    _land.Row = gridPos.Row;
    _land.Col = gridPos.Column;
    GetTransform().SetLocalPosition(HexGrid::PlaceOf(gridPos));
    // Who stands lower is nearer to the eye.
    GetTransform().SetDepthByHeight(0);
    SetMark(Mark::None);
    ShowLand();
}

void WorldMapTile::SetLand(const WorldMapTileInfo& land)
{
    // Row and column aren't taken over: the cell stays where Init put it, whatever the record
    // says.
    _land.TileType = land.TileType;
    _land.VisualIndex = land.VisualIndex;
    _land.Building = land.Building;
    _displayTileType = land.TileType;
    ShowLand();
}

bool WorldMapTile::SetDisplayTileType(WorldMapTileType type)
{
    // Open ground never takes on another kind. False also tells the caller that nothing had to be
    // redrawn.
    if (IsEmpty() || type == _displayTileType)
        return false;
    _displayTileType = type;
    ShowLand();
    return true;
}

void WorldMapTile::Show(WorldMapTileType type, int visualIndex, bool isBuiltUpon)
{
    const LandLook* look = _looks->Find(type);
    // The looks need an entry for Empty: it stands in for kinds that have none, and is used below
    // without a further test.
    if (!look)
        look = _looks->Find(WorldMapTileType::Empty);
    const WorldMapTileData* data = DataManager::GetWorldMapTileData(type);
    const bool hasPicture = data && !data->Textures.empty() && (!isBuiltUpon || look->IsFlat);
    _ground->SetSprite(look->Ground);
    _picture->GetObject().SetActive(hasPicture);
    // An index past the end gives the last picture: of three, index 5 shows the third.
    if (hasPicture)
        _picture->SetSprite(
            data->Textures[std::min(std::size_t(visualIndex), data->Textures.size() - 1)]);
    _planned->GetObject().SetActive(false);
    if (_structure)
        _structure->GetObject().SetActive(true);
    _height = look->Height;
    _swing = look->Swing;
    // Update leaves the picture alone when there is no swing, so it would otherwise stay where the
    // last swing had put it.
    _picture->GetTransform().SetLocalPosition({});
    PlaceBody(0);
}

WorldMapButton* WorldMapTile::Button() const
{
    // Null when nothing stands here, or something of another kind.
    return dynamic_cast<WorldMapButton*>(_structure.Get());
}

WorldMapBuilding* WorldMapTile::Building() const
{
    return dynamic_cast<WorldMapBuilding*>(_structure.Get());
}

void WorldMapTile::SetStructure(WorldMapStructure& structure)
{
    _structure = &structure;
    ShowLand();
}

void WorldMapTile::ClearStructure()
{
    if (_structure)
        _structure->GetObject().Destroy();
    // Emptied before ShowLand, which asks it whether the picture of the land has to make room.
    _structure = nullptr;
    ShowLand();
}

// ----------------------------------------------------------------------- while a card is lifted

void WorldMapTile::SetMark(Mark mark)
{
    constexpr Color Dimmed = {0.34f, 0.34f, 0.34f};
    const bool isFramed = mark != Mark::None && mark != Mark::Dimmed;
    _frame->GetObject().SetActive(isFramed);
    if (isFramed)
        _frame->SetSprite(mark == Mark::Open    ? "cell-open"
                          : mark == Mark::Aimed ? "cell-aimed"
                                                : "cell-taken");
    // The walk through the children is made just when dimming begins or ends, not on each change
    // of the mark.
    if (const bool isDimmed = mark == Mark::Dimmed; isDimmed != _isDimmed)
    {
        _isDimmed = isDimmed;
        for (Sprite* sprite : _body->GetAllInChildren<Sprite>(Object::Whose::All))
            sprite->SetColor(isDimmed ? Dimmed : Color{});
    }
}

void WorldMapTile::PreviewStructure(std::string_view picture)
{
    Show(_displayTileType, _land.VisualIndex, true);
    // Has to follow Show, which hides the planned sprite.
    _planned->GetObject().SetActive(true);
    _planned->SetSprite(picture);
}

void WorldMapTile::SetImproved(bool isImproved) { _arrow->GetObject().SetActive(isImproved); }

// ------------------------------------------------------------------------------------ motion

void WorldMapTile::PlaceBody(float above)
{
    _body->GetTransform().SetLocalPosition({0, _height + above});
}

void WorldMapTile::Update()
{
    constexpr float Quickness = 1.6f, Unlike = 5; // radians a second, and from unit to unit
    // The phase depends on the place, so that neighbours don't swing in step: one unit apart means
    // 5 radians. A full swing takes about 3.9 seconds.
    if (_swing > 0)
        _picture->GetTransform().SetLocalPosition(
            {0, _swing * std::sin(float(Time::Real.Now) * Quickness + Position().X * Unlike)});
}

Routine WorldMapTile::Fall()
{
    struct Drop
    {
        float Height, Gravity; // units, units / second²
    };
    constexpr Drop Land = {0.26f, 22}, Tower = {1.2f, 14};
    const Drop drop = _structure ? Tower : Land;
    const Ref<Object> part = _structure ? &_structure->GetObject() : _body.Get();
    const Vec2 rest = part->GetTransform().LocalPosition();
    // A ripple sets the body's position each frame as well, and would pull against the fall.
    StopRoutine(_moving);
    float speed = 0;
    // The part may be destroyed between two frames, hence the test in each round. A tower falls
    // for about 0.41 seconds, land for about 0.15.
    for (float above = drop.Height; above > 0 && part; above -= speed * Time::Real.Delta)
    {
        part->GetTransform().SetLocalPosition(rest + Vec2{0, above});
        co_await NextFrame();
        speed += drop.Gravity * Time::Real.Delta;
    }
    if (!part)
        co_return;
    part->GetTransform().SetLocalPosition(rest);
    // Not awaited: whoever awaits the fall goes on at the impact, while this still swings.
    StartRoutine(Coroutine_Settle(part));
}

// Pressed flat, it swings back into its shape.
Routine WorldMapTile::Coroutine_Settle(Ref<Object> part)
{
    constexpr float Flat = 0.2f, Seconds = 0.3f, Swing = 7.85f;
    for (Passage way(Time::Real, Seconds); part && way.GoesOn(); co_await NextFrame())
    {
        // At the start the height is 0.8 and the width 1.1; at 0.4 of the time they are 1.12 and
        // 0.94. The last factor lets it fade out.
        const float pressed = Flat * std::cos(way * Swing) * (1 - way);
        part->GetTransform().SetLocalScale({1 + pressed / 2, 1 - pressed});
    }
}

void WorldMapTile::Ripple(float delay, float depth)
{
    StopRoutine(_moving);
    _moving = StartRoutine(Coroutine_Ripple(delay, depth));
}

// Goes down when the wave comes, and more slowly back.
Routine WorldMapTile::Coroutine_Ripple(float delay, float depth)
{
    co_await RealSeconds(delay);
    // The root puts the lowest point at a quarter of the time: 0.09 seconds down, 0.27 back.
    for (Passage way(Time::Real, 0.36f); way.GoesOn(); co_await NextFrame())
        PlaceBody(-depth * std::sin(std::sqrt(way) * std::numbers::pi_v<float>));
}
