#include "battle/level/LevelWords.h"

#include "data/texts/TextManager.h"

std::string LevelWords::Translated(std::string_view words)
{
    const std::string key = "@" + std::string(words);
    return TextManager::HasLocalizedText(key) ? TextManager::GetLocalizedText(key)
                                              : std::string(words);
}
