/*
 * Checks that card texts fit without being set in too small a type, in each available language and
 * then in an artificially lengthened English. The fixture spawns a card for each item that
 * AllCards gathers from the game's data and enums, and the texts that had to shrink are read back
 * from the global list in Missing. Language, texts and resource root are global too, so the
 * lengthened English is swapped in for a moment and forgotten again in TearDown.
 */
#include "../../data/TablesInUse.h"
#include "../MapFixture.h"

#include "data/progress/DifficultyData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "engine/core/Fields.h"
#include "engine/core/Missing.h"
#include "worldmap/cards/WorldMapTileCard.h"

namespace
{
// Most languages need a third more letters than English.
std::string Lengthened(const std::string& text)
{
    // The fraction adds up over the letters: after three it is 1.05, so the third is doubled and
    // 0.05 is carried on. "abcdef" becomes "abccdeff".
    constexpr float More = 0.35f; // letters for each one
    if (text.starts_with('@') || text.find('<') != text.npos)
        return text; // another key, or a picture
    std::string longer;
    float owed = 0;
    for (const char letter : text)
    {
        longer += letter;
        // The sum stands last in the condition, so capitals, digits, spaces and the bytes of
        // accented letters neither add to it nor get doubled. Doubling such a byte would break the
        // UTF-8 text.
        if (letter >= 'a' && letter <= 'z' && (owed += More) >= 1)
            longer += letter, owed -= 1;
    }
    return longer;
}

std::vector<WorldMapTileItem> AllCards()
{
    std::vector<WorldMapTileItem> cards;
    for (const auto& [type, relic] : *RoguelikeDataManager::GetRelicItemDatas())
        cards.push_back({.StringValue = type});
    // A trap with two charms gives the values -1, 0 and 1. Without the cast to int, -1 would be
    // compared as a huge unsigned number and the loop would not run at all.
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        for (int i = -1; i < int(trap.CharmDatas.size()); ++i)
            cards.push_back({.IntValue = i, .StringValue = std::string(NameOf(type))});
    for (DifficultyType type : ValuesOf<DifficultyType>())
        if (DataManager::GetDifficultyData(type))
            cards.push_back({.IntValue = 1, .StringValue = std::string(NameOf(type))});
    for (const StageData& stage : DataManager::GetStageDatas())
        cards.push_back(StageCard(stage.UniqueID.c_str()));
    // Counting from 1 leaves out the enum's zero value, here and in the two loops below.
    for (int i = 1; i < int(WorldMapTileType::Count); ++i)
        cards.push_back({.TileType = WorldMapTileType(i)});
    for (int i = 1; i < int(WorldMapBuildingType::Count); ++i)
        cards.push_back({.BuildingType = WorldMapBuildingType(i)});
    for (int i = 1; i < int(WorldMapSpellType::Count); ++i)
        for (int value = 1; value < 10; ++value)
            cards.push_back({.SpellType = WorldMapSpellType(i), .IntValue = value});
    return cards;
}
} // namespace

class RoomOnCards : public MapFixture
{
protected:
    void TearDown() override
    {
        // The lengthened words would otherwise stay loaded for the tests that follow in the same
        // process.
        TextManager::Forget();
        TextManager::SetLanguage(LanguageType::English);
        MapFixture::TearDown();
    }

    void SpeakLongerEnglish() const
    {
        OrderedMap<std::string, OrderedMap<std::string, std::string>> words;
        const JsonDocument document(Resources::Read("Meta/TextData.json").value());
        Reading reading("Meta/TextData.json");
        Read(document.Root(), words, reading);
        for (auto& [key, text] : words["English"])
            text = Lengthened(text);
        JsonWriter json;
        Write(words, json);
        // The root points at the fixture's folder just while the language is set, and is put back
        // at the end, because the cards spawned later need the real resources.
        const std::filesystem::path root = Resources::Root();
        std::filesystem::create_directories(Folder / "Meta");
        // The unnamed stream closes at the end of this statement, so the file is complete before
        // it is read.
        std::ofstream(Folder / "Meta/TextData.json") << json.Written();
        Resources::SetRoot(Folder);
        TextManager::Forget();
        TextManager::SetLanguage(LanguageType::English);
        Resources::SetRoot(root);
    }

    // Whatever had to be written smaller than one likes to read.
    std::vector<std::string> Cramped()
    {
        // Earlier languages have left their entries in this global list, and they would be counted
        // again.
        Missing::Forget();
        for (const WorldMapTileItem& item : AllCards())
        {
            auto* card = Spawn<WorldMapTileCard>("WorldMapTileCard", TheWorld->Screen(),
                                                 std::make_shared<WorldMapTileItem>(item));
            card->SetLook(WorldMapTileCard::Look::Told);
            card->GetObject().Destroy();
        }
        std::vector<std::string> cramped = Missing::All();
        // Other kinds of missing things are noted in the same list and do not matter here.
        std::erase_if(cramped, [](const auto& thing) { return !thing.starts_with("room for"); });
        return cramped;
    }
};

TEST_F(RoomOnCards, SufficesInEveryLanguage)
{
    for (const LanguageType language : TextManager::AvailableLanguageList())
    {
        TextManager::SetLanguage(language);
        EXPECT_EQ(Cramped(), std::vector<std::string>()) << NameOf(language);
    }
    SpeakLongerEnglish();
    constexpr std::size_t Few = 5; // for which translators find shorter words
    const std::vector<std::string> cramped = Cramped();
    EXPECT_LE(cramped.size(), Few) << testing::PrintToString(cramped);
}
