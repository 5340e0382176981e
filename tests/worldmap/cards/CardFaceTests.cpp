/*
 * Checks the words, numbers and pictures that a card shows by itself (CardFace) and the change it
 * announces for a given place (CardForecast). Both depend on the player's profile as well as on
 * the card, so a test sets up land, stages or a run in UserProfile, asks, changes the profile and
 * asks again. The numbers expected here follow from how much of a kind the player already has.
 */
#include "../../profile/SlotsInUse.h"

#include "data/texts/TextManager.h"
#include "data/world/WorldMapBuildingData.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/world/WorldTerrainEffects.h"
#include "ui/tooltips/texts/LandTexts.h"
#include "worldmap/cards/CardFace.h"
#include "worldmap/cards/CardForecast.h"

class CardFaces : public Slots
{
protected:
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::InitForTitle();
        UserProfile::Instance()->Game.SetStandaloneTutorialState(
            StandaloneTutorialType::TerrainGroups);
    }
};

TEST_F(CardFaces, TellWhatEveryCardIs)
{
    // Items without a tile, building or spell type are told apart by their other fields: the same
    // "Dart" with -1 and with 0 is tried as two cards.
    std::vector<WorldMapTileItem> cards = {
        StageCard("Frostgate"),
        {.IntValue = -1, .StringValue = "Dart"},
        {.IntValue = 0, .StringValue = "Dart"},
        {.StringValue = "Common_CrystalBall"},
        {.SpellType = WorldMapSpellType::BonusGold, .IntValue = 2, .StringValue = "Dart"},
        {.SpellType = WorldMapSpellType::BonusGold, .IntValue = 1, .StringValue = "Any:3"}};
    // These loops leave out the value 0 and stop before Count, so a kind that is added before
    // Count is tested without a change here.
    for (int i = 1; i < int(WorldMapTileType::Count); ++i)
        cards.push_back({.TileType = WorldMapTileType(i)});
    for (int i = 1; i < int(WorldMapBuildingType::Count); ++i)
        cards.push_back({.BuildingType = WorldMapBuildingType(i)});
    for (int i = 1; i < int(WorldMapSpellType::Count); ++i)
        cards.push_back({.SpellType = WorldMapSpellType(i), .IntValue = 3});
    for (const WorldMapTileItem& card : cards)
    {
        const CardFace face = CardFace::Of(card);
        const std::string all = face.Kind + "|" + face.Title + "|" + face.Text + "|" + face.Does;
        // The stack key names the card in the message, because the title may be the very thing
        // that is empty.
        EXPECT_FALSE(face.Title.empty() || face.Text.empty()) << CardFace::StackKey(card);
        // Text keys begin with '@', so one left in the words is a key for which no text was found.
        EXPECT_EQ(all.find('@'), all.npos) << all;
        EXPECT_TRUE(face.Picture.IsNonEmpty()) << all;
        // A sign is needed only beside an effect; a card that promises nothing may go without.
        EXPECT_TRUE(face.Does.empty() || face.Sign.IsNonEmpty()) << all;
    }
}

TEST_F(CardFaces, PromiseAllGemsOfTheFirstVictory)
{
    const StageData& stage = *DataManager::GetStageData("Frostgate");
    const auto promised = [] { return CardFace::Of(StageCard("Frostgate")).Does; };
    // A first victory can bring three gems and the stage's bonus. Once it is cleared with 2 gems,
    // only 3 - 2 = 1 is left to win and the bonus is no longer promised.
    EXPECT_EQ(promised(), "+" + std::to_string(3 + stage.GemBonus));
    UserProfile::Instance()->Game.SetStageClearInfo("Frostgate", {.Gem = 2});
    EXPECT_EQ(promised(), "+1");
}

// Nobody could spend it any more.
TEST_F(CardFaces, PromiseGemsUpToTheLastStageOfARun)
{
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.Begin("warden", 0);
    WorldMapTileItem stage = StageCard("Frostgate");
    stage.IsHardMode = true;
    const auto harder = TextManager::Count("@UI_MapMod_IncreasedTier", 1);
    // One more stage counts as won after each turn, so the card is asked with 0 up to StageCount -
    // 1 victories behind it. Only in the last turn does it stand for the final stage and must
    // promise nothing, while the words about the harder tier stay.
    for (int won = 0; won < RoguelikeRun::StageCount; ++won)
    {
        const CardFace face = CardFace::Of(stage);
        const bool isLast = won == RoguelikeRun::StageCount - 1;
        EXPECT_EQ(face.Does.empty(), isLast) << won;
        EXPECT_TRUE(face.Text.starts_with(harder)) << face.Text;
        run.StageInfos.emplace_back().Gem = 1;
    }
}

