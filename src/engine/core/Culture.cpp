#include "engine/core/Culture.h"

#include "engine/core/Utf8.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace
{
constexpr std::string_view Blank = "\u00A0"; // one that no line is broken at
constexpr std::string_view ApartPercent = "\u00A0%", ApartColon = "\u00A0: ", WideColon = "：";

const Culture Known[] = {
    {"en-US"},
    {"en-GB"},
    {"ja-JP", ",", ".", "午前", "午後", "%", WideColon},
    {"ko-KR", ",", ".", "오전", "오후"},
    {"zh-CN", ",", ".", "上午", "下午", "%", WideColon},
    {"th-TH"},
    {"de-DE", ".", ",", "AM", "PM", ApartPercent},
    {"es-ES", ".", ",", "a. m.", "p. m.", ApartPercent},
    {"fr-FR", Blank, ",", "AM", "PM", ApartPercent, ApartColon},
    {"it-IT", ".", ","},
    {"pt-BR", ".", ","},
    {"nl-NL", ".", ","},
    {"da-DK", ".", ","},
    {"nb-NO", Blank, ","},
    {"sv-SE", Blank, ","},
    {"pl-PL", Blank, ","},
    {"ru-RU", Blank, ",", "AM", "PM", ApartPercent},
    {"fr-CA", Blank, ",", "AM", "PM", ApartPercent, ApartColon},
    {"fi-FI", Blank, ","},
    {"cs-CZ", Blank, ","},
    {"de-CH", "’", "."},
    {""},
};

const Culture* InUse = &std::end(Known)[-1];

// Letters that count as another one, or as two.
const std::unordered_map<char32_t, std::string_view>& PlainLetters()
{
    static const auto plain = [] {
        std::unordered_map<char32_t, std::string_view> letters;
        const std::pair<std::string_view, std::string_view> all[] = {{"a", "àáâãäåāăąÀÁÂÃÄÅĀĂĄ"},
                                                                     {"ae", "æÆ"},
                                                                     {"c", "çćĉčÇĆĈČ"},
                                                                     {"d", "ďđĎĐ"},
                                                                     {"e", "èéêëēęěÈÉÊËĒĘĚ"},
                                                                     {"g", "ğĝĞĜ"},
                                                                     {"i", "ìíîïīıÌÍÎÏĪİ"},
                                                                     {"l", "łĺľŁĹĽ"},
                                                                     {"n", "ñńňÑŃŇ"},
                                                                     {"o", "òóôõöøōőÒÓÔÕÖØŌŐ"},
                                                                     {"oe", "œŒ"},
                                                                     {"r", "ŕřŔŘ"},
                                                                     {"s", "śşšŚŞŠ"},
                                                                     {"ss", "ßẞ"},
                                                                     {"t", "ţťŢŤ"},
                                                                     {"u", "ùúûüūůűÙÚÛÜŪŮŰ"},
                                                                     {"y", "ýÿÝŸ"},
                                                                     {"z", "źżžŹŻŽ"},
                                                                     {"е", "ёЁ"}};
        for (auto [letter, variants] : all)
            while (!variants.empty())
                letters[TakeCharacter(variants)] = letter;
        return letters;
    }();
    return plain;
}

std::u32string SortingKey(std::string_view text, bool hasTildeLetter)
{
    std::u32string key;
    while (!text.empty())
    {
        char32_t letter = TakeCharacter(text);
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
        else if (letter >= U'А' && letter <= U'Я')
            letter += U'а' - U'А';

        auto plain = PlainLetters().find(letter);
        if (hasTildeLetter && (letter == U'ñ' || letter == U'Ñ'))
            key += {U'n', char32_t(-1)}; // behind every other n
        else if (plain == PlainLetters().end())
            key += letter;
        else
            for (std::string_view rest = plain->second; !rest.empty();)
                key += TakeCharacter(rest);
    }
    return key;
}
} // namespace

std::span<const Culture> Culture::All() { return Known; }
const Culture& Culture::Current() { return *InUse; }

void Culture::Use(std::string_view name)
{
    auto found = std::find_if(std::begin(Known), std::end(Known) - 1,
                              [&](const Culture& culture) { return culture.Name == name; });
    InUse = &*found;
}

bool Culture::IsBefore(std::string_view one, std::string_view other) const
{
    const bool isSpanish = Name == "es-ES";
    auto order = SortingKey(one, isSpanish) <=> SortingKey(other, isSpanish);
    return order != 0 ? order < 0 : one < other;
}

std::size_t Culture::FormFor(double number) const
{
    const double size = std::abs(number);
    if (Name == "fr-FR" || Name == "fr-CA" || Name == "pt-BR")
        return size >= 2; // nothing is one thing, too
    if (Name != "ru-RU")
        return size != 1;
    if (size != std::floor(size))
        return 1; // "1,5 минуты"
    const double last = std::fmod(size, 10), lastTwo = std::fmod(size, 100);
    if (lastTwo >= 11 && lastTwo <= 14)
        return 2;
    return last == 1 ? 0 : last >= 2 && last <= 4 ? 1 : 2;
}

std::size_t Culture::FormBehind(std::string_view word, std::string_view first) const
{
    char32_t last = 0;
    while (!word.empty())
        last = TakeCharacter(word);
    // Syllables stand in the order of their 28 endings. The first is none, and the ninth an L,
    // which some words take for none.
    constexpr char32_t FirstSyllable = U'가', LastSyllable = U'힣', Endings = 28, L = 8;
    char32_t ending = 0;
    if (last >= FirstSyllable && last <= LastSyllable)
        ending = (last - FirstSyllable) % Endings;
    else if (last >= U'0' && last <= U'9') // 영 일 이 삼 사 오 육 칠 팔 구
        ending = std::u32string_view(U"\x15\x08\0\x10\0\0\x01\x08\x08\0", 10)[last - U'0'];
    return ending == 0 || (ending == L && first.starts_with("으로"));
}
