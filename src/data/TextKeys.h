// How records name their texts and icons after themselves.
#pragma once

#include <fmt/format.h>

#include <string>
#include <string_view>

std::string InLowerCase(std::string_view text);

// Gives a text that the table leaves empty its own key.
template <class... Args>
void FillIn(std::string& text, fmt::format_string<Args...> key, Args&&... args)
{
    if (text.empty())
        text = fmt::format(key, std::forward<Args>(args)...);
}