TEST_F(CardFaces, AskForTheRunesThatAreStillToBeChosen)
{
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.Begin("warden", 0);
    run.StageInfos.emplace_back().Gem = 1;
    WorldMapTileItem card = StageCard("Frostgate");
    // On a stage card this is the number of runes to choose. Those already chosen for the stage
    // under way are taken off: 2 - 1 leaves one to ask for, and 2 - 2 must drop the sentence
    // rather than ask for 0.
    card.IntValue = 2;
    const auto asksFor = [&](int runes) {
        return CardFace::Of(card).Text.ends_with(
            TextManager::Format("@UI_Roguelike_StageRunes", runes));
    };
    EXPECT_TRUE(asksFor(2)) << "while it is offered";
    // A second entry is the stage now being prepared; the first one is already won and its runes
    // do not count.
    auto& chosen = run.StageInfos.emplace_back().DifficultyRunes;
    chosen[DifficultyType::Fort] = 1;
    EXPECT_TRUE(asksFor(1));
    chosen[DifficultyType::Frenzy] = 1;
    EXPECT_FALSE(asksFor(0));
}

TEST_F(CardFaces, StackOnlyWhatComesToTheSame)
{
    const auto key = [](const WorldMapTileItem& card) { return CardFace::StackKey(card); };
    const auto bonus = [](int value, const char* text) {
        return WorldMapTileItem{
            .SpellType = WorldMapSpellType::BonusGold, .IntValue = value, .StringValue = text};
    };
    // A key has to hold whatever changes the worth of a card: the text of a bonus, and its amount
    // when there is no text. The level of a rune and the picture chosen for a river are left out,
    // so such cards still share a stack.
    EXPECT_NE(key(bonus(2, "Dart")), key(bonus(2, "Saw")));
    EXPECT_NE(key(bonus(500, "")), key(bonus(700, "")));
    EXPECT_EQ(key({.IntValue = 1, .StringValue = "Armored"}),
              key({.IntValue = 3, .StringValue = "Armored"}))
        << "runes of one kind, whatever their level";
    EXPECT_EQ(key({.TileType = WorldMapTileType::River, .CardArtIndex = 1}),
              key({.TileType = WorldMapTileType::River, .CardArtIndex = 0}));
}

TEST_F(CardFaces, ForetellWhatACardWouldChange)
{
    auto& land = UserProfile::Instance()->Belongings().TileInfos;
    // Tile infos take the row before the column, a Cell the column before the row: {Forest, 0, 2}
    // lies at Cell{2, 0}, next to {3, 0}.
    land = {{WorldMapTileType::Forest, 0, 0}}; // with the first stage on it, which counts twice
    const auto tell = [](Cell place) {
        return CardForecast::Of({.TileType = WorldMapTileType::Forest}, place).Text;
    };
    land.push_back({WorldMapTileType::Forest, 0, 1});
    land.push_back({WorldMapTileType::Forest, 0, 2});
    // The forests count 2 + 1 + 1 = 4. The card would be the fifth, and the gold comes with the
    // sixth, hence one more. After the next push_back the card itself is the sixth.
    EXPECT_EQ(tell({3, 0}), "Gold a head +^C9FE56EFF1^R with 1 more of its kind");
    land.push_back({WorldMapTileType::Forest, 0, 3});
    EXPECT_NE(tell({4, 0}).find("Gold a head +^C9FE56EFF1^R"), std::string::npos) << tell({4, 0});

    // This camp stands at column 1, beside the place asked for, so the forecast has a value to
    // start from and tells both, 1 before and 2 after.
    land[1].Building = WorldMapBuildingType::Camp;
    const std::string camp =
        CardForecast::Of({.BuildingType = WorldMapBuildingType::Camp}, {2, 0}).Text;
    EXPECT_TRUE(camp.starts_with("1 › ^C9FE56EFF2^R more gold")) << camp;
}

