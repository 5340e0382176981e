/*
 * Reads the texts of all languages into one shared state at first use and answers keys from the
 * table of the current language. Init reads, lists the languages that have texts and then sets the
 * stored or first language. SetLanguage is Speak, which switches table, culture and fonts and
 * tells the listeners, followed by KeepLanguage, which stores the choice. A key without a text
 * comes back as it is.
 */
#include "data/texts/TextManager.h"

#include "engine/core/Contains.h"
#include "engine/core/Culture.h"
#include "engine/core/Fields.h"
#include "engine/core/Log.h"
#include "engine/core/Missing.h"
#include "engine/services/System.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Resources.h"
#include "engine/text/Fonts.h"

#include <algorithm>
#include <utility>

namespace
{
using Table = OrderedMap<std::string, std::string>;

constexpr std::string_view Preference = "Language";

struct LanguageRecord
{
    LanguageType Type;
    // The code is compared with the start of a system's language code, see FindLanguage; the
    // culture is handed to Culture::Use.
    std::string_view Code, Culture;
    ::Writing Writing;
};

// In the order in which they are offered.
constexpr LanguageRecord Offered[] = {
    {LanguageType::English, "en", "en-US", Writing::Latin},
    {LanguageType::French, "fr", "fr-FR", Writing::Latin},
    {LanguageType::German, "de", "de-DE", Writing::Latin},
    {LanguageType::BrazilianPortuguese, "pt", "pt-BR", Writing::Latin},
    {LanguageType::ChineseSimplified, "zh", "zh-CN", Writing::ChineseSimplified},
    {LanguageType::ChineseTraditional, "zh_TW", "zh-CN", Writing::ChineseTraditional},
    {LanguageType::Japanese, "ja", "ja-JP", Writing::Japanese},
    {LanguageType::Korean, "ko", "ko-KR", Writing::Korean},
    {LanguageType::Russian, "ru", "ru-RU", Writing::Cyrillic},
    {LanguageType::Spanish, "es", "es-ES", Writing::Latin},
    {LanguageType::Italian, "it", "it-IT", Writing::Latin},
};

struct State
{
    OrderedMap<LanguageType, Table> Texts;
    std::vector<LanguageType> Available;
    LanguageType Language = LanguageType::English;
    // Points into Texts, so that table must not change while this is set. Null if even English has
    // no texts; every key is then answered with itself.
    const Table* Current = nullptr;
    bool IsInitialized = false;
};
State _state;

void ReadTexts()
{
    const auto text = Resources::Read("Meta/TextData.json");
    if (!text)
        return LogError("[TextManager] there are no texts");
    Reading reading("Meta/TextData.json");
    // A broken document throws; the message joins the other reading errors, so that the loop below
    // logs them all and the game goes on with what was read.
    try
    {
        const JsonDocument document(*text);
        Read(document.Root(), _state.Texts, reading);
    }
    catch (const std::exception& error)
    {
        reading.Fail(error.what());
    }
    for (const std::string& error : reading.Errors())
        LogError("[TextManager] {}", error);
}

// At a first start the game speaks as the desktop does. Two languages are left to be chosen.
LanguageType FirstLanguage()
{
    // A Spanish or Italian desktop starts in English, and so does one whose language isn't
    // offered.
    const auto language = TextManager::FindLanguage(System::Language());
    const bool isLeftToThePlayer =
        language == LanguageType::Spanish || language == LanguageType::Italian;
    return isLeftToThePlayer ? LanguageType::English : language.value_or(LanguageType::English);
}

const LanguageRecord& RecordOf(LanguageType type)
{
    // A language that isn't in the table, such as Vietnamese, gets the first record, English, so
    // that one has to stay in front.
    auto found = std::ranges::find(Offered, type, &LanguageRecord::Type);
    return found == std::end(Offered) ? Offered[0] : *found;
}

const std::string* Find(const Table* table, std::string_view key)
{
    return table ? table->Find(key) : nullptr;
}
} // namespace

