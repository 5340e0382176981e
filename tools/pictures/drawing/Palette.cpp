/*
 * Resolves names to "#rrggbb". With, Darker and InOneColour return changed copies, so calls can be
 * chained and the first paint stays as it was. Each copy points to the same palette, which must
 * outlive them all.
 */
#include "pictures/drawing/Palette.h"

#include <charconv>
#include <fmt/format.h>
#include <stdexcept>

static Color FromHex(std::string_view hex)
{
    std::uint32_t bytes = 0;
    // Reading stops at the first character that is no hex digit, so length and end together demand
    // exactly six digits.
    auto end = std::from_chars(hex.data() + 1, hex.data() + hex.size(), bytes, 16).ptr;
    if (hex.size() != 7 || end != hex.data() + 7)
        throw std::runtime_error("'" + std::string(hex) + "' is no colour");
    return Color::FromBytes(bytes << 8 | 255);
}

Paint Paint::With(const ColourNames& own) const
{
    Paint paint = *this;
    for (const auto& [name, colour] : own)
        paint._own[name] = colour;
    return paint;
}

Paint Paint::Darker(int tones) const
{
    Paint paint = *this;
    paint._tone += tones;
    return paint;
}

Paint Paint::InOneColour(std::string_view name) const
{
    Paint paint = *this;
    // The name is resolved at once, so names or tones added later no longer change the silhouette.
    paint._only = (*this)(name);
    return paint;
}

std::string Paint::operator()(std::string_view name) const
{
    if (!_only.empty())
        return _only;
    auto dash = name.find('-');
    std::string_view tone = dash == name.npos ? "" : name.substr(dash + 1);
    std::string value(name.substr(0, dash));
    for (int steps = 0; !value.starts_with('#'); ++steps)
    {
        const std::string* found = _own.Find(value);
        // An own name that stands for itself would go round for ever; the palette's is meant then.
        if (!found || *found == value)
            found = _palette->Colours.Find(value);
        if (!found || steps > 9)
            throw std::runtime_error("no colour is called '" + std::string(name) + "'");
        value = std::string(*found);
    }

    Color colour = FromHex(value);
    if (tone == "l")
        colour = Lerp(colour, _palette->Light, 0.42f);
    const std::string* ownShade = _own.Find("shade");
    const Color shade = ownShade ? FromHex(*ownShade) : _palette->Shade;
    // Each 'd' shades once more: "cloth-dd" in a paint that is one tone darker is multiplied three
    // times.
    for (int left = _tone + (tone.starts_with('d') ? static_cast<int>(tone.size()) : 0); left > 0;
         --left)
        colour = colour * shade;
    return fmt::format("#{:06x}", colour.ToBytes() >> 8);
}
