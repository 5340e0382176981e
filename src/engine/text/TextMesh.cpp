/*
 * Sets a text into a layout of glyphs and draws that layout as textured quads. Changing the text
 * or the style merely marks the layout as stale; Commit builds it anew, by way of the virtual
 * steps, when it is next drawn or measured. Draw then fills in one Pen and goes over the same
 * layout for shadow, outline and fill, with the icons last. Typing leaves the layout alone: it
 * limits by the clock how many of its letters are drawn.
 */
#include "engine/text/TextMesh.h"

#include "engine/scene/Template.h"
#include "engine/text/GlyphAtlas.h"

#include <cmath>

COMPONENT(TextMesh, Renderer, _text, _style, _outline, _shadow);

namespace
{
constexpr Vec2 ShakeOfLevel{0.1f, 0.25f}; // base pixels
constexpr double ShakesPerSecond = 24;
constexpr Color OutlineColor = Color::FromBytes(0x15101CFF);
constexpr Color ShadowColor = Color::FromBytes(0x15101C99);

// The same for the same letter at the same time, and different for all others; -1 to 1.
float Jitter(std::uint32_t letter, std::uint32_t time)
{
    // Shifts bind tighter than ^, so these steps fold high bits into low ones. Unsigned products
    // wrap by definition, which the mixing relies on.
    std::uint32_t mixed = letter * 0x9E3779B9u ^ time * 0x85EBCA6Bu;
    mixed = (mixed ^ mixed >> 15) * 0x2C1B3C6Du;
    mixed = (mixed ^ mixed >> 12) * 0x297A2D39u;
    // The low 16 bits are 0 to 65535: 0 becomes -1, and 65535 / 32767.5 - 1 becomes 1.
    return static_cast<float>((mixed ^ mixed >> 15) & 0xFFFF) / 32767.5f - 1;
}
} // namespace

// Where base pixels of the layout lie among the pixels of the picture that is drawn.
struct TextMesh::Pen
{
    Canvas& Drawn;
    Affine ToWorld, ToPixels;
    Affine PixelsToWorld;
    bool IsUpright; // then each letter is put on whole pixels
    int Letters;
};

void TextMesh::Awake() { Commit(); }

void TextMesh::SetText(std::string text)
{
    // The same text keeps its layout. A new one does not restart typing, since _typingSince stays;
    // call Type for that.
    if (text == _text)
        return;
    _text = std::move(text);
    _isBuilt = false;
}

void TextMesh::Commit()
{
    if (_isBuilt)
        return;
    _isBuilt = true; // steps may ask for measures
    // The first commit goes to Init, later ones straight to Build. A kind that overrides Init has
    // to call Build itself to get a layout. If a step sets another text, the flag is cleared again
    // and the next commit builds once more.
    if (std::exchange(_isInitialized, true))
        Build();
    else
        Init();
    PostUpdateText();
}

void TextMesh::Build()
{
    std::string formatted;
    FormatText(formatted, _text);
    PrepareTextMeshForBuild(formatted);
    // The style is read after the preparing step, so what that step changes in it counts for this
    // layout already.
    _layout = TextLayout(formatted, _style);
}

TextLayout TextMesh::Measure(const std::string& text)
{
    // Leaves _layout and _isBuilt as they are, so other texts can be measured without disturbing
    // what is drawn.
    std::string formatted;
    FormatText(formatted, text);
    return TextLayout(formatted, _style);
}

void TextMesh::Type(float lettersPerSecond)
{
    _typingSince = Time::Real.Now;
    _lettersPerSecond = lettersPerSecond;
}

int TextMesh::ShownLetters() const
{
    // Counts the letters of the layout as last built; Draw commits before it asks.
    const int all = _layout.LetterCount();
    // At 60 letters per second, half a second shows 30. The comparison is made in double before
    // the cast, so a start long ago can't overflow the int.
    const double shown = (Time::Real.Now - _typingSince) * _lettersPerSecond;
    return _lettersPerSecond > 0 && shown < all ? static_cast<int>(shown) : all;
}

