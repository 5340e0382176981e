// The pictures of the interface: whole drawings whose colours are names of a palette of its own.
// What a tint names takes the place of the palette's colours.
#pragma once

#include "engine/core/Fields.h"
#include "pictures/drawing/Svg.h"

#include <filesystem>

class Skins
{
public:
    Skins(const std::filesystem::path& folder, const std::filesystem::path& palette);

    struct Skin
    {
        std::string Collection; // the folder it lies in
        std::string Shapes;
        Vec2 Size;
        std::vector<float> Slice; // left, top, right, bottom; none if it can't be stretched
        std::vector<std::string> OpenNames; // colours that only a tint gives
    };
    const Skin& Find(std::string_view name) const; // throws if there is none
    const OrderedMap<std::string, Skin>& All() const { return _all; }

    std::vector<std::string> TintsOf(const Skin& skin) const; // one empty name if it needs none

    // Its corner at the origin, stretched between its borders if a size is given.
    std::string Draw(Drawing& drawing, std::string_view name, std::string_view tint,
                     Vec2 size = {}) const;

    std::string Colour(std::string_view name, std::string_view tint = {}) const;

private:
    struct Colours
    {
        OrderedMap<std::string, std::string> General;
        OrderedMap<std::string, OrderedMap<std::string, std::string>> Tints;
        static void Describe(Fields& field)
        {
            field("colours", &Colours::General);
            field("tints", &Colours::Tints);
        }
    };

    Colours _colours;
    OrderedMap<std::string, Skin> _all;
};
