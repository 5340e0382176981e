// Colours have names. A recipe may give names a colour of its own: its cloth, its hat.
#pragma once

#include "engine/core/Fields.h"

// A name stands for "#RRGGBB" or for another name.
using ColourNames = OrderedMap<std::string, std::string>;

struct Palette
{
    float Outline = 3.4f; // texels
    Color Light, Shade;   // what lit and shaded tones are mixed of
    ColourNames Colours;
    OrderedMap<std::string, ColourNames> Tilesets;

    static void Describe(Fields& field)
    {
        field("outline", &Palette::Outline);
        field("light", &Palette::Light);
        field("shade", &Palette::Shade);
        field("colours", &Palette::Colours);
        field("tilesets", &Palette::Tilesets);
    }
};

// Finds colours by name. A tone follows the name: "cloth-l" is lit, "cloth-d" lies in shade.
class Paint
{
public:
    explicit Paint(const Palette& palette) : _palette(&palette) {}

    Paint With(const ColourNames& own) const; // these names before all others
    Paint Darker(int tones) const;
    Paint InOneColour(std::string_view name) const; // a silhouette

    std::string operator()(std::string_view name) const; // "#rrggbb", or throws
    const Palette& Whole() const { return *_palette; }

private:
    const Palette* _palette;
    ColourNames _own;
    std::string _only;
    int _tone = 0;
};
