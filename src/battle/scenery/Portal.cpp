/*
 * Sets up a portal by its size and its tileset, then turns its flames and lets them flicker in
 * each frame. Pictures that the tileset does not name stay as they were.
 */
#include "battle/scenery/Portal.h"

#include "data/stages/TilesetData.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Portal, VisualObject, _ground, _flames, _flameSpinSpeed);

namespace
{
struct FlameLook
{
    float Speed; // share of the first one's
    float LeastAlpha, MostAlpha;
};
constexpr FlameLook Flames[] = {FlameLook{1, 1, 1},  {0.75f, 0.5f, 0.7f}, {0.5f, 0.7f, 0.8f},
                                {0.25f, 0.7f, 0.8f}, {0.1f, 0.8f, 0.9f},  {0.07f, 0.7f, 0.9f}};
} // namespace

// A portal covers one, four or nine tiles.
void Portal::Init(const Tile& tile, const FieldGrid::PortalState& state)
{
    constexpr std::array Scales = {0.42f, 0.72f, 1.f};
    // The size is the length of a side and must be 1, 2 or 3: a portal of 2 by 2 tiles gets 0.72.
    const float scale = Scales[static_cast<std::size_t>(state.Size - 1)];
    SetPosition(tile.Position() + state.Offset);
    GetTransform().SetLocalScale(scale);

    // Its stone is that of the place.
    const auto& pictures = tile.RealTileset().PortalTiles;
    if (const std::string* arch = pictures.Find("arch"))
        MainSprite()->SetSprite(*arch);
    if (const std::string* ground = pictures.Find("ground"); ground && _ground)
        _ground->SetSprite(*ground);
}

void Portal::Update()
{
    // The shorter list sets the end, so flames beyond the table stand still.
    for (std::size_t i = 0; i < _flames.size() && i < std::size(Flames); ++i)
        if (Sprite* flame = _flames[i].Get())
        {
            // At 120 degrees a second the second flame makes 0.75 * 120 = 90. The first has equal
            // limits for its alpha and so does not flicker.
            const auto [speed, least, most] = Flames[i];
            Transform& transform = flame->GetTransform();
            transform.SetLocalRotation(transform.LocalRotation() +
                                       speed * _flameSpinSpeed * Time::Game.Delta);
            flame->SetAlpha(Looks::Random().Range(least, most));
        }
}
