// Where a line may end, in every language of the game.
#pragma once

#include <string_view>

constexpr char32_t SoftHyphen = 0xAD;

// A space at which a line may end; it then takes no room.
constexpr bool IsSpace(char32_t character)
{
    return character == U' ' || character == U'\t' || character == 0x3000 || character == 0x200B ||
           (character >= 0x2000 && character <= 0x200A && character != 0x2007);
}

// Whether a new line may begin with this letter of the text.
bool CanBreakBefore(std::u32string_view text, std::size_t letter);
// Whether it stands between two Chinese letters. In Japanese these write one word, in Chinese
// seldom.
bool IsInsideCompound(std::u32string_view text, std::size_t letter);
// Whether a word may be cut there when it is too long for a line.
bool CanCutBefore(std::u32string_view text, std::size_t letter);