// Whoever counts his mountains finds what cards, forecast and battle say.
TEST_F(CardFaces, CountLandUpToItsNextStep)
{
    TextManager::SetLanguage(LanguageType::English);
    UserProfile& player = *UserProfile::Instance();
    auto& land = player.Belongings().TileInfos;
    land = {{WorldMapTileType::Plains, 0, 0}};
    const WorldMapTileItem mountain = {.TileType = WorldMapTileType::Mountain};
    const auto lay = [&] { land.push_back({mountain.TileType, 0, int(land.size())}); };
    const auto forecast = [&] { return CardForecast::Of(mountain, {int(land.size()), 0}).Text; };
    std::vector<std::string> faces;
    // The face is read before lay() runs, so it is asked with 0, 1, 2 and 3 mountains lying. Every
    // third one brings 4%: the card shows its place in the group, or the gain if it completes one.
    // Four mountains lie there afterwards.
    for (int i = 0; i < 4; ++i, lay())
        faces.push_back(CardFace::Of(mountain).Does);
    EXPECT_EQ(faces, (std::vector<std::string>{"1/3", "2/3", "+4%", "1/3"}));
    EXPECT_TRUE(LandTexts::OfAllLandInShort(player).ends_with("Trap force +4%"))
        << LandTexts::OfAllLandInShort(player);
    // Four mountains make one full group, 4%. This card is the fifth and the sixth completes the
    // second group, 8%.
    EXPECT_EQ(forecast(), "Trap force +4 › ^C9FE56EFF8^R% with 1 more of its kind");
    // Goes on to 31 mountains beside the plains, where the bonus has reached its limit: the card
    // gains nothing, and the forecast says so instead of naming a next step.
    while (land.size() < 32)
        lay();
    EXPECT_EQ(CardFace::Of(mountain).Does, "+0%");
    EXPECT_EQ(forecast(), TextManager::GetLocalizedText("@UI_LandIsAtMost"));
}

TEST_F(CardFaces, TellAllThatLandAndBuildingsDo)
{
    TextManager::SetLanguage(LanguageType::English);
    auto& land = UserProfile::Instance()->Belongings().TileInfos;
    land = {{WorldMapTileType::VolcanicAsh, 0, 1}, {WorldMapTileType::VolcanicAsh, 0, 2}};
    // With two pieces of ash lying, this is the third; its half percent must not be rounded away.
    EXPECT_EQ(CardFace::Of({.TileType = WorldMapTileType::VolcanicAsh}).Does, "+1.5%");
    EXPECT_EQ(CardFace::Of({.BuildingType = WorldMapBuildingType::Treasury}).Does, "+1%");
    EXPECT_TRUE(CardFace::Of({.TileType = WorldMapTileType::Plains})
                    .Text.starts_with("Enemies’ speed −1%, Experience +4% for every 3"));
    const auto tower = CardForecast::Of({.BuildingType = WorldMapBuildingType::Watchtower}, {1, 0});
    EXPECT_NE(tower.Text.find("for each plain or mountain"), std::string::npos) << tower.Text;
}

TEST_F(CardFaces, TellWhatStillGrows)
{
    UserProfile& player = *UserProfile::Instance();
    auto& land = player.Belongings().TileInfos;
    for (int kind = 1; kind < int(WorldMapTileType::Count); ++kind)
    {
        const WorldMapTileItem card = {.TileType = WorldMapTileType(kind)};
        const WorldMapTileData& data = *DataManager::GetWorldMapTileData(card.TileType);
        // Land with an interaction of its own, or without values for the whole map, has no steps
        // to count towards.
        if (data.Interaction || data.GlobalValues.Size() == 0)
            continue;
        // Asks with 0 to 39 pieces of one kind, enough to pass through several steps.
        for (land.clear(); land.size() < 40; land.push_back({card.TileType, 0, int(land.size())}))
        {
            const auto now = WorldTerrainEffects::Calculate(player);
            const bool grows = WorldTerrainEffects::NextStep(now, card.TileType).Missing > 0;
            const std::string does = CardFace::Of(card).Does;
            // A gain of zero may be shown only when no further step is ahead; before that the card
            // has to show progress or a real gain.
            EXPECT_FALSE(grows && (does == "+0%" || does == "+0")) << NameOf(card.TileType);
            // A leading blank would mean that the first part of the sentence came out empty.
            EXPECT_FALSE(LandTexts::GetNextStepDesc(now, card.TileType).starts_with(' '));
        }
    }
}
