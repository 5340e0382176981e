#include "engine/core/Utf8.h"

char32_t TakeCharacter(std::string_view& text)
{
    const auto first = static_cast<unsigned char>(text.front());
    const std::size_t length = first < 0x80   ? 1
                               : first < 0xC2 ? 0
                               : first < 0xE0 ? 2
                               : first < 0xF0 ? 3
                               : first < 0xF5 ? 4
                                              : 0;
    char32_t character = length < 2 ? first : first & (0x7F >> length);
    bool isWhole = length > 0 && length <= text.size();
    for (std::size_t i = 1; isWhole && i < length; ++i)
    {
        isWhole = (text[i] & 0xC0) == 0x80;
        character = character << 6 | (text[i] & 0x3F);
    }
    static constexpr char32_t Least[] = {0, 0, 0x80, 0x800, 0x10000}; // no longer form than needed
    isWhole = isWhole && character >= Least[length] && character < 0x110000 &&
              (character < 0xD800 || character > 0xDFFF);
    text.remove_prefix(isWhole ? length : 1);
    return isWhole ? character : U'\uFFFD';
}

void AppendCharacter(std::string& text, char32_t character)
{
    if ((character >= 0xD800 && character < 0xE000) || character > 0x10FFFF)
        character = U'\uFFFD';
    if (character < 0x80)
    {
        text += static_cast<char>(character);
        return;
    }
    int more = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    text += static_cast<char>("\xC0\xE0\xF0"[more - 1] | (character >> (6 * more)));
    while (more-- > 0)
        text += static_cast<char>(0x80 | ((character >> (6 * more)) & 0x3F));
}

std::u16string ToUtf16(std::string_view text)
{
    std::u16string units;
    while (!text.empty())
    {
        char32_t character = TakeCharacter(text);
        if (character >= 0x10000)
        {
            units += static_cast<char16_t>(0xD800 + ((character - 0x10000) >> 10));
            character = 0xDC00 + ((character - 0x10000) & 0x3FF);
        }
        units += static_cast<char16_t>(character);
    }
    return units;
}

std::size_t CountCharacters(std::string_view text)
{
    std::size_t count = 0;
    for (; !text.empty(); ++count)
        TakeCharacter(text);
    return count;
}
