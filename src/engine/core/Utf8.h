// Texts are UTF-8 everywhere; these take them apart.
#pragma once

#include <string>
#include <string_view>

// Takes the first character off the text. Broken bytes come as U+FFFD, one at a time.
char32_t TakeCharacter(std::string_view& text);
void AppendCharacter(std::string& text, char32_t character);

std::u16string ToUtf16(std::string_view text);
std::size_t CountCharacters(std::string_view text);
