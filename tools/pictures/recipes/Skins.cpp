/*
 * Loads the drawings of the interface from svg files and gives them out in the colours of a
 * palette, at any size. The constructor cuts each file into shapes, size and borders and notes
 * which colour names the general colours lack. TintsOf works from those names, so a drawing that
 * no tint completes fails while loading. Draw finds the skin, fills the names in through Colour
 * and places the result whole or in slices. The constructor alone changes the members.
 */
#include "pictures/recipes/Skins.h"

#include "pictures/Files.h"
#include "pictures/drawing/Markup.h"

#include <algorithm>
#include <array>
#include <fmt/format.h>
#include <sstream>

namespace
{
// Calls `found` with each name that stands behind a $.
template <class F> std::string ReplaceNames(const std::string& text, F&& found)
{
    std::string replaced;
    for (std::size_t at = 0; at < text.size();)
    {
        if (text[at] != '$')
        {
            replaced += text[at++];
            continue;
        }
        // The name ends before the first character that isn't a lowercase letter or a hyphen:
        // "$ink2" asks for "ink" and leaves the "2". If none follows, npos is cut down to the end
        // of the text.
        auto end =
            std::min(text.find_first_not_of("abcdefghijklmnopqrstuvwxyz-", at + 1), text.size());
        replaced += found(text.substr(at + 1, end - at - 1));
        at = end;
    }
    return replaced;
}
} // namespace

Skins::Skins(const std::filesystem::path& folder, const std::filesystem::path& palette)
    : _colours(ReadRecord<Colours>(palette))
{
    for (const auto& file : FilesIn(folder, ".svg"))
        WithFile(file, [&] {
            const std::string text = ReadFile(file);
            const Element whole = ReadMarkup(text); // checks it, too
            Skin& skin = _all[file.stem().string()];
            skin.Collection = file.parent_path().filename();
            // The first > must close the opening svg tag, as what follows it up to the last </svg>
            // becomes the shapes.
            auto begin = text.find('>') + 1;
            skin.Shapes = text.substr(begin, text.rfind("</svg>") - begin);
            // The 0 in front lets stof read an empty text as 0, which the check below reports, and
            // leaves "24" at 24.
            skin.Size = {std::stof("0" + std::string(whole.Attribute("width"))),
                         std::stof("0" + std::string(whole.Attribute("height")))};
            // Borders are parted by spaces. Reading stops at the first thing that isn't a number,
            // so "8, 8" gives one border and fails the count below.
            std::istringstream borders{std::string(whole.Attribute("data-slice"))};
            for (float border; borders >> border;)
                skin.Slice.push_back(border);
            if (skin.Size.X <= 0 || skin.Size.Y <= 0)
                throw std::runtime_error("needs a width and a height");
            if (!skin.Slice.empty() && skin.Slice.size() != 4)
                throw std::runtime_error("data-slice must name left, top, right and bottom");
            // Only walks over the names: the text it returns is dropped, and the shapes keep their
            // names until Draw.
            ReplaceNames(skin.Shapes, [&](const std::string& name) {
                if (!_colours.General.Contains(name) &&
                    std::find(skin.OpenNames.begin(), skin.OpenNames.end(), name) ==
                        skin.OpenNames.end())
                    skin.OpenNames.push_back(name);
                return "";
            });
            if (TintsOf(skin).empty())
                throw std::runtime_error("no tint gives all of its colours");
        });
}

const Skins::Skin& Skins::Find(std::string_view name) const
{
    const Skin* skin = _all.Find(name);
    if (!skin)
        throw std::runtime_error("no skin is called '" + std::string(name) + "'");
    return *skin;
}

std::vector<std::string> Skins::TintsOf(const Skin& skin) const
{
    if (skin.OpenNames.empty())
        return {""};
    std::vector<std::string> names;
    // One tint must give all open names; two that each give half of them don't count.
    for (const auto& [tint, colours] : _colours.Tints)
        if (std::all_of(skin.OpenNames.begin(), skin.OpenNames.end(),
                        [&](const auto& name) { return colours.Contains(name); }))
            names.push_back(tint);
    return names;
}

std::string Skins::Colour(std::string_view name, std::string_view tint) const
{
    // The tint is asked first, so its colour hides a general one of the same name. An unknown tint
    // falls back to the general colours without an error.
    const auto* tinted = _colours.Tints.Find(tint);
    const std::string* found = tinted ? tinted->Find(name) : nullptr;
    if (!found)
        found = _colours.General.Find(name);
    if (!found)
        throw std::runtime_error("no colour of the interface is called '" + std::string(name) +
                                 "'" + (tint.empty() ? "" : " in the tint " + std::string(tint)));
    return *found;
}

std::string Skins::Draw(Drawing& drawing, std::string_view name, std::string_view tint,
                        Vec2 size) const
{
    const Skin& skin = Find(name);
    const std::string shapes = drawing.Keep(
        ReplaceNames(skin.Shapes, [&](const std::string& colour) { return Colour(colour, tint); }));
    if (size == Vec2{} || size == skin.Size)
        return shapes;
    if (skin.Slice.empty())
        return Placed(shapes, {}, 0, {size.X / skin.Size.X, size.Y / skin.Size.Y});

    // Corners keep their size; edges and middle are stretched.
    struct Span
    {
        float From, Length, To, NewLength;
    };
    // With borders of 8, a length of 32 and a new one of 100, 0 to 8 stays, the 16 in the middle
    // become 84, and the last 8 move from 24 to 92.
    const auto spans = [](float before, float after, float length, float newLength) {
        return std::array<Span, 3>{
            Span{0, before, 0, before},
            Span{before, length - before - after, before, newLength - before - after},
            Span{length - after, after, newLength - after, after}};
    };
    std::string stretched;
    // Slice runs left, top, right, bottom, so rows take 1 and 3, columns 0 and 2. At a new width
    // of 16 with borders of 8 the middle has no width and is left out.
    for (const Span& row : spans(skin.Slice[1], skin.Slice[3], skin.Size.Y, size.Y))
        for (const Span& column : spans(skin.Slice[0], skin.Slice[2], skin.Size.X, size.X))
            if (row.NewLength > 0 && column.NewLength > 0)
                stretched += fmt::format(
                    "<svg x=\"{:g}\" y=\"{:g}\" width=\"{:g}\" height=\"{:g}\" "
                    "viewBox=\"{:g} {:g} {:g} {:g}\" preserveAspectRatio=\"none\">{}</svg>",
                    column.To, row.To, column.NewLength, row.NewLength, column.From, row.From,
                    column.Length, row.Length, shapes);
    return stretched;
}
