// Every text that the player reads, in the language that the player chose.
#pragma once

#include "engine/core/Event.h"
#include "engine/core/Format.h"

#include <optional>
#include <vector>

enum class Writing : int;

// Stored by number.
ENUM(LanguageType, English, Korean, French, ChineseSimplified, ChineseTraditional, Japanese, German,
     Russian, BrazilianPortuguese, Spanish, Italian, Vietnamese);

// A key begins with "@". One that the language lacks is shown as it is, so that it gets noticed.
class TextManager
{
public:
    static LanguageType Language();
    static void SetLanguage(LanguageType type);  // both of these
    static void KeepLanguage(LanguageType type); // from the next start on
    static void Speak(LanguageType type);        // until the game ends; one that it lacks: English
    // In the order in which they are offered: those of which there are texts.
    static const std::vector<LanguageType>& AvailableLanguageList();
    static std::optional<LanguageType> FindLanguage(std::string_view code); // "de", "pt_BR.UTF-8"
    static Writing WritingOf(LanguageType type);

    // Fonts, numbers and texts have changed when this is heard.
    static inline Event<> LanguageChanged;

    static std::string GetLocalizedText(std::string_view key);
    static std::string GetLocalizedText(std::string_view key, LanguageType type);
    static std::string GetText(std::string_view text); // what is no key is answered unchanged
    static bool HasLocalizedText(std::string_view key);

    // Whole numbers are written in groups.
    template <std::convertible_to<FormatArgument>... Args>
    static std::string Format(std::string_view key, const Args&... arguments)
    {
        return Format(key, std::initializer_list<FormatArgument>{arguments...});
    }
    static std::string Format(std::string_view key, std::span<const FormatArgument> arguments)
    {
        return Fill(GetLocalizedText(key), arguments);
    }

    // Gaps choose the form of their words, but "your only life" is said without a number: for a
    // single thing there may be another text, "key_One". The number goes into the first gap.
    static std::string GetCountedText(std::string_view key, std::int64_t number);
    template <std::convertible_to<FormatArgument>... Args>
    static std::string Count(std::string_view key, std::int64_t number, const Args&... more)
    {
        return Fill(GetCountedText(key, number),
                    std::initializer_list<FormatArgument>{number, more...});
    }

    // Reads the texts and the player's choice; the first call of any other does it, too. Tests
    // forget what was read to begin anew.
    static void Init();
    static void Forget();

private:
    static std::string Fill(std::string_view text, std::span<const FormatArgument> arguments)
    {
        return ::Format(text, arguments, "#,0");
    }
};