void TextManager::Init()
{
    // The flag is set before the work is done, because SetLanguage below comes back here through
    // Speak and would otherwise recurse without end.
    if (std::exchange(_state.IsInitialized, true))
        return;
    ReadTexts();
    for (const LanguageRecord& language : Offered)
        if (_state.Texts.Contains(language.Type))
            _state.Available.push_back(language.Type);

    // A stored number that fits no available language does no harm, as Speak turns it into
    // English. The language found at a first start is stored at once, so the desktop is not asked
    // again while that preference exists.
    const int chosen = Preferences::Has(Preference) ? Preferences::Whole(Preference)
                                                    : static_cast<int>(FirstLanguage());
    SetLanguage(static_cast<LanguageType>(chosen));
}

// Drops the table and the pointer into it together; the next call that needs texts reads them
// again.
void TextManager::Forget() { _state = {}; }

LanguageType TextManager::Language() { return Init(), _state.Language; }

const std::vector<LanguageType>& TextManager::AvailableLanguageList()
{
    return Init(), _state.Available;
}

void TextManager::SetLanguage(LanguageType type)
{
    Speak(type);
    // Stores what Speak settled on, not what was asked for, which may have been replaced by
    // English.
    KeepLanguage(_state.Language);
}

void TextManager::KeepLanguage(LanguageType type)
{
    Preferences::Set(Preference, static_cast<int>(type));
}

void TextManager::Speak(LanguageType type)
{
    // If this is the first call, Init speaks the stored language first, and listeners hear of two
    // changes.
    Init();
    if (!Contains(_state.Available, type))
        type = LanguageType::English;
    _state.Language = type;
    _state.Current = _state.Texts.Find(type);

    Culture::Use(RecordOf(type).Culture);
    Fonts::SetCurrent(WritingOf(type));
    // Comes last, since listeners fetch texts, fonts and number formats right away and must find
    // the new ones.
    LanguageChanged.Raise();
}

std::optional<LanguageType> TextManager::FindLanguage(std::string_view code)
{
    // These would otherwise match plain "zh" below and give simplified characters; "zh_TW" has a
    // record of its own.
    if (code.starts_with("zh_HK") || code.starts_with("zh-TW") || code.starts_with("zh-HK"))
        return LanguageType::ChineseTraditional;
    const LanguageRecord* found = nullptr;
    for (const LanguageRecord& language : Offered)
    {
        // The code must end there or go on with a separator: "pt" fits "pt_BR.UTF-8", but "de"
        // doesn't fit "den".
        const bool isMeant =
            code.starts_with(language.Code) &&
            (code.size() == language.Code.size() ||
             std::string_view("_-.@").find(code[language.Code.size()]) != code.npos);
        // The longest code wins: "zh_TW.UTF-8" fits both "zh" and "zh_TW", and the latter is taken
        // wherever it stands in the table.
        if (isMeant && (!found || language.Code.size() > found->Code.size()))
            found = &language;
    }
    return found ? std::optional(found->Type) : std::nullopt;
}

Writing TextManager::WritingOf(LanguageType type) { return RecordOf(type).Writing; }

std::string TextManager::GetLocalizedText(std::string_view key)
{
    Init();
    const std::string* text = Find(_state.Current, key);
    // Only this overload notes a missing key; the one for a given language and HasLocalizedText
    // ask silently.
    if (!text)
        Missing::Note("text", key);
    return text ? *text : std::string(key);
}

std::string TextManager::GetLocalizedText(std::string_view key, LanguageType type)
{
    Init();
    const std::string* text = Find(_state.Texts.Find(type), key);
    return text ? *text : std::string(key);
}

std::string TextManager::GetCountedText(std::string_view key, std::int64_t number)
{
    const std::string one = std::string(key) + "_One";
    // For 1, "@Key" becomes "@Key_One" if the current language has that text; 0, 2 and all others
    // keep "@Key".
    return GetLocalizedText(number == 1 && HasLocalizedText(one) ? one : key);
}

std::string TextManager::GetText(std::string_view text)
{
    return text.starts_with('@') ? GetLocalizedText(text) : std::string(text);
}

bool TextManager::HasLocalizedText(std::string_view key)
{
    return Init(), Find(_state.Current, key) != nullptr;
}
