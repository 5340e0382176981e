/*
 * Checks how keys become texts in the chosen language, and what is shown when a text, a language
 * or the whole table is lacking. The fixture points Resources at a small table of its own and
 * makes TextManager forget what it had loaded. The language is static and stored in the
 * preferences, so it is put back after each test. The last tests cover text on the screen and the
 * recognition of language codes.
 */
#include "../../engine/storage/OwnFolder.h"

#include "data/texts/LocalizedTextMesh.h"
#include "engine/core/Culture.h"
#include "engine/scene/World.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/storage/Preferences.h"
#include "engine/storage/Resources.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace
{
// A player with an own folder, and a game that speaks a little English and German.
class Texts : public testing::Test
{
protected:
    void SetUp() override
    {
        // Remembered before it is replaced, so that TearDown can give it back to later tests.
        _packed = Resources::Root();
        Resources::SetRoot(_folder / "resources");
        Files::MakeFolder(_folder / "resources/Meta");
        // German lacks @Only and @Gem, which the tests for missing texts rely on.
        Files::Write(_folder / "resources/Meta/TextData.json",
                     R"({"English": {"@Hello": "Hello", "@Price": "{0:#,0} gold", "@Only": "only",
                                     "@Gem": "{0} gems for {1}", "@Gem_One": "{0} gem for {1}"},
                         "German": {"@Hello": "Hallo", "@Price": "{0:#,0} Gold"}})");
        // Makes the next question read the table just written.
        TextManager::Forget();
    }
    void TearDown() override
    {
        Resources::SetRoot(_packed);
        TextManager::SetLanguage(LanguageType::English);
        TextManager::Forget();
    }

    OwnFolder _own;
    // Refers into _own and must therefore be declared after it.
    const Files::Path& _folder = _own.Path;
    Files::Path _packed;
};
} // namespace

TEST_F(Texts, FollowTheLanguage)
{
    struct Listener : Living
    {
    } listener;
    std::string heard;
    // The text is fetched inside the handler, so hearing "Hallo" shows that the new language is in
    // force before listeners are told.
    TextManager::LanguageChanged.Add(&listener,
                                     [&] { heard = TextManager::GetLocalizedText("@Hello"); });

    TextManager::SetLanguage(LanguageType::German);
    EXPECT_EQ(heard, "Hallo");
    // The thousands separator follows the language too, not just the word.
    EXPECT_EQ(TextManager::Format("@Price", 1200), "1.200 Gold");
    EXPECT_EQ(TextManager::GetLocalizedText("@Hello", LanguageType::English), "Hello");
    EXPECT_FALSE(TextManager::HasLocalizedText("@Only"));
    // The key itself is the answer; there is no falling back to English.
    EXPECT_EQ(TextManager::GetText("@Only"), "@Only");
    EXPECT_EQ(TextManager::GetText("Hello"), "Hello");
    // A key without a text is still used as a pattern, so its {0} is filled.
    EXPECT_EQ(TextManager::Format("@Missing{0}", 5), "@Missing5");

    TextManager::Forget(); // the next start remembers
    EXPECT_EQ(TextManager::GetText("@Hello"), "Hallo");
}

TEST_F(Texts, SpeakOfOneThingInItsOwnWords)
{
    // For 1 the key with _One added is tried; 0 and larger numbers use the plain key.
    EXPECT_EQ(TextManager::Count("@Gem", 1, "you"), "1 gem for you");
    EXPECT_EQ(TextManager::Count("@Gem", 0, "you"), "0 gems for you");
    EXPECT_EQ(TextManager::Count("@Gem", 1234, 0.25), "1,234 gems for 0.25");
    EXPECT_EQ(TextManager::Count("@Price", 1), "1 gold"); // needs none
}

TEST_F(Texts, OfferOnlyWhatTheySpeak)
{
    EXPECT_EQ(TextManager::AvailableLanguageList(),
              (std::vector{LanguageType::English, LanguageType::German}));
    // The table has no Vietnamese, so English is chosen and stored in its place.
    TextManager::SetLanguage(LanguageType::Vietnamese);
    EXPECT_EQ(TextManager::Language(), LanguageType::English);
    EXPECT_EQ(Preferences::Whole("Language", -1), 0);
}

TEST_F(Texts, AreKeysWhenTheTableIsBroken)
{
    // Replaces the table before the first question, so the broken one is what gets read.
    Files::Write(_folder / "resources/Meta/TextData.json", "{\"English\": ");
    EXPECT_EQ(TextManager::GetText("@Hello"), "@Hello");
    // Without a readable table German is not on offer, and the request changes nothing.
    TextManager::SetLanguage(LanguageType::German);
    EXPECT_EQ(TextManager::Language(), LanguageType::English);
}

TEST_F(Texts, OnTheScreenFollowTheLanguageAndFit)
{
    World world;
    auto& mesh = world.Screen().AddChild("sign").Add<LocalizedTextMesh>();
    mesh.SetText("@Only");
    EXPECT_EQ(mesh.Layout().LetterCount(), 4);
    TextManager::SetLanguage(LanguageType::German);
    EXPECT_EQ(mesh.Layout().LetterCount(), 5); // the key, since German lacks it
    // The mesh keeps the key and not the translation, which lets it follow a change of language.
    EXPECT_EQ(mesh.Text(), "@Only");

    const float width = mesh.Layout().Width() / 100; // world units
    mesh.SetAutoScaleFontSize(true);
    // Half the room makes the text shrink to fit; with twice the room, below, it returns to its
    // own width and is not stretched.
    mesh.SetAutoScaleWidth(width / 2);
    EXPECT_NEAR(mesh.Layout().Width() / 100, width / 2, 0.001f);
    mesh.SetAutoScaleWidth(width * 2);
    EXPECT_NEAR(mesh.Layout().Width() / 100, width, 0.001f);
}

TEST(Language, IsFoundByTheDesktopsCode)
{
    // Region and encoding may be missing. Portuguese of Portugal gets the Brazilian texts, while
    // Chinese is told apart by region. A code that fits no language gives nullopt and not a
    // default.
    const std::pair<const char*, std::optional<LanguageType>> cases[] = {
        {"de_DE.UTF-8", LanguageType::German},
        {"de", LanguageType::German},
        {"pt_PT", LanguageType::BrazilianPortuguese},
        {"zh_CN.utf8", LanguageType::ChineseSimplified},
        {"zh_TW", LanguageType::ChineseTraditional},
        {"zh_HK", LanguageType::ChineseTraditional},
        {"C", std::nullopt},
        {"fil_PH", std::nullopt},
        {"", std::nullopt}};
    for (auto [code, language] : cases)
        EXPECT_EQ(TextManager::FindLanguage(code), language) << code;
}
