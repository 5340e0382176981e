#include "battle/level/LevelWords.h"

#include "data/texts/TextManager.h"

std::string LevelWords::Translated(std::string_view words)
{
    constexpr std::size_t Longest = 200; // bytes; a name from a file may be as long as the file
    if (words.size() > Longest)
    {
        std::size_t end = Longest;
        while ((words[end] & 0xC0) == 0x80) // not in the middle of a letter
            --end;
        return std::string(words.substr(0, end)) + "…";
    }
    const std::string key = "@" + std::string(words);
    return TextManager::HasLocalizedText(key) ? TextManager::GetLocalizedText(key)
                                              : std::string(words);
}
