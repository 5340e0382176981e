#include "engine/input/Keys.h"

std::string LabelOf(KeyCode key)
{
    if (key >= KeyCode::Alpha0 && key <= KeyCode::Alpha9)
        return std::string(1, static_cast<char>(key));
    const std::string_view name = NameOf(key);
    if (key == KeyCode::BackQuote)
        return std::string(name); // the options show a sign of their own for it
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
