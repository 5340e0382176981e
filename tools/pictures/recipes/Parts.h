// The box of parts: shapes that are painted with names in place of colours.
#pragma once

#include "pictures/drawing/Markup.h"
#include "pictures/drawing/Palette.h"

#include <filesystem>

class Parts
{
public:
    explicit Parts(const std::filesystem::path& folder);

    bool Contains(std::string_view name) const { return _all.Contains(name); }

    // Each shape stands on its own outline, unless its class says "flat".
    std::string Draw(std::string_view name, const Paint& paint, float outline) const;

private:
    OrderedMap<std::string, Element> _all;
};
