// Numbers out of texts, whatever the player's language.
#pragma once

#include <charconv>
#include <optional>
#include <string_view>

// None: the text is no number, one that T can't hold, or it goes on behind it. Whole numbers may be
// given a base other than 10.
template <class T, class... Base> std::optional<T> ParseNumber(std::string_view text, Base... base)
{
    T number{};
    const char* const end = text.data() + text.size();
    const auto read = std::from_chars(text.data(), end, number, base...);
    return read.ec == std::errc{} && read.ptr == end ? std::optional(number) : std::nullopt;
}
