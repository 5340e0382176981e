/*
 * Dresses a gate in the pictures of its tile's tileset and brings it to life. Init stores the
 * length and the turn, on which the place of the light and the way of the phantoms depend. Start
 * then launches a routine for the flickering light and one for the phantoms, each only if the gate
 * has that part.
 */
#include "battle/scenery/Gate.h"

#include "battle/control/Battle.h"
#include "battle/grid/Tile.h"
#include "battle/lighting/FieldLight.h"
#include "data/stages/TilesetData.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Sprite.h"

COMPONENT(Gate, VisualObject, _entranceSprite, _lightSprite, _light, _phantom);

using GameConstants::TileSize;

Vec2 Gate::Along(float tiles) const
{
    return Vec2{tiles * TileSize, 0}.Turned(static_cast<float>(_quarterTurns) * 90);
}

void Gate::Init(const Tile& tile, int length, int quarterTurns)
{
    _gateSize = length;
    _quarterTurns = quarterTurns;
    SetPosition(tile.Position());

    // Prefers a picture drawn for this turn: with one quarter turn it tries the name with "@90"
    // first, then the plain name. An empty name hides the sprite.
    const auto show = [&](Sprite& sprite, const std::string& name) {
        const std::string turned = name + "@" + std::to_string(quarterTurns * 90);
        sprite.SetEnabled(!name.empty());
        if (!name.empty())
            sprite.SetSprite(sprite.Has(turned) ? turned : name);
    };
    const TilesetData& tileset = tile.RealTileset();
    show(*MainSprite(), tileset.GetGateTileName(length, Looks::Random()));
    if (_entranceSprite)
        show(*_entranceSprite, tileset.GetEntranceTileName(length, Looks::Random()));
    if (auto* light = _light ? _light->GetComponent<FieldLight>() : nullptr)
        light->SetColor(tileset.Torchlight);
    // Half of the distance between the first and the last tile: 1 tile for a length of 3, 0.5 for
    // a length of 2.
    const Vec2 middle = Along(static_cast<float>(length - 1) / 2);
    for (Object* glow : {_light.Get(), _lightSprite ? &_lightSprite->GetObject() : nullptr})
        if (glow)
            glow->GetTransform().SetLocalPosition(middle);
}

void Gate::Start()
{
    if (_lightSprite)
        StartRoutine(Coroutine_Bling());
    if (_phantom)
        StartRoutine(Coroutine_SpawnPhantoms());
}

// Swings of ever new strength and speed.
Routine Gate::Coroutine_Bling()
{
    float time = 0, frequency = 1, magnitude = 1, last = 0;
    for (;; co_await NextFrame())
    {
        // The frequency scales each step and not the whole time, so a new one does not make the
        // sine jump.
        time += Time::Game.Delta * frequency;
        const float value = magnitude * std::sin(time);
        // New values are drawn only where the swing passes zero, since there a change of magnitude
        // cannot be seen. The starting magnitude of 1 is thus gone after the first frame that
        // moves.
        if ((value > 0 && last <= 0) || (value < 0 && last >= 0))
        {
            magnitude = Looks::Random().Range(0.1f, 0.2f);
            frequency = Looks::Random().Range(1, 6);
        }
        last = value;
        _lightSprite->SetAlpha(value + 0.8f + Looks::Random().Range(0, 0.03f));
    }
}

Routine Gate::Coroutine_SpawnPhantoms()
{
    constexpr double Interval = 0.3; // seconds
    // Ends as soon as the battle's clock runs. Phantoms that are already out fade in their own
    // routines.
    while (Battle::Instance() && Time::Battle.Now == 0)
    {
        SpawnOnePhantom();
        co_await GameSeconds(Interval);
    }
}

void Gate::SpawnOnePhantom()
{
    constexpr float Overhang = 0.08f / TileSize; // tiles
    const auto* sprite = _phantom->GetComponent<Sprite>();
    Sprite* ghost = sprite ? Template::Copy(*sprite, GetObject()) : nullptr;
    if (!ghost)
        return;
    ghost->GetObject().SetActive(true);
    // With a length of 3 the place lies between the centres of the first and the last tile, or up
    // to 0.08 units beyond; Along turns tiles back into units.
    ghost->GetTransform().Move(
        Along(Looks::Random().Range(-Overhang, static_cast<float>(_gateSize - 1) + Overhang)));
    StartRoutine(Coroutine_PhantomDriftAndFade(&ghost->GetObject()));
}

Routine Gate::Coroutine_PhantomDriftAndFade(Ref<Object> ghost)
{
    static const ShaderInput TintColor("_TintColor");
    constexpr Color Shade = Color::FromBytes(0x2A1B45FF);
    constexpr float Opacity = 0.8f, Gone = 0.02f;
    const Vec2 out = Vec2{0, -1}.Turned(static_cast<float>(_quarterTurns) * 90);
    ghost->GetComponent<Sprite>()->SetFlippedX(out.X < -0.5f); // it looks where it goes
    float speed = Looks::Random().Range(0.4f, 0.5f);           // units a second
    const float deceleration = Looks::Random().Range(0.2f, 0.25f);
    const float duration = Looks::Random().Range(1.1f, 1.6f); // seconds
    // The reference is tested anew after each frame, so the routine ends once the ghost is gone,
    // by the Destroy below or otherwise.
    for (float elapsed = 0; ghost; co_await NextFrame())
    {
        const float seconds = Time::Game.Delta;
        elapsed += seconds;
        ghost->GetTransform().Move(out * (speed * seconds));
        speed = std::max(speed - seconds * deceleration, 0.f);
        // Falls from 0.8 and reaches Gone after 78 percent of the duration: with 1.6 seconds,
        // after about 1.25.
        const float alpha = Opacity - std::min(1.f, elapsed / duration);
        ghost->GetComponent<Sprite>()->GetLook().Set(TintColor,
                                                     Shade.WithAlpha(std::max(alpha, 0.f)));
        if (alpha <= Gone)
            ghost->Destroy();
    }
}
