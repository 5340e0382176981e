/*
 * Compares the descriptions of land, of a whole map's effects and of the change between two maps
 * with the words and numbers that tiles laid out by the tests should bring. Each test loads the
 * data and sets the language first, as exact words are looked for. Where an order counts, it is
 * read from the positions at which the names are found.
 */
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/LandTexts.h"

#include <gtest/gtest.h>

using enum WorldMapTileType;

TEST(LandTexts, TellOfEveryKindWhatItDoes)
{
    DataManager::Init();
    for (const LanguageType language : {LanguageType::German, LanguageType::English})
    {
        TextManager::SetLanguage(language);
        for (int type = static_cast<int>(Plains); type < static_cast<int>(Count); ++type)
        {
            const std::string text =
                LandTexts::GetTerrainStaticEffectDesc(static_cast<WorldMapTileType>(type));
            // A leftover @ is a key without a text, a leftover { a placeholder that nobody filled.
            EXPECT_EQ(text.find_first_of("@{"), text.npos) << text;
            EXPECT_NE(text, TextManager::GetLocalizedText("@No_Effect")) << type;
        }
    }
    EXPECT_EQ(LandTexts::GetTerrainStaticEffectDesc(Forest),
              "Druid +1 in each wave for every 4 of its kind\n"
              "Gold a head +1 for every 6 of its kind, up to 18 tiles");
    EXPECT_EQ(LandTexts::GetTerrainStaticEffectDesc(MountainPeak),
              "Trap force +5% each, up to 4 tiles\nSapper Dwarf: up to 2 more");
    WorldTerrainEffectResult land;
    // With three swamps at work the limit of 18 tiles from above becomes 54.
    land.ActiveInteractions[Swamp] = 3;
    EXPECT_TRUE(LandTexts::GetTerrainStaticEffectDesc(Forest, land).ends_with("up to 54 tiles"))
        << "each swamp lets forests do more";
}

TEST(LandTexts, BeginWithWhatThereIsMostOf)
{
    DataManager::Init();
    TextManager::SetLanguage(LanguageType::English);
    const auto tell = [](const std::vector<std::pair<WorldMapTileType, int>>& rows) {
        std::vector<WorldMapTileInfo> land; // side by side, or all would be islands
        for (const auto& [type, count] : rows)
            for (int i = 0; i < count; ++i)
                land.push_back({type, 0, static_cast<int>(land.size())});
        return LandTexts::GetTerrainEffectsDesc(WorldTerrainEffects::Calculate(land));
    };
    EXPECT_NE(tell({}).find("No effect"), std::string::npos);
    const std::string all = tell({{Plains, 3}, {Forest, 6}, {Mountain, 3}});
    const auto forest = all.find("Forest"), mountain = all.find("Mountain"),
               plains = all.find("Plains");
    EXPECT_LT(forest, plains) << all;
    EXPECT_LT(plains, mountain) << "of equal ones, in the order of what they change: " << all;
    // npos is the greatest position, so together with the two comparisons above this proves that
    // all three names were found.
    EXPECT_NE(mountain, all.npos);
}

TEST(LandTexts, KeepTheSignOfWhatLandTakes)
{
    DataManager::Init();
    TextManager::SetLanguage(LanguageType::English);
    std::vector<WorldMapTileInfo> land;
    const auto with = [&land](int plains) {
        // Adds to the same land, so the counts have to rise from call to call: 3 tiles first, then
        // 3 more.
        while (std::ssize(land) < plains)
            land.push_back({Plains, 0, static_cast<int>(land.size())});
        return WorldTerrainEffects::Calculate(land);
    };
    const WorldTerrainEffectResult few = with(3);
    const std::string change = LandTexts::GetChangeDesc(few, with(6));
    // Twice the plains double both effects. A loss repeats its minus in the new number, a gain
    // shows its plus once.
    EXPECT_NE(change.find("speed −1 › ^C9FE56EFF−2^R%"), change.npos) << change;
    EXPECT_NE(change.find("+4 › ^C9FE56EFF8^R%"), change.npos) << change;
}

// It brings something by itself, and lets other land do more.
TEST(LandTexts, TellOfAPeakOnce)
{
    DataManager::Init();
    TextManager::SetLanguage(LanguageType::English);
    std::vector<WorldMapTileInfo> land;
    // Rows and columns 0 to 2 make a square of nine mountains, five of which count as peaks.
    for (int i = 0; i < 9; ++i)
        land.push_back({Mountain, i / 3, i % 3});
    const std::string all = LandTexts::GetTerrainEffectsDesc(WorldTerrainEffects::Calculate(land));
    const auto peak = all.find("Mountain Peak ×5");
    ASSERT_NE(peak, all.npos) << all;
    // std::size counts the closing null as well, 14 for 13 characters, so the search goes on
    // behind the name and the space after it.
    EXPECT_EQ(all.find("Peak", peak + std::size("Mountain Peak")), all.npos) << all;
}

TEST(LandTexts, EndWithWhatIsSaidOfThePlace)
{
    DataManager::Init();
    TextManager::SetLanguage(LanguageType::English);
    for (const auto& [text, words] :
         {std::pair(LandTexts::OfBuilding(WorldMapBuildingType::Farm), "The pumpkins look back.^R"),
          {LandTexts::OfLand(Snow, false), "Covers everything, tracks included.^R"}})
        EXPECT_TRUE(text.Text.ends_with(words)) << text.Text;
}
