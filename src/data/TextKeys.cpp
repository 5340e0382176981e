/*
 * Lowers A to Z alone, whatever the locale; other bytes, such as those of UTF-8 letters, stay as
 * they are.
 */
#include "data/TextKeys.h"

#include <algorithm>

std::string InLowerCase(std::string_view text)
{
    std::string lower(text);
    std::ranges::transform(lower, lower.begin(), [](char letter) {
        return letter >= 'A' && letter <= 'Z' ? static_cast<char>(letter + ('a' - 'A')) : letter;
    });
    return lower;
}
