/*
 * Finds the label of a key by asking several sources in turn: the keypad's own text, the sign that
 * SignOn gives, a localized text, and at last LabelOf. The keypad comes first, so that its keys
 * are labelled as such and not by their bare sign.
 */
#include "data/options/KeyLabel.h"

#include "data/texts/TextManager.h"
#include "engine/input/WindowEvents.h"

#include <algorithm>

std::string KeyLabel(KeyCode key)
{
    constexpr std::pair<KeyCode, std::string_view> Keypad[] = {{KeyCode::KeypadPeriod, "."},
                                                               {KeyCode::KeypadDivide, "/"},
                                                               {KeyCode::KeypadMultiply, "×"},
                                                               {KeyCode::KeypadMinus, "−"},
                                                               {KeyCode::KeypadPlus, "+"}};
    // Relies on the ten digits following each other in KeyCode: Keypad7 less Keypad0 gives the 7
    // that goes into the text.
    if (key >= KeyCode::Keypad0 && key <= KeyCode::Keypad9)
        return TextManager::Format("@Key_Keypad",
                                   static_cast<int>(key) - static_cast<int>(KeyCode::Keypad0));
    if (const auto sign =
            std::ranges::find(Keypad, key, &std::pair<KeyCode, std::string_view>::first);
        sign != std::end(Keypad))
        return TextManager::Format("@Key_Keypad", sign->second);
    if (std::string sign = SignOn(key); !sign.empty())
        return sign;
    // Looked up by the name of the code, so a key can be given a translated label by adding a text
    // alone.
    const std::string text = "@Key_" + std::string(NameOf(key));
    return TextManager::HasLocalizedText(text) ? TextManager::GetLocalizedText(text) : LabelOf(key);
}
