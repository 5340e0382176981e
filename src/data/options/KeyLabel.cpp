#include "data/options/KeyLabel.h"

#include "data/texts/TextManager.h"

std::string KeyLabel(KeyCode key)
{
    constexpr std::string_view Keypad = "Keypad";
    const std::string_view name = NameOf(key);
    if (key >= KeyCode::Keypad0 && key <= KeyCode::Keypad9)
        return TextManager::Format("@Key_Keypad", name.substr(Keypad.size()));
    switch (key)
    {
    case KeyCode::KeypadPeriod:
        return TextManager::Format("@Key_Keypad", ".");
    case KeyCode::KeypadDivide:
        return TextManager::Format("@Key_Keypad", "/");
    case KeyCode::KeypadMultiply:
        return TextManager::Format("@Key_Keypad", "×");
    case KeyCode::KeypadMinus:
        return TextManager::Format("@Key_Keypad", "−");
    case KeyCode::KeypadPlus:
        return TextManager::Format("@Key_Keypad", "+");
    default:
        break;
    }
    const std::string text = "@Key_" + std::string(name);
    return TextManager::HasLocalizedText(text) ? TextManager::GetLocalizedText(text)
                                               : LabelOf(key);
}
