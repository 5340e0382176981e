// Where a line may end, in every language of the game.
#pragma once

#include <string_view>
#include <vector>

enum class Writing : int;

constexpr char32_t SoftHyphen = 0xAD;

// A space at which a line may end; it then takes no room.
constexpr bool IsSpace(char32_t character)
{
    return character == U' ' || character == U'\t' || character == 0x3000 || character == 0x200B ||
           (character >= 0x2000 && character <= 0x200A && character != 0x2007);
}

// For each letter of the text, whether a new line may begin with it.
std::vector<bool> FindLineBreaks(std::u32string_view text, Writing writing);
// Whether a clause ends with it: the best place for a line to end where words have no blanks.
bool EndsClause(char32_t character);
// Whether a word may be cut there when it is too long for a line.
bool CanCutBefore(std::u32string_view text, std::size_t letter);
