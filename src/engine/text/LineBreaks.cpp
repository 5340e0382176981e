#include "engine/text/LineBreaks.h"

#include "engine/text/Fonts.h"

#include <unicode/brkiter.h>

#include <memory>

namespace
{
// Letters that stand for a syllable or a word: lines may end between any two of them.
bool IsIdeograph(char32_t c)
{
    return (c >= 0x2E80 && c <= 0x2FDF) || (c >= 0x3005 && c <= 0x3007) ||
           (c >= 0x3021 && c <= 0x3029) || (c >= 0x3040 && c <= 0x30FF) ||
           (c >= 0x31F0 && c <= 0x31FF) || (c >= 0x3400 && c <= 0x4DBF) ||
           (c >= 0x4E00 && c <= 0x9FFF) || (c >= 0xF900 && c <= 0xFAFF) ||
           (c >= 0x20000 && c <= 0x3FFFF);
}
bool IsChinese(char32_t c) { return IsIdeograph(c) && (c < 0x3040 || c > 0x30FF); }
bool IsWidePunctuation(char32_t c)
{
    return (c >= 0x3001 && c <= 0x303F) || (c >= 0xFF01 && c <= 0xFF65);
}

// The two alphabets of Japanese. One writes endings, which belong to the word before them, the
// other whole foreign words.
bool IsHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool IsKatakana(char32_t c) { return c >= 0x30A1 && c <= 0x30FF && c != U'・'; }

bool IsDigit(char32_t c) { return (c >= U'0' && c <= U'9') || (c >= 0xFF10 && c <= 0xFF19); }

// The only hiragana that begin a word written in Chinese letters: お客さま.
bool IsPolitePrefix(std::u32string_view text, std::size_t letter)
{
    return (text[letter] == U'お' || text[letter] == U'ご') && letter + 1 < text.size() &&
           IsChinese(text[letter + 1]);
}

// Closing marks, small kana and the like belong to what stands before them.
bool CantBegin(char32_t c)
{
    constexpr std::u32string_view Never =
        U"!%),.:;?]}¢°’”†‡›»‰′″℃、。〃々〉》」』】〕〗〙〛〜〞〟ーゝゞヽヾ・"
        U"ぁぃぅぇぉっゃゅょゎゕゖァィゥェォッャュョヮヵヶㇰㇱㇲㇳㇴㇵㇶㇷㇸㇹㇺㇻㇼㇽㇾㇿ"
        U"！％），．：；？］｝｠｡｣､･–—…‥·";
    return Never.find(c) != Never.npos;
}
// Opening marks and signs before a number belong to what follows.
bool CantEnd(char32_t c)
{
    constexpr std::u32string_view Never = U"([{£¥‘“‚„‹«〈《「『【〔〖〘〚〝＄（［｛｟￥￡｢";
    return Never.find(c) != Never.npos;
}

// "640 / 1,000" is one thing, spaces and all.
bool IsInsideFraction(std::u32string_view text, std::size_t letter)
{
    if (text[letter] == U'/')
        return letter >= 2 && letter + 2 < text.size() && IsDigit(text[letter - 2]) &&
               IsSpace(text[letter + 1]) && IsDigit(text[letter + 2]);
    return letter >= 4 && text[letter - 2] == U'/' && IsDigit(text[letter]) &&
           IsSpace(text[letter - 3]) && IsDigit(text[letter - 4]);
}

// Letter 0 begins a line anyway.
bool CanBreakBefore(std::u32string_view text, std::size_t letter)
{
    const char32_t before = text[letter - 1], after = text[letter];
    if (IsSpace(after))
        return false; // spaces hang over the end of their line
    if (IsSpace(before))
        return !IsInsideFraction(text, letter);
    if (before == SoftHyphen)
        return true;
    if (CantBegin(after) || CantEnd(before))
        return false;

    const bool isIdeographBefore = IsIdeograph(before) || IsWidePunctuation(before);
    const bool isIdeographAfter = IsIdeograph(after) || IsWidePunctuation(after);
    if (IsDigit(before) && isIdeographAfter)
        return false; // a number and its unit
    if (before == U'：' && !isIdeographAfter)
        return false; // a label and its number
    if ((IsHiragana(after) && !EndsClause(before) && !IsPolitePrefix(text, letter)) ||
        (IsKatakana(before) && IsKatakana(after)))
        return false;
    if (isIdeographBefore || isIdeographAfter)
        return before != 0xA0 && before != 0x202F && before != 0x2060 && after != 0xA0 &&
               after != 0x202F && after != 0x2060;
    if (before == 0x2014 || before == 0x2013)
        return true;

    // A hyphen inside a word, but not the sign of "-5".
    return (before == U'-' || before == 0x2010) && letter >= 2 && !IsSpace(text[letter - 2]) &&
           !IsDigit(after);
}

// Chinese and Japanese words have no blanks between them, so a dictionary tells where they end. A
// Chinese letter that it takes for a word of its own mostly belongs to what stands before it
// (传送门, 地图上), and so does a number (增加10%).
void KeepWords(std::u32string_view text, bool isChinese, std::vector<bool>& breaks)
{
    UErrorCode error = U_ZERO_ERROR;
    static const std::unique_ptr<icu::BreakIterator> words(
        icu::BreakIterator::createWordInstance(icu::Locale::getChinese(), error));
    if (!words)
        return;
    icu::UnicodeString units; // one for each letter
    for (const char32_t c : text)
        units += c < 0x10000 ? static_cast<char16_t>(c) : u'?';
    words->setText(units);
    for (int begin = 0, end = words->next(); end != icu::BreakIterator::DONE;
         begin = std::exchange(end, words->next()))
    {
        const auto first = static_cast<std::size_t>(begin), last = static_cast<std::size_t>(end);
        for (std::size_t i = first + 1; i < last; ++i)
            breaks[i] = breaks[i] && !IsIdeograph(text[i]);
        if (isChinese && first > 0 && IsIdeograph(text[first - 1]) &&
            (IsDigit(text[first]) || (last == first + 1 && IsIdeograph(text[first]))))
            breaks[first] = false;
    }
}
} // namespace

std::vector<bool> FindLineBreaks(std::u32string_view text, Writing writing)
{
    const bool isJapanese = writing == Writing::Japanese;
    std::vector<bool> breaks(text.size());
    for (std::size_t i = 1; i < text.size(); ++i) // 右クリック is one word
        breaks[i] = CanBreakBefore(text, i) && !(isJapanese && IsChinese(text[i - 1]) &&
                                                 (IsChinese(text[i]) || IsKatakana(text[i])));
    if (isJapanese || writing == Writing::ChineseSimplified ||
        writing == Writing::ChineseTraditional)
        KeepWords(text, !isJapanese, breaks);
    return breaks;
}

bool EndsClause(char32_t character)
{
    constexpr std::u32string_view Ends = U"。，、；！？";
    return Ends.find(character) != Ends.npos;
}

bool CanCutBefore(std::u32string_view text, std::size_t letter)
{
    return letter > 0 && letter < text.size() && !CantBegin(text[letter]) &&
           !CantEnd(text[letter - 1]);
}