bool TextMesh::IsTyping() const
{
    return _lettersPerSecond > 0 && ShownLetters() < _layout.LetterCount();
}

Rect TextMesh::LocalBounds() const
{
    const_cast<TextMesh*>(this)->Commit(); // measures belong to the text as it was set
    const Rect bounds = _layout.Bounds();
    return {bounds.Min / PixelsPerUnit, bounds.Max / PixelsPerUnit};
}

void TextMesh::Draw(Canvas& canvas)
{
    Commit();
    const float unit = 1 / PixelsPerUnit;
    // The factor on the right works first: base pixels become units, and then the object's matrix
    // takes them into the world.
    const Affine toWorld = GetTransform().Matrix() * Affine{{unit, 0}, {0, unit}, {}};
    const Affine toPixels = canvas.ToPixels() * toWorld;
    const float size = toPixels.X.X;
    // Upright means neither turned, slanted nor mirrored, and scaled alike on both axes. At 3
    // pixels per base pixel the slant must stay below 0.0003 and the difference in height below
    // 0.015. Everything else takes the free path in DrawLetters.
    const bool isUpright = size > 0 && std::abs(toPixels.X.Y) < size * 1e-4f &&
                           std::abs(toPixels.Y.X) < size * 1e-4f &&
                           std::abs(toPixels.Y.Y - size) < size * 0.005f;
    const Pen pen{canvas,    toWorld,       toPixels, canvas.ToPixels().Inverse(),
                  isUpright, ShownLetters()};
    if (toPixels.Area() == 0)
        return;

    // Each part is drawn for the whole text before the next one, so the outline of a letter
    // doesn't cover the fill of its neighbour.
    if (_shadow != Vec2{})
        DrawLetters(pen, GlyphFace::Shadow);
    if (_outline > 0)
        DrawLetters(pen, GlyphFace::Outline);
    DrawLetters(pen, GlyphFace::Fill);
    DrawIcons(pen);
}

Vec2 TextMesh::Shake(const TextLayout::Glyph& glyph) const
{
    if (!glyph.Shaking)
        return {};
    const auto time = static_cast<std::uint32_t>(Time::Real.Now * ShakesPerSecond);
    // Two seeds for a letter, 2n and 2n + 1, move it along x and y independently. They depend on
    // nothing but letter and tick, so its shadow, outline and fill shake together.
    const auto letter = static_cast<std::uint32_t>(glyph.Letter) * 2;
    return Vec2{Jitter(letter, time), Jitter(letter + 1, time)} * ShakeOfLevel *
           static_cast<float>(glyph.Shaking);
}

