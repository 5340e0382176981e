/*
 * Finds an installed font file, measures texts with it and renders its glyphs as coverage
 * pictures. Fontconfig picks the file, HarfBuzz shapes the texts, and FreeType tells which letters
 * exist and draws them. Both libraries open the same file and face number, so an index from Shape
 * can go straight to Draw. The const methods still change what the handles hold (size, glyph slot,
 * buffer, known letters), so calls on one face must not overlap.
 */
#include "engine/text/FontFace.h"

#include "engine/core/Log.h"
#include "engine/text/LineBreaks.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb.h>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include FT_TRUETYPE_TABLES_H

#include <map>
#include <stdexcept>
#include <unordered_map>

// Plain pointers that free nothing by themselves; the destructor of FontFace releases them.
struct FontFace::Handles
{
    FT_Face Face = nullptr;
    hb_font_t* Shaped = nullptr;
    hb_buffer_t* Buffer = nullptr;
    std::unordered_map<char32_t, bool> Known; // whether a letter can be drawn
};

namespace
{
// Started at the first call and never closed, so the faces kept by FontFace::Find can still be
// released when the program ends. A failed start is tried again by the next call.
FT_Library Library()
{
    static const FT_Library library = [] {
        FT_Library made;
        if (FT_Init_FreeType(&made))
            throw std::runtime_error("letters can't be drawn: FreeType does not start");
        return made;
    }();
    return library;
}

struct FontFile
{
    std::string Path;
    int Face = 0;
};

// Asks fontconfig for the nearest upright, scalable font. An empty path means that nothing was
// found, which the constructor of FontFace turns into an error.
FontFile FindFile(const std::string& family, int weight)
{
    FcPattern* wanted = FcPatternCreate();
    const auto* name = reinterpret_cast<const FcChar8*>(family.c_str());
    FcPatternAddString(wanted, FC_FAMILY, name);
    // Fontconfig has a weight scale of its own: 400 becomes 80, and 700 becomes 200.
    FcPatternAddInteger(wanted, FC_WEIGHT, FcWeightFromOpenType(weight));
    FcPatternAddInteger(wanted, FC_SLANT, FC_SLANT_ROMAN);
    FcPatternAddBool(wanted, FC_SCALABLE, FcTrue);
    // Both substitutions have to come before the match, which expects a pattern completed with the
    // configuration's rules and the defaults.
    FcConfigSubstitute(nullptr, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);

    FcResult result;
    FcPattern* found = FcFontMatch(nullptr, wanted, &result);
    FcPatternDestroy(wanted);
    FcChar8* path = nullptr;
    FontFile file;
    if (found && FcPatternGetString(found, FC_FILE, 0, &path) == FcResultMatch)
    {
        // The path belongs to `found`, so it is copied before the pattern is destroyed.
        file.Path = reinterpret_cast<const char*>(path);
        FcPatternGetInteger(found, FC_INDEX, 0, &file.Face);
        bool isFamily = false;
        FcChar8* other = nullptr;
        // A font can carry several family names, so one equal name among them is enough.
        for (int i = 0; FcPatternGetString(found, FC_FAMILY, i, &other) == FcResultMatch; ++i)
            isFamily |= FcStrCmpIgnoreCase(other, name) == 0;
        if (!isFamily)
            LogWarning("[FontFace] the font \"{}\" is not installed, {} stands in for it", family,
                       file.Path);
    }
    if (found)
        FcPatternDestroy(found);
    return file;
}

// Where a letter is whole, with all its neighbours, a rim around it is not needed.
void TakeOutInside(GlyphPicture& rim, const GlyphPicture& letter)
{
    // Places outside the picture count as not whole, so a letter's outermost pixels keep their
    // rim.
    const auto isWhole = [&](int column, int row) {
        return column >= 0 && column < letter.Width && row >= 0 && row < letter.Height &&
               letter.Coverage[row * letter.Width + column] == 255;
    };
    // Rows count from the top, but Bottom is measured from the pen. A rim with Bottom -2 and
    // Height 14 reaches up to 12, a letter with 0 and 10 up to 10, so the letter's row 0 lies on
    // the rim's row 2.
    const int toTop = rim.Bottom + rim.Height - letter.Bottom - letter.Height;
    for (int row = 0; row < letter.Height; ++row)
        for (int column = 0; column < letter.Width; ++column)
        {
            const int x = column + letter.Left - rim.Left, y = row + toTop;
            if (x >= 0 && x < rim.Width && y >= 0 && y < rim.Height && isWhole(column, row) &&
                isWhole(column - 1, row) && isWhole(column + 1, row) && isWhole(column, row - 1) &&
                isWhole(column, row + 1))
                rim.Coverage[y * rim.Width + x] = 0;
        }
}
} // namespace

