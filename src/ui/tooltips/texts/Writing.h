// What tooltips are written with. Only their own sources read this, for its names are short.
#pragma once

#include "data/texts/TextManager.h"

#include <string>
#include <string_view>

// Colours
inline constexpr std::string_view Gold = "^CFFCF5CFF", Good = "^C9FE56EFF", Bad = "^CFF9384FF",
                                  Blue = "^C8FC2FFFF", Soft = "^CCFC3E6FF", Faint = "^CA89DC2FF";

inline std::string Text(std::string_view key) { return TextManager::GetLocalizedText(key); }

inline std::string In(std::string_view color, const std::string& text)
{
    return text.empty() ? text : std::string(color) + text + "^R";
}

inline void AddLine(std::string& text, const std::string& line)
{
    if (!line.empty())
        text += (text.empty() ? "" : "\n") + line;
}
