/*
 * Draws each glyph once, keeps it in a texture page and answers where it lies. Find looks the
 * glyph up in Packed; a new one is drawn by its FontFace, and Pack copies it to the last page, at
 * a spot that FindRoom chooses. Pages and Packed must be emptied together, since places refer to
 * pages by number. That happens only at the first Find of a frame, so a place must not be kept for
 * a later one.
 */
#include "engine/text/GlyphAtlas.h"

#include "engine/render/gpu/Texture.h"
#include "engine/scene/Time.h"

#include <cmath>
#include <memory>
#include <unordered_map>
#include <utility>

namespace
{
// Not a hard limit: a frame may fill more pages, and the first Find of a later frame then clears
// them all.
constexpr int MostPages = 12; // some thousand letters each
constexpr int Margin = 1;     // texels between letters, so that none shows at another's edge
constexpr float MostPixelsPerEm = 240;

// Letters stand side by side on shelves as high as the first of them.
struct Shelf
{
    int Row, Height, End;
};

// Begins white with a coverage of 0 in the lowest byte; Pack fills in that byte. Top is the row
// where the next shelf will begin.
struct Page
{
    Texture Picture{Pixels(GlyphAtlas::PageSize, GlyphAtlas::PageSize, 0xFFFFFF00)};
    std::vector<Shelf> Shelves;
    int Top = Margin;
};

// Size and rim are whole numbers, in 64ths and 16ths of a pixel, so equal glyphs compare equal.
// The greatest size, 240 * 64 = 15360, fits into 16 bits.
struct Key
{
    const FontFace* Face;
    std::uint32_t Index;
    std::uint16_t Size, Rim;
    std::uint8_t Shift, Part;
    bool operator==(const Key&) const = default;
};
struct HashOfKey
{
    std::size_t operator()(const Key& key) const
    {
        const std::uint64_t rest = std::uint64_t{key.Size} << 32 ^ std::uint64_t{key.Rim} << 48 ^
                                   key.Shift << 28 ^ key.Part << 26 ^ key.Index;
        // The product is mixed best in its upper bits, so they are moved down. Keys with the same
        // hash are still told apart by ==.
        return (rest ^ reinterpret_cast<std::uintptr_t>(key.Face) << 7) * 0x9E3779B97F4A7C15u >> 16;
    }
};

std::vector<std::unique_ptr<Page>> Pages;
std::unordered_map<Key, GlyphAtlas::Place, HashOfKey> Packed;
long LastFrame = 0;

// Takes the lowest shelf that fits without much waste: a height of 20 accepts shelves from 20 to
// 20 + 5 + 2 = 27. Otherwise it opens a new shelf. When it returns false, nothing has changed.
bool FindRoom(Page& page, int width, int height, GlyphAtlas::Place& place)
{
    Shelf* best = nullptr;
    for (Shelf& shelf : page.Shelves)
        if (shelf.Height >= height && shelf.Height <= height + height / 4 + 2 &&
            shelf.End + width + Margin <= GlyphAtlas::PageSize &&
            (!best || shelf.Height < best->Height))
            best = &shelf;
    if (!best)
    {
        if (page.Top + height + Margin > GlyphAtlas::PageSize)
            return false;
        best = &page.Shelves.emplace_back(Shelf{page.Top, height, Margin});
        page.Top += height + Margin;
    }
    place.Column = best->End;
    place.Row = best->Row;
    best->End += width + Margin;
    return true;
}

GlyphAtlas::Place Pack(const GlyphPicture& picture)
{
    GlyphAtlas::Place place;
    // Empty or oversized pictures keep Page at -1 and take no room.
    if (picture.Width == 0 || picture.Height == 0 ||
        std::max(picture.Width, picture.Height) > GlyphAtlas::PageSize - 2 * Margin)
        return place;
    if (Pages.empty() || !FindRoom(*Pages.back(), picture.Width, picture.Height, place))
    {
        Pages.push_back(std::make_unique<Page>());
        // Cannot fail on a new page: at most 1022 texels plus a margin on both sides make 1024.
        FindRoom(*Pages.back(), picture.Width, picture.Height, place);
    }
    place.Page = static_cast<int>(Pages.size()) - 1;
    place.Width = picture.Width;
    place.Height = picture.Height;
    place.Left = picture.Left;
    place.Bottom = picture.Bottom;

    Pixels pixels(picture.Width, picture.Height);
    // Texture rows count from the bottom: of 10 rows, row 0 goes to 9.
    for (int row = 0; row < picture.Height; ++row) // the picture begins at the top
        for (int column = 0; column < picture.Width; ++column)
            pixels[{column, picture.Height - 1 - row}] =
                0xFFFFFF00 |
                picture.Coverage[static_cast<std::size_t>(row * picture.Width + column)];
    Pages.back()->Picture.Replace(pixels, {place.Column, place.Row});
    return place;
}
} // namespace

float GlyphAtlas::NearestSize(float pixelsPerEm)
{
    // Coarser steps for larger letters mean fewer pictures: 13.1 becomes 13, 41.3 becomes 41.5,
    // and 101.5 becomes 102.
    const float step = pixelsPerEm < 40 ? 0.25f : pixelsPerEm < 80 ? 0.5f : 2;
    return std::clamp(std::round(pixelsPerEm / step) * step, 1.f, MostPixelsPerEm);
}

GlyphAtlas::Place GlyphAtlas::Find(const Glyph& glyph)
{
    // The exchange notes the current frame in any case, so later calls in it never clear places
    // already given out.
    if (std::exchange(LastFrame, Time::Frame) != Time::Frame && Pages.size() > MostPages)
    {
        Pages.clear();
        Packed.clear();
    }
    const Key key{glyph.Face,
                  glyph.Index,
                  static_cast<std::uint16_t>(std::lround(glyph.PixelsPerEm * 64)),
                  static_cast<std::uint16_t>(std::lround(glyph.Rim * 16)),
                  static_cast<std::uint8_t>(glyph.Shift),
                  static_cast<std::uint8_t>(glyph.Part)};
    const auto known = Packed.find(key);
    if (known != Packed.end())
        return known->second;
    const float shift = static_cast<float>(glyph.Shift) / Shifts;
    // Draws with the rounded rim, so the picture suits every glyph that shares the key.
    const Place place =
        Pack(glyph.Face->Draw(glyph.Index, glyph.PixelsPerEm, shift, glyph.Part, key.Rim / 16.f));
    // Empty places are kept as well, so a space is not drawn again each time.
    return Packed[key] = place;
}

// Takes the Page of a place from this frame, and not -1, which stands for no picture.
const Texture& GlyphAtlas::PageAt(int page)
{
    return Pages[static_cast<std::size_t>(page)]->Picture;
}