// Keeps one face for each family and weight until the program ends, so the reference stays good.
// If the constructor throws, the entry stays empty and the next call tries again.
const FontFace& FontFace::Find(const std::string& family, int weight)
{
    static std::map<std::pair<std::string, int>, std::unique_ptr<FontFace>> known;
    auto& face = known[{family, weight}];
    if (!face)
        face.reset(new FontFace(family, weight));
    return *face;
}

FontFace::FontFace(const std::string& family, int weight) : _handles(std::make_unique<Handles>())
{
    const FontFile file = FindFile(family, weight);
    FT_Face& face = _handles->Face;
    if (file.Path.empty() || FT_New_Face(Library(), file.Path.c_str(), file.Face, &face))
        throw std::runtime_error(fmt::format("no font can be opened for \"{}\"", family));

    // Widths come unhinted and in the font's own units, so a text has the same lines at every zoom.
    hb_blob_t* blob = hb_blob_create_from_file(file.Path.c_str());
    hb_face_t* shaped = hb_face_create(blob, static_cast<unsigned>(file.Face));
    // A new HarfBuzz font counts in the face's own units; Shape relies on this when it divides by
    // the units per em.
    _handles->Shaped = hb_font_create(shaped);
    // The font holds on to the face and the face to the blob, so ours can be given up here.
    hb_face_destroy(shaped);
    hb_blob_destroy(blob);
    _handles->Buffer = hb_buffer_create();
    // By default a letter and the marks after it share one cluster number. This level keeps their
    // numbers apart, which Glyph::Letter is taken from.
    hb_buffer_set_cluster_level(_handles->Buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);

    const auto* table = static_cast<TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
    // The capital height exists only from version 2 of this table on, and 0xFFFF marks a missing
    // table. Otherwise the default of 0.7 stays. 1434 of 2048 units would give about 0.7.
    if (table && table->version >= 2 && table->version != 0xFFFF && table->sCapHeight > 0)
        _capitalHeight = static_cast<float>(table->sCapHeight) / face->units_per_EM;
}

FontFace::~FontFace()
{
    hb_buffer_destroy(_handles->Buffer);
    hb_font_destroy(_handles->Shaped);
    FT_Done_Face(_handles->Face);
}

// Some fonts promise signs and leave them empty.
bool FontFace::Has(char32_t character) const
{
    // The answer is worked out once for each letter; a new entry begins as false.
    const auto [known, isNew] = _handles->Known.try_emplace(character);
    if (isNew)
    {
        const FT_Face face = _handles->Face;
        const FT_UInt glyph = FT_Get_Char_Index(face, character);
        // Blank signs have no outline by right, so for them it is enough that the font has a
        // glyph.
        const bool isSeen = !IsSpace(character) && character != SoftHyphen && character != 0xA0 &&
                            character != 0x202F;
        // Glyph 0 stands for a missing letter. Loading without scale needs no size to be set. A
        // glyph without contours counts as missing, and Draw handles outlines only.
        known->second = glyph != 0 && (!isSeen || (!FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) &&
                                                   face->glyph->outline.n_contours > 0));
    }
    return known->second;
}

