/*
 * Draws a trap or consumable over a tile, together with the area it would reach there. The Show
 * overloads go through ShowTile, which clears what was drawn before, moves the root to the tile
 * and colours its frame; then they add the ghost, if nothing stands there yet, and either a ring
 * or rectangles. For traps, tiles that can't be aimed at are shaded. The parts are placed relative
 * to the root, which Update keeps on its tile, so the drawing follows a tile that moves.
 */
#include "ui/battle/field/TrapPreviewRange.h"

#include "battle/grid/Field.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "data/traps/TrapData.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/scene/Time.h"
#include "engine/sprites/shapes/SizedSprite.h"

#include <algorithm>
#include <cmath>

COMPONENT(TrapPreviewRange, Component, _ghost, _frame, _ranges, _flights, _ring, _flag);

static constexpr float Solidity = 0.6f; // of what doesn't stand there yet

// Machines are drawn anew for each side.
SerializedSprite TrapPreviewRange::Picture(const TrapData& trap, Facing facing)
{
    Collection& pictures = Collection::Get("InGame");
    const auto dot = trap.PreviewSprite.find('.');
    if (facing != Facing::Down && facing != Facing::None && dot != std::string::npos)
        if (const int turned = pictures.IdOf(Format("{0}@{1}{2}", trap.PreviewSprite.substr(0, dot),
                                                    360 - 90 * static_cast<int>(facing),
                                                    trap.PreviewSprite.substr(dot)));
            turned >= 0)
            return {pictures, turned};
    return {pictures, trap.PreviewSprite};
}

// It flickers like something that isn't quite there.
void TrapPreviewRange::Update()
{
    constexpr double Tempo = 8; // a second
    constexpr float Depth = 0.2f, Unrest = 0.04f;
    const auto wave = static_cast<float>(std::sin(Time::Real.Now * Tempo));
    // The alpha swings between 0.4 and 0.8, with up to 0.04 on top, and replaces the one that Show
    // gave with the colour.
    _ghost->SetAlpha(Solidity + Depth * wave + Looks::Random().Range(0, Unrest));
    if (_tile)
        GetTransform().SetLocalPosition(_tile->Position());
}

void TrapPreviewRange::Show(const SerializedSprite& picture, const TileBase& tile, Answer answer)
{
    ShowTile(tile, answer);
    _ghost->GetObject().SetActive(true);
    _ghost->SetSprite(picture);
    // A trap that waits for gold is as red as one that doesn't fit; Careful leaves the ghost white
    // and shows in the frame alone.
    _ghost->SetColor(answer == Answer::No || answer == Answer::NotYet
                         ? Color{1, 0.45f, 0.4f, Solidity}
                         : Color{1, 1, 1, Solidity});
}

void TrapPreviewRange::Show(const TrapData& trap, const TileBase& tile,
                            const std::vector<Facing>& turns, std::optional<Facing> chosen,
                            Answer answer)
{
    const bool isTurned = trap.UseDirection && !turns.empty();
    // A trap that can't turn here is asked with None; this also keeps an empty list from min,
    // which may not get one.
    const Facing seen = !isTurned ? Facing::None
                        : chosen  ? *chosen
                                  : std::ranges::min(turns); // down, where it can
    Show(Picture(trap, seen), tile, answer);
    const Trap* asked = Template::Get<Trap>(Format("Trap_{0}", trap.Type));
    if (!asked || answer == Answer::No)
        return;
    if (asked->Reach() > 0)
        return ShowRing(asked->Reach());
    constexpr float Bright = 1, Faint = 0.45f;
    std::size_t index = 0;
    // Each turn uses the sprite of its index. With Left chosen out of four, Left is drawn at 1 and
    // the other three at 0.45; with none chosen they are equally bright.
    for (Facing facing : isTurned ? turns : std::vector{Facing::None})
    {
        const TrapRange range = asked->RangeAt(tile, facing);
        ShowRange(index++, tile.Position(), range, !chosen || chosen == facing ? Bright : Faint);
        ShadeHidden(*asked, tile, range);
    }
}

void TrapPreviewRange::Show(const ConsumableTrap& asked, const SerializedSprite& picture,
                            const TileBase& tile, Answer answer)
{
    Show(picture, tile, answer);
    if (answer == Answer::No)
        return;
    if (asked.Reach() > 0)
        return ShowRing(asked.Reach());
    ShowRange(0, tile.Position(), asked.RangeAt(tile, Facing::None), 1);
}

