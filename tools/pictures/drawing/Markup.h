// The parts we draw ourselves, as trees of elements.
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

struct Element
{
    std::string Tag;
    std::vector<std::pair<std::string, std::string>> Attributes;
    std::vector<Element> Children;

    std::string_view Attribute(std::string_view name) const // empty if it has none
    {
        for (const auto& [known, value] : Attributes)
            if (known == name)
                return value;
        return {};
    }
};

// Reads as much of XML as a drawing program or a hand writes; throws an error that names the line.
Element ReadMarkup(std::string_view text);