// Appends to `glyphs` without clearing it. Letter counts from the beginning of the `text` given
// here, and advances and offsets are in ems.
void FontFace::Shape(std::u32string_view text, bool hasKerning, std::vector<Glyph>& glyphs) const
{
    // One letter stays one glyph, so that texts can be typed and coloured letter by letter.
    const hb_feature_t features[] = {
        {HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
        {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u},
        {HB_TAG('k', 'e', 'r', 'n'), hasKerning, 0, ~0u},
    };
    hb_buffer_t* buffer = _handles->Buffer;
    // Clears the letters but keeps the cluster level from the constructor, which a reset would
    // drop.
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf32(buffer, reinterpret_cast<const std::uint32_t*>(text.data()),
                        static_cast<int>(text.size()), 0, static_cast<int>(text.size()));
    hb_buffer_guess_segment_properties(buffer);
    // Must follow the guess, which can choose right to left from the script.
    hb_buffer_set_direction(buffer, HB_DIRECTION_LTR);
    hb_shape(_handles->Shaped, buffer, features, std::size(features));

    unsigned count = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    // With 2048 units per em, an advance of 1024 becomes 0.5.
    const float em = 1.f / _handles->Face->units_per_EM;
    for (unsigned i = 0; i < count; ++i)
        glyphs.push_back({infos[i].codepoint, places[i].x_advance * em,
                          Vec2{places[i].x_offset * em, places[i].y_offset * em},
                          static_cast<int>(infos[i].cluster)});
}

// Loads the outline, widens it for a rim or shadow, and renders it. A glyph without an outline, or
// one that fails to load, gives an empty picture.
GlyphPicture FontFace::Draw(std::uint32_t index, float pixelsPerEm, float shift, GlyphFace kind,
                            float rim) const
{
    GlyphPicture picture;
    const FT_Face face = _handles->Face;
    // FreeType counts in 64ths, and without a resolution a point equals a pixel: 20.25 becomes
    // 1296.
    FT_Set_Char_Size(face, 0, std::lround(pixelsPerEm * 64), 0, 0);
    FT_Glyph glyph = nullptr;
    // Light hinting moves strokes up and down only: lines are crisp and widths stay true.
    if (FT_Load_Glyph(face, index, FT_LOAD_TARGET_LIGHT | FT_LOAD_NO_BITMAP) ||
        face->glyph->format != FT_GLYPH_FORMAT_OUTLINE || FT_Get_Glyph(face->glyph, &glyph))
        return picture;

    if (kind != GlyphFace::Fill && rim > 0)
    {
        FT_Stroker stroker;
        FT_Stroker_New(Library(), &stroker);
        FT_Stroker_Set(stroker, std::lround(rim * 64), FT_STROKER_LINECAP_ROUND,
                       FT_STROKER_LINEJOIN_ROUND, 0);
        // Replaces the glyph by its outer border, which is the whole letter grown by `rim`. A
        // shadow stays like this; an outline loses its inside at the end.
        FT_Glyph_StrokeBorder(&glyph, stroker, false, true);
        FT_Stroker_Done(stroker);
    }

    FT_Vector origin{std::lround(shift * 64), 0};
    // On success the bitmap takes the place of the outline, on failure the outline remains. Either
    // way `glyph` is released once below.
    if (!FT_Glyph_To_Bitmap(&glyph, FT_RENDER_MODE_NORMAL, &origin, true))
    {
        const auto* drawn = reinterpret_cast<FT_BitmapGlyph>(glyph);
        const FT_Bitmap& bitmap = drawn->bitmap;
        picture.Width = static_cast<int>(bitmap.width);
        picture.Height = static_cast<int>(bitmap.rows);
        picture.Left = drawn->left;
        // `top` is the height of the upper edge above the baseline: 10 with 12 rows gives -2.
        picture.Bottom = drawn->top - picture.Height;
        picture.Coverage.reserve(bitmap.width * bitmap.rows);
        for (int row = 0; row < picture.Height; ++row)
        {
            // Rows in the bitmap can be padded, so each is found by its pitch and copied by
            // itself.
            const std::uint8_t* first = bitmap.buffer + row * bitmap.pitch;
            picture.Coverage.insert(picture.Coverage.end(), first, first + picture.Width);
        }
    }
    FT_Done_Glyph(glyph);
    // The same size and shift make both pictures line up. The inner call asks for Fill and so goes
    // no deeper.
    if (kind == GlyphFace::Outline)
        TakeOutInside(picture, Draw(index, pixelsPerEm, shift, GlyphFace::Fill, 0));
    return picture;
}
