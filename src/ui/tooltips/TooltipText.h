// What a tooltip says. Every place that explains a thing asks for the same one.
#pragma once

#include <optional>
#include <string>

struct TooltipText
{
    std::string Title, Text; // already in the player's language
    std::optional<int> Price;

    explicit operator bool() const { return !Title.empty(); } // none: nothing is known of it
};