void TextMesh::DrawLetters(const Pen& pen, GlyphFace part)
{
    const float pixels = pen.ToPixels.Y.Length(); // of a base pixel
    const Color base = GetColor();
    const Texture* page = nullptr;
    for (const TextLayout::Glyph& glyph : _layout.Glyphs())
    {
        // Leaving the loop here relies on the glyphs standing in the order of their letters.
        if (glyph.Letter >= pen.Letters)
            break;
        Vec2 place = glyph.Place + Shake(glyph);
        if (part == GlyphFace::Shadow)
            place += _shadow;

        GlyphAtlas::Glyph wanted{glyph.Face, glyph.Index,
                                 GlyphAtlas::NearestSize(glyph.Em.Y * pixels)};
        wanted.Part = part;
        // The shadow gets the rim too, so that it is as wide as the outlined letter that casts it.
        wanted.Rim = part == GlyphFace::Fill ? 0 : _outline * pixels;
        Vec2 at = pen.ToPixels.Apply(place);
        if (pen.IsUpright)
        {
            // Rounding to a shift comes before the split, so that it can carry over to the next
            // pixel. With four shifts, 10.6 gives 42, which is pixel 10 and shift 2; 10.9 gives
            // 44, which is pixel 11 and shift 0.
            const float quarters = std::round(at.X * GlyphAtlas::Shifts);
            at.X = std::floor(quarters / GlyphAtlas::Shifts);
            at.Y = std::round(at.Y);
            wanted.Shift = static_cast<int>(quarters - at.X * GlyphAtlas::Shifts);
        }
        const GlyphAtlas::Place drawn = GlyphAtlas::Find(wanted);
        if (drawn.Page < 0)
            continue;
        const Texture& texture = GlyphAtlas::PageAt(drawn.Page);
        // The page is bound when it changes, and for the first glyph of a part, as the pointer
        // starts out null.
        if (page != &texture)
            Use(pen.Drawn, *(page = &texture));

        // The letter's rectangle, from the pen, in pixels of its picture.
        const Vec2 low{static_cast<float>(drawn.Left), static_cast<float>(drawn.Bottom)};
        const Vec2 high =
            low + Vec2{static_cast<float>(drawn.Width), static_cast<float>(drawn.Height)};
        Canvas::Corners corners = {low, {high.X, low.Y}, high, {low.X, high.Y}};
        const float em = wanted.PixelsPerEm;
        // Upright corners are laid out in whole pixels and taken back to the world, so the picture
        // isn't resampled. Others are scaled from the picture's size to the layout's: at 32 pixels
        // per em and an em of 8, a corner at 16 lies 4 base pixels from the pen.
        for (Vec2& corner : corners)
            corner = pen.IsUpright ? pen.PixelsToWorld.Apply(at + corner)
                                   : pen.ToWorld.Apply(place + corner * (glyph.Em / em));

        const float texel = 1.f / GlyphAtlas::PageSize;
        const Vec2 from =
            Vec2{static_cast<float>(drawn.Column), static_cast<float>(drawn.Row)} * texel;
        const Vec2 to = from + (high - low) * texel;

        Color top = base, bottom = base;
        if (part != GlyphFace::Fill)
            top = bottom =
                (part == GlyphFace::Outline ? OutlineColor : ShadowColor) * Color{1, 1, 1, base.A};
        else if (glyph.Shown.IsOwn)
        {
            const auto colorAt = [&](float pixel) {
                // The height as a share of that of capitals: pixel 24 of 32 per em, with an em of
                // 8 and capitals of 6, gives 1, the top colour. What hangs below the baseline is
                // clamped to the bottom colour. Of the mesh's own colour just the alpha counts
                // here.
                const float height = pixel / em * glyph.Em.Y / glyph.Capitals;
                return Lerp(glyph.Shown.Bottom, glyph.Shown.Top, std::clamp(height, 0.f, 1.f)) *
                       Color{1, 1, 1, base.A};
            };
            top = colorAt(high.Y);
            bottom = colorAt(low.Y);
        }
        pen.Drawn.AddQuad(corners, {from, {to.X, from.Y}, to, {from.X, to.Y}},
                          {bottom, bottom, top, top});
    }
}

// As large as fits into its place, whatever its shape is.
void TextMesh::DrawIcons(const Pen& pen) const
{
    for (const TextLayout::Icon& icon : _layout.Icons())
    {
        const SerializedSprite shown = Fonts::Icon(icon.Number);
        if (icon.Letter >= pen.Letters || !shown.IsNonEmpty())
            continue;
        const SpriteFrame& frame = shown.Frame();
        const Vec2 room = icon.Place.Size(), size = frame.FullPlace.Size();
        // A sprite of 24 × 16 in a room of 12 × 12 gets min(0.5, 0.75) = 0.5 and is drawn 12 × 8,
        // in the middle. FullPlace is what is fitted, though the quad covers Place.
        const float scale = std::min(room.X / size.X, room.Y / size.Y);
        const Affine fitted{
            {scale, 0}, {0, scale}, icon.Place.Centre() - frame.FullPlace.Centre() * scale};
        Use(pen.Drawn, *frame.Page);
        pen.Drawn.AddQuad(pen.ToWorld * fitted, frame.Place, frame.Uv,
                          icon.Tint * Color{1, 1, 1, Alpha()});
    }
}
