#include "engine/input/Keys.h"

std::string LabelOf(KeyCode key)
{
    if (key >= KeyCode::Alpha0 && key <= KeyCode::Alpha9)
        return std::string(1, static_cast<char>(key));
    switch (key)
    {
    case KeyCode::None:
        return "";
    case KeyCode::BackQuote:
        return "~"; // its own sign is too small
    case KeyCode::UpArrow:
        return "↑";
    case KeyCode::DownArrow:
        return "↓";
    case KeyCode::LeftArrow:
        return "←";
    case KeyCode::RightArrow:
        return "→";
    default:
        break;
    }
    const std::string_view name = NameOf(key);
    std::string label;
    for (const char letter : name)
    {
        const bool isNewWord = letter >= 'A' && letter <= 'Z' && !label.empty();
        if (isNewWord)
            label += ' ';
        label += letter;
    }
    return label;
}
