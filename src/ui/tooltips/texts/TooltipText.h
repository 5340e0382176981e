// What a tooltip says. Every place that explains a thing asks for the same one.
#pragma once

#include <memory>
#include <optional>
#include <string>

class Texture;

struct TooltipText
{
    std::string Title, Text; // already in the player's language
    std::optional<int> Price;
    std::shared_ptr<const Texture> Picture = {}; // above the text

    explicit operator bool() const { return !Title.empty(); } // none: nothing is known of it
};
