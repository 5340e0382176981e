#include "data/DataManager.h"
#include "data/progress/SigilData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "engine/core/Fields.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>

// The words themselves, as they are packed with the game.
namespace
{
using Words = OrderedMap<std::string, std::string>;

const OrderedMap<std::string, Words>& AllWords()
{
    static const auto all = [] {
        OrderedMap<std::string, Words> words;
        const JsonDocument document(Resources::Read("Meta/TextData.json").value());
        Reading reading("Meta/TextData.json");
        Read(document.Root(), words, reading);
        EXPECT_TRUE(reading.Errors().empty());
        return words;
    }();
    return all;
}

// What a text asks to be filled in: "{0:F1}" asks for 0.
std::multiset<char> GapsOf(const std::string& text)
{
    std::multiset<char> gaps;
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        gaps.insert(text.at(at + 1));
    return gaps;
}

// 0.25 is told as 25 per cent, 300 as 300 or 1,000 with its group.
bool Tells(const std::string& text, std::string_view key, float value)
{
    const bool isShare = key.find("Multiplier") != key.npos;
    const int number = static_cast<int>(std::lround(std::abs(value) * (isShare ? 100 : 1)));
    return text.find(std::to_string(number)) != text.npos;
}
} // namespace

TEST(Words, EveryLanguageHasThemAllWithTheSameGaps)
{
    ASSERT_GE(AllWords().Size(), 2u);
    const Words& english = *AllWords().Find("English");
    for (const auto& [language, words] : AllWords())
    {
        EXPECT_EQ(words.Size(), english.Size()) << language;
        for (const auto& [key, text] : english)
        {
            if (const std::string* translated = words.Find(key))
                EXPECT_EQ(GapsOf(*translated), GapsOf(text)) << language << ' ' << key;
            else
                ADD_FAILURE() << language << " lacks " << key;
        }
    }
}

TEST(Words, NameEverythingInTheCatalog)
{
    DataManager::Init();
    const Words& english = *AllWords().Find("English");
    for (const std::string& key : DataManager::GetTextKeys())
    {
        // Only shields and healing have a line of their own among the creatures' numbers.
        const bool isNeverShown = key.ends_with("_Desc_Special") &&
                                  key != "@Warrior_Desc_Special" && key != "@Priest_Desc_Special";
        EXPECT_TRUE(isNeverShown || english.Contains(key)) << key;
    }
}

// Sigils tell their strength in words, since nothing else shows it.
TEST(Words, TellWhatSigilsDo)
{
    DataManager::Init();
    for (const auto& [language, words] : AllWords())
        for (const auto& [type, sigil] : DataManager::GetSigilDatas())
            for (const auto& [key, value] : sigil.Values)
                EXPECT_TRUE(std::abs(value) == 1 || Tells(*words.Find(sigil.Desc()), key, value))
                    << language << ": the sigil " << type << " changes " << key << " by " << value;
}

TEST(Words, TellWhatRelicsDo)
{
    DataManager::Init();
    for (const auto& [language, words] : AllWords())
        for (const auto& [index, relic] : *RoguelikeDataManager::GetRelicItemDatas())
            for (const StatMap& values : relic.Values)
                for (const auto& [key, value] : values)
                    EXPECT_TRUE(Tells(*words.Find(relic.Desc()), key, value))
                        << language << ": " << index << " changes " << key << " by " << value;
}
