#include "ui/tooltips/MapPreview.h"

#include "data/levels/FieldData.h"
#include "engine/core/Color.h"
#include "engine/core/Random.h"

namespace
{
constexpr Color Black = {0, 0, 0}, Rock = {0.35f, 0.2f, 0.05f}, Find = {0.7f, 0.3f, 0.7f},
                Obelisk = {0.7f, 0.2f, 0.2f}, Thing = {0.3f, 0.7f, 0.3f},
                Platform = {0.3f, 0.5f, 1}, RailStart = {0.1f, 0.5f, 0.1f},
                RailEnd = {0.5f, 0.1f, 0.1f};

Color ColorOf(char tile)
{
    switch (tile)
    {
    case '0':
        return {0.8f, 0.7f, 0.5f};
    case 'A': // where they come in
    case 'B':
    case 'C':
    case 'D':
    case 'E':
    case 'F':
        return {1, 1, 0};
    case '3': // where they want to go
    case '7':
    case '8':
    case '9':
        return {1, 0, 0};
    case '6':
        return {0.5f, 0.5f, 0.5f};
    case '2':
        return {0.1f, 0.1f, 0.1f};
    case '4':
    case '>':
    case '<':
    case '^':
    case 'V':
        return {0.7f, 0.6f, 0.3f};
    case '@':
        return {0.4f, 0.25f, 0.1f};
    case '#':
        return {0.2f, 0.2f, 0.2f};
    default:
        return Rock;
    }
}

// Row 0 is the lowest one, as in the level; the frame lies around it.
class Painting
{
public:
    Painting(int width, int height) : _pixels(width + 2, height + 2, Black.ToBytes()) {}

    void Set(int row, int col, Color color) // what lies beyond the picture isn't seen
    {
        if (const Cell cell = {col + 1, row + 1}; _pixels.Contains(cell))
            _pixels[cell] = color.ToBytes();
    }
    Pixels Take() { return std::move(_pixels); }

private:
    Pixels _pixels;
};

void Paint(Painting& picture, const DecorationData& thing)
{
    if (thing.Type == "Torch" || thing.Type == "UnitGroup" || thing.Type == "FloorDecal")
        return;
    if (thing.Type == "Tomb" || thing.Type == "Vault")
    {
        for (const int down : {0, 1})
            for (const int right : {0, 1})
                picture.Set(thing.Row - down, thing.Col + right, Find);
        return;
    }
    const bool isObelisk = thing.Type == "ThirstingObelisk";
    if (!isObelisk || !thing.BoolProperty)
        picture.Set(thing.Row, thing.Col, isObelisk ? Obelisk : Thing);
}
} // namespace

Pixels MapPreview::Paint(const FieldData& level)
{
    Painting picture(level.Width(), level.Height());
    for (int row = level.Height(); const std::string& tiles : level.Field)
    {
        --row;
        for (int col = 0; const char tile : tiles.substr(0, std::size_t(level.Width())))
            picture.Set(row, col++, ColorOf(tile));
    }
    if (level.Decorations)
        for (const DecorationData& thing : *level.Decorations)
            ::Paint(picture, thing);
    for (const MovingPlatformData& platform : level.MovingPlatformDatas)
        for (int row = platform.Row + platform.Height();
             const std::string& tiles : platform.Terrain)
        {
            --row;
            for (int col = platform.Col; const char tile : tiles)
            {
                if (tile == '1')
                    picture.Set(row, col, platform.CoverObjectsBelow ? Rock : Platform);
                ++col;
            }
        }
    for (const RailData& rail : level.Rails)
    {
        picture.Set(rail.StartRow, rail.StartCol, RailStart);
        picture.Set(rail.EndRow, rail.EndCol, RailEnd);
    }
    return picture.Take();
}

std::shared_ptr<const Texture> MapPreview::Of(const FieldData& level)
{
    return std::make_shared<Texture>(Paint(level), Texture::Filter::Point);
}

std::shared_ptr<const Texture> MapPreview::OfUnknown()
{
    constexpr int Side = 20;
    Random random(Side); // its own: looking at a map changes nothing
    const auto draw = [&](float least, float most) {
        return least + (most - least) * static_cast<float>(random.NextDouble());
    };
    Pixels fog(Side, Side);
    for (std::uint32_t& pixel : fog.Cells())
    {
        const float red = draw(0.2f, 0.35f), green = draw(0, 0.12f), blue = draw(0.25f, 0.45f);
        pixel = Color{red, green, blue}.ToBytes();
    }
    return std::make_shared<Texture>(std::move(fog), Texture::Filter::Point);
}