void TrapPreviewRange::Show(const Trap& standing)
{
    ShowTile(standing.ParentTile());
    if (standing.Reach() > 0)
        return ShowRing(standing.Reach());
    ShowRange(0, standing.Position(), standing.Range(), 1);
    ShadeHidden(standing, standing.ParentTile(), standing.Range());
    const std::optional<Vec2> rally = standing.RallyPoint();
    _flag->SetActive(rally.has_value());
    // The root stands on the tile, so the flag gets the difference: a rally point at (2, 1.5) for
    // a tile at (1.5, 1.5) puts it at (0.5, 0).
    if (rally)
        _flag->GetTransform().SetLocalPosition(*rally - standing.ParentTile().Position());
}

void TrapPreviewRange::ShowTile(const TileBase& tile, Answer answer)
{
    HideRanges();
    GetObject().SetActive(true);
    _ghost->GetObject().SetActive(false);
    _tile = &tile;
    GetTransform().SetLocalPosition(tile.Position());
    _frame->GetComponent<Renderer>()->SetColor(answer == Answer::Yes ? Color{1, 1, 1, 1}
                                               : answer == Answer::Careful
                                                   ? Color{1, 0.75f, 0.2f, 1}
                                                   : Color{1, 0.35f, 0.3f, 1});
}

// What lies below the root keeps its own state; the next ShowTile clears it.
void TrapPreviewRange::Hide() { GetObject().SetActive(false); }

void TrapPreviewRange::HideRanges()
{
    for (const auto* shown : {&_ranges, &_flights})
        for (const Ref<SizedSprite>& range : *shown)
            range->GetObject().SetActive(false);
    for (const Ref<Object>& shade : _shades)
        shade->SetActive(false);
    _ring->GetObject().SetActive(false);
    _flag->SetActive(false);
}

void TrapPreviewRange::ShowRing(float reach)
{
    constexpr float PicturedReach = 0.36f; // units
    _ring->GetObject().SetActive(true);
    // The ring's picture reaches 0.36 at scale 1, so a reach of 0.9 gives a scale of 2.5.
    _ring->SetScale(reach / PicturedReach);
}

// One that covers no more than the trap's own tile tells nothing.
static bool TellsNothing(const Rect& range)
{
    constexpr float OwnTile = 0.36f; // units
    // Size alone doesn't decide: a tile-sized area one tile ahead has its centre 0.36 away, more
    // than the 0.09 allowed, and is shown.
    return range.Size().X <= OwnTile && range.Size().Y <= OwnTile &&
           range.Centre().Length() < OwnTile / 4;
}

// Bright is where somebody sets it off, faint where he flies.
void TrapPreviewRange::ShowRange(std::size_t index, Vec2 centre, const TrapRange& range,
                                 float alpha)
{
    constexpr float OfFlight = 0.4f;
    const auto show = [&](const std::vector<Ref<SizedSprite>>& sprites, const Rect& area,
                          float strength) {
        if (index >= sprites.size() || TellsNothing(area))
            return;
        SizedSprite& shown = *sprites[index];
        shown.GetObject().SetActive(true);
        shown.SetSize(area.Size() * PixelsPerUnit);
        // The area is relative to the trap and the sprite to the root, so the place on the field
        // is worked out first and the root's taken off.
        shown.GetTransform().SetLocalPosition(centre + area.Centre() -
                                              GetTransform().LocalPosition());
        shown.SetAlpha(strength);
    };
    show(_ranges, range.Sight, alpha);
    // Flight keeps its share when the way is a faint one: 0.45 becomes 0.18.
    show(_flights, range.Flight, alpha * OfFlight);
}

// Where one could stand within its range, and yet isn't aimed at. Of hidden places it tells
// nothing.
void TrapPreviewRange::ShadeHidden(const Trap& trap, const TileBase& tile, const TrapRange& range)
{
    std::size_t count = 0;
    const Rect area = range.Sight.Moved(tile.Position());
    const Field& field = *Field::Instance();
    for (const Tile* near : field.Tiles())
    {
        // A tile gets a shade when its position lies in sight, units can pass it, no fake wall
        // covers it and the trap can't aim at it.
        if (!area.Contains(near->Position()) || !near->IsUnitPassable(true) ||
            field.IsCoveredWithFakeWall(near->GetCell()) ||
            trap.CanAim(tile.Position(), near->Position()))
            continue;
        // A shade is spawned when the kept ones run out; HideRanges just turns them off for later
        // use.
        if (count == _shades.size())
            _shades.emplace_back(&Spawn<Renderer>("RangeShade", GetObject())->GetObject());
        Object& shade = *_shades[count++];
        shade.SetActive(true);
        shade.GetTransform().SetLocalPosition(near->Position() - tile.Position());
    }
}
