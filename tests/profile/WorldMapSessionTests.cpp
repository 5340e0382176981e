/*
 * Plays the world map through WorldMapSession: Gain brings cards into the hand, PlacesFor tells
 * where one may lie, and Play lays or casts it and reports what has changed. The session works on
 * the profile it was given, so the tests alter Slot directly and see the effect at the next call.
 * Maps covers the campaign; RunMaps begins a run on the same profile, whose map and hand are then
 * used instead. Several tests ask that the player can go on: free land, or a card that makes some,
 * must remain.
 */
#include "SlotsInUse.h"

#include "data/Creatures.h"
#include "engine/core/Contains.h"
#include "engine/core/Format.h"
#include "engine/math/Random.h"
#include "profile/world/WorldMapSession.h"

#include <limits>

class Maps : public Slots
{
protected:
    using Item = WorldMapTileItem;

    // Returns the very card that was gained. The tests look for it in the hand by its pointer, so
    // an equal copy would not do.
    WorldMapCard Gain(const Item& item)
    {
        const auto card = std::make_shared<Item>(item);
        Map.Gain({card});
        return card;
    }
    void Win(const char* stage) { Slot.Game.SetStageClearInfo(stage, {.Gem = 1}); }
    // A spade goes to the pile first, not into the hand, and has to be drawn before it can be
    // played.
    WorldMapCard Spade()
    {
        Gain({.SpellType = WorldMapSpellType::ReturnToHand});
        return Map.DrawReclaimCard();
    }

    UserProfile Slot{-1};
    // Built on Slot, so it has to be declared after it.
    WorldMapSession Map{Slot};
};

TEST_F(Maps, ShowTheFirstTowerBeforeAnyVictory)
{
    ASSERT_EQ(Map.Stages().size(), 1u);
    EXPECT_EQ(Map.Stages()[0].Stage->UniqueID, "OriginDepths");
    EXPECT_EQ(Map.Stages()[0].Place, (Cell{0, 0}));
    EXPECT_TRUE(Map.Stages()[0].IsOpen);
    EXPECT_TRUE(Map.Reach().empty());

    Win("OriginDepths");
    ASSERT_EQ(Map.Stages().size(), 1u);
    EXPECT_TRUE(Map.Stages()[0].IsWon);
    EXPECT_EQ(Map.Reach().size(), 19u);
}

TEST_F(Maps, HoldOnePieceOfLandInOnePlace)
{
    // A second record for {0, 0}, which already has land. The earlier one wins, so the plains stay
    // and the count is still the starting 13.
    Slot.Belongings().TileInfos.push_back({WorldMapTileType::Desert, 0, 0});
    Slot.World.PostProcess();
    EXPECT_EQ(Map.Land().size(), 13u);
    EXPECT_EQ(Slot.World.GetTileInfo(Cell{0, 0})->TileType, WorldMapTileType::Plains);
}

// What lies there comes from a slot, which somebody else may have written.
TEST_F(Maps, EndWhereTheWorldDoes)
{
    auto& land = Slot.Belongings().TileInfos;
    for (const int far : {17, 100'000, std::numeric_limits<int>::min()})
        land.push_back({WorldMapTileType::Desert, 0, far});
    // Dividing by 300 and taking the rest gives 90,000 different places (i = 301 lies at 1, 1), so
    // dropping duplicates can't bring the list below 33 * 27 = 891; only a limit to the world can.
    for (int i = 0; i < 90'000; ++i)
        land.push_back({WorldMapTileType::Desert, i / 300, i % 300});
    Slot.World.PostProcess();
    EXPECT_LT(land.size(), 33u * 27u);
}

TEST_F(Maps, KeepUnseenWhatOnlyANewerGameKnows)
{
    constexpr auto NewBuilding = static_cast<WorldMapBuildingType>(40);
    constexpr auto NewLand = static_cast<WorldMapTileType>(40);
    Win("OriginDepths");
    auto& land = Slot.Belongings().TileInfos;
    Slot.World.GetTileInfo(Cell{1, 0})->Building = NewBuilding;
    // A land record gives its two numbers in the opposite order to Cell: 2, 0 here is Cell{0, 2}
    // below.
    land.push_back({NewLand, 2, 0});
    Gain({.BuildingType = NewBuilding});
    Gain({.TileType = NewLand});
    Gain({.StageUniqueID = "SunkenLibrary"});
    Slot.World.PostProcess();

    // The new land is stored but not shown, so 13 pieces are seen while 14 are kept. Though
    // unseen, it still occupies its place, and so does the new building, which a spade may not
    // take away either.
    EXPECT_EQ(Map.Land().size(), 13u);
    EXPECT_TRUE(Map.Cards().empty());
    EXPECT_FALSE(Map.MustLayStages()) << "he has none that he could lay";
    EXPECT_TRUE(Slot.World.AllBuildings().empty());
    const auto armory = Gain({.BuildingType = WorldMapBuildingType::Armory});
    const auto plains = Gain({.TileType = WorldMapTileType::Plains});
    EXPECT_FALSE(Contains(Map.PlacesFor(armory), Cell{1, 0}));
    EXPECT_FALSE(Contains(Map.PlacesFor(plains), Cell{0, 2}));
    EXPECT_FALSE(Contains(Map.PlacesFor(Spade()), Cell{1, 0}));
    EXPECT_EQ(land.size(), 14u);
    // The three unknown cards, the armory, the plains and the drawn spade.
    EXPECT_EQ(Slot.Belongings().TileInventory.size(), 6u);
}

TEST_F(Maps, TakeLandOnlyAtTheirEdgeAndNearAVictory)
{
    const WorldMapCard forest = Gain({.TileType = WorldMapTileType::Forest});
    EXPECT_TRUE(Map.PlacesFor(forest).empty()) << "nothing is won yet";
    Win("OriginDepths");
    const std::vector<Cell> places = Map.PlacesFor(forest);
    ASSERT_FALSE(places.empty());
    // Either condition alone isn't enough: a place at the edge may lie too far from a won stage,
    // and one in reach may have land already.
    for (Cell place : places)
        EXPECT_TRUE(Contains(Map.Edge(), place) && Contains(Map.Reach(), place));

    EXPECT_FALSE(Map.Play(forest, {0, 0})) << "there is land already";
    EXPECT_FALSE(Map.Play(forest, {9, 9})) << "out of reach";
    EXPECT_TRUE(Contains(Map.Cards(), forest));
    const std::size_t before = Map.Land().size();
    const auto played = Map.Play(forest, places[0]);
    ASSERT_TRUE(played && played->NewLand);
    EXPECT_EQ(played->NewLand->GridPos(), places[0]);
    EXPECT_EQ(played->NewLand->TileType, WorldMapTileType::Forest);
    EXPECT_EQ(Map.Land().size(), before + 1);
    EXPECT_TRUE(Map.Cards().empty());
    EXPECT_FALSE(Map.Play(forest, Map.Edge()[0])) << "a card is played once";
}

TEST_F(Maps, BuildOnFreeLandThatSuitsTheBuilding)
{
    const WorldMapCard stage = Gain({.StageUniqueID = "RuinedPassages"}),
                       farm = Gain({.BuildingType = WorldMapBuildingType::Farm}),
                       mine = Gain({.BuildingType = WorldMapBuildingType::GoldMine});
    EXPECT_TRUE(Map.PlacesFor(mine).empty()) << "there is no mountain";
    EXPECT_FALSE(Map.Play(stage, {0, 0})) << "the first tower stands there";
    EXPECT_EQ(Map.Play(stage, {0, 1})->NewStage->UniqueID, "RuinedPassages");
    EXPECT_FALSE(Map.Play(farm, {0, 1}));
    EXPECT_EQ(Map.Play(farm, {1, 0})->NewBuilding, WorldMapBuildingType::Farm);
    EXPECT_EQ(Map.Stages().size(), 2u);
    EXPECT_FALSE(Contains(Map.PlacesFor(Gain({.StageUniqueID = "Respite"})), Cell{1, 0}));
}

TEST_F(Maps, GiveBackAllThatStandsOnReclaimedLand)
{
    Win("OriginDepths");
    Map.Play(Gain({.BuildingType = WorldMapBuildingType::Farm}), {1, 0});
    // Reclaiming gives back what stood on the land first and then the land itself, each as a card.
    // The building flag stays false because the farm is on another place.
    const auto tower = Map.Play(Spade(), {0, 0});
    ASSERT_TRUE(tower);
    EXPECT_TRUE(tower->IsLandGone && tower->IsStageGone && !tower->IsBuildingGone);
    ASSERT_EQ(tower->Gained.size(), 2u);
    EXPECT_EQ(tower->Gained[0]->StageUniqueID, "OriginDepths");
    EXPECT_EQ(tower->Gained[1]->TileType, WorldMapTileType::Plains);
    EXPECT_EQ(Map.Cards(), tower->Gained) << "the spade is spent";
    EXPECT_TRUE(Map.Stages().empty());
    EXPECT_EQ(Map.Play(Spade(), {1, 0})->Gained[0]->BuildingType, WorldMapBuildingType::Farm);
    EXPECT_FALSE(Map.Play(Spade(), {1, 0})) << "there is nothing left";
}

// Its track is chosen in the laboratory, and goes with it: at once, not from the next visit on.
TEST_F(Maps, LeadAnimaOnlyBesideItsLaboratory)
{
    using enum AnimaTrackType;
    const auto laboratory = Gain({.BuildingType = WorldMapBuildingType::AnimaLab});
    ASSERT_TRUE(Map.Play(laboratory, {1, 0}));
    Slot.Game.SelectedAnimaTrack = Elite;
    EXPECT_EQ(Slot.AnimaTrack(), Elite);

    const auto played = Map.Play(Spade(), {1, 0});
    ASSERT_TRUE(played);
    // The selected track itself isn't touched. AnimaTrack() falls back to Apprentice because no
    // laboratory stands on the map, and gives Elite again as soon as one is laid, so the choice
    // has to outlast BeginVisit.
    EXPECT_EQ(Slot.AnimaTrack(), Apprentice);
    Map.BeginVisit();

    ASSERT_TRUE(Map.Play(played->Gained[0], {-1, 0}));
    EXPECT_EQ(Slot.AnimaTrack(), Elite);
}

// Without a won stage and free land, nothing could ever be laid again.
TEST_F(Maps, KeepTheLastLandOnWhichTheWorldCanGrow)
{
    // The first tower stands at {0, 0}, the farm at {1, 0}, and {2, 0} is the one free place.
    // Before the victory no land can be added, so the spade may not take it; afterwards it may, as
    // new land can be laid near the tower.
    Slot.Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0},
                                   {WorldMapTileType::Plains, 0, 1, 0, WorldMapBuildingType::Farm},
                                   {WorldMapTileType::Plains, 0, 2}};
    const WorldMapCard spade = Spade();
    EXPECT_FALSE(Map.Play(spade, {2, 0})) << "the tower isn't won";
    EXPECT_TRUE(Contains(Map.Cards(), spade));
    Win("OriginDepths");
    EXPECT_TRUE(Map.Play(spade, {2, 0}));
    // Only the farm's land may go now: the tower's holds the one won stage from which land can
    // still grow.
    EXPECT_EQ(Map.PlacesFor(Spade()), (std::vector<Cell>{{1, 0}}));
}

// With all towers in the hand and nowhere to lay them, nobody could play on.
TEST_F(Maps, KeepTheLastFreePlaceForATower)
{
    // Once the tower's land is taken, {1, 0} is the last free place. The farm would fill it while
    // the tower waits in the hand, so the farm is refused and the tower accepted.
    Slot.Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0},
                                   {WorldMapTileType::Plains, 0, 1}};
    Win("OriginDepths");
    const WorldMapCard farm = Gain({.BuildingType = WorldMapBuildingType::Farm});
    const auto taken = Map.Play(Spade(), {0, 0});
    ASSERT_TRUE(taken);
    EXPECT_FALSE(Map.Play(farm, {1, 0}));
    EXPECT_TRUE(Map.Play(taken->Gained[0], {1, 0}));
    EXPECT_FALSE(Map.PlacesFor(taken->Gained[1]).empty()) << "and land grows around it";
}

TEST_F(Maps, LayLandBesideItsLike)
{
    Win("OriginDepths");
    const Cell first = Map.PlacesFor(Gain({.TileType = WorldMapTileType::Forest})).back();
    Map.Play(Map.Cards()[0], first);
    const WorldMapCard forest = Gain({.TileType = WorldMapTileType::Forest});
    // The difference of two places is a step; finding it among TileOffsets means that they are
    // neighbours.
    const Cell step = *Map.BestPlaceFor(forest) - first;
    EXPECT_TRUE(Contains(UserWorldProfile::TileOffsets, step));
    EXPECT_FALSE(WorldMapSession(Slot).BestPlaceFor(Gain({.StageUniqueID = "nowhere"})));
}

TEST_F(Maps, CastSpellsThatCanWork)
{
    using Spell = WorldMapSpellType;
    UserGameProfile& game = Slot.Game;
    const auto cast = [this](const Item& item) { return Map.Play(Gain(item)); };

    const int before = Slot.Campaign.Gems;
    // An IntValue of 1 brings 3 gems and one of 7 brings 7, which makes the 10 below.
    EXPECT_TRUE(cast({.SpellType = Spell::Gem, .IntValue = 1}));
    EXPECT_EQ(Slot.Campaign.Gems, before + 3);
    EXPECT_TRUE(cast({.SpellType = Spell::Gem, .IntValue = 7})) << "a gift of the day";
    EXPECT_EQ(Slot.Campaign.Gems, before + 10);
    EXPECT_EQ(cast({.SpellType = Spell::Story, .IntValue = 3})->Page,
              StandaloneTutorialType::Memoir3);
    EXPECT_FALSE(game.IsStandaloneTutorialAvailable(StandaloneTutorialType::Memoir3))
        << "it is found, whether he reads it now or not";
    EXPECT_EQ(Slot.Campaign.Gems, before + 15);
    EXPECT_EQ(cast({.SpellType = Spell::Unlock, .StringValue = "Heroic_Fisherman"})->NewHero,
              UnitType::Heroic_Fisherman);
    EXPECT_EQ(Slot.Stage.HeroUnit, UnitType::Heroic_Fisherman);
    EXPECT_EQ(cast({.SpellType = Spell::Unlock, .StringValue = "Dart"})->NewHero, NoUnit);

    // Without a StringValue, IntValue is the amount of gold. With one, it chooses the gift: 1
    // reloads, 2 a free placement of the named trap, 4 shop gold.
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 300}));
    EXPECT_EQ(game.AccumulatedBonusGold, 300);
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 1, .StringValue = "Bomb:3"}));
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 1, .StringValue = "4"}));
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 1, .StringValue = "some"}));
    // "Bomb:3" counts 3, "4" counts 4 and "some", which holds no number, counts 1: together 8.
    EXPECT_EQ(game.AccumulatedReloadStacks, 8);
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 2, .StringValue = "Dart"}));
    EXPECT_EQ(*game.AccumulatedFreeTrapPlacements.Find("Dart"), 1);
    EXPECT_TRUE(cast({.SpellType = Spell::BonusGold, .IntValue = 4, .StringValue = "125"}));
    EXPECT_EQ(Slot.Belongings().ShopGold, 125);
    EXPECT_TRUE(Map.Cards().empty());

    // An unknown trap or an amount that isn't a number makes Play refuse, and a refused card isn't
    // spent.
    EXPECT_FALSE(cast({.SpellType = Spell::BonusGold, .IntValue = 2, .StringValue = "Nothing"}));
    EXPECT_FALSE(cast({.SpellType = Spell::BonusGold, .IntValue = 4, .StringValue = "much"}));
    EXPECT_EQ(Map.Cards().size(), 2u) << "they stay";
}

TEST_F(Maps, KeepReclaimCardsOnTheirPile)
{
    EXPECT_FALSE(Map.DrawReclaimCard());
    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    EXPECT_EQ(Map.ReclaimCards(), 2);
    const WorldMapCard drawn = Map.DrawReclaimCard();
    EXPECT_TRUE(Contains(Map.Cards(), drawn));
    EXPECT_EQ(Map.ReclaimCards(), 1);
    // A new visit lays a drawn but unplayed spade back: 1 + 1 on the pile.
    Map.BeginVisit();
    EXPECT_EQ(Map.ReclaimCards(), 2);
    EXPECT_TRUE(Map.Cards().empty());
}

TEST_F(Maps, ThrowAwayWhatIsNotNeededLater)
{
    using Building = WorldMapBuildingType;
    using Spell = WorldMapSpellType;
    // The flag tells whether ThrowAway accepts the card. Land, farms and gems may go; a shop, a
    // library, a stage, a story, an unlock and an item named by StringValue have to stay.
    const std::pair<Item, bool> cases[] = {
        {{.TileType = WorldMapTileType::Sea}, true}, {{.BuildingType = Building::Farm}, true},
        {{.BuildingType = Building::Shop}, false},   {{.BuildingType = Building::Library}, false},
        {{.StageUniqueID = "Respite"}, false},       {{.SpellType = Spell::Gem}, true},
        {{.SpellType = Spell::Story}, false},        {{.SpellType = Spell::Unlock}, false},
        {{.StringValue = "Common_RerollDie"}, false}};
    for (const auto& [item, mayGo] : cases)
    {
        const WorldMapCard card = Gain(item);
        EXPECT_EQ(Map.ThrowAway(card), mayGo);
        EXPECT_FALSE(Map.ThrowAway(card)) << "no longer there, or it has to stay";
        EXPECT_EQ(Contains(Map.Cards(), card), !mayGo);
    }
}

// Whoever has no free land needs one of these to go on.
TEST_F(Maps, KeepTheLastCardThatMakesRoom)
{
    Win("OriginDepths");
    Slot.Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0},
                                   {WorldMapTileType::Plains, 0, 1, 0, WorldMapBuildingType::Farm}};
    const WorldMapCard forest = Gain({.TileType = WorldMapTileType::Forest}), spade = Spade();
    EXPECT_TRUE(Map.MayThrowAway(forest));
    // Either card could make room, so one may go as long as the other stays; after this the forest
    // is the last.
    EXPECT_TRUE(Map.ThrowAway(spade));
    EXPECT_FALSE(Map.ThrowAway(forest));
    const WorldMapCard another = Spade();
    EXPECT_TRUE(Map.ThrowAway(forest));
    EXPECT_FALSE(Map.ThrowAway(another));
    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    EXPECT_TRUE(Map.ThrowAway(another)) << "one lies on the pile";

    const WorldMapCard last = Map.DrawReclaimCard();
    Gain({.StageUniqueID = "RuinedPassages"});
    auto& land = Slot.Belongings().TileInfos;
    land.push_back({WorldMapTileType::Plains, 0, 2});
    // One free place less one stage in the hand leaves none. The second place below leaves 2 - 1 =
    // 1, and the spade is no longer needed.
    EXPECT_FALSE(Map.MayThrowAway(last)) << "the stage will take that place";
    land.push_back({WorldMapTileType::Plains, 0, 3});
    EXPECT_TRUE(Map.MayThrowAway(last));
}

TEST_F(Maps, AskForStagesToBeLaidWhileThatIsPossible)
{
    EXPECT_FALSE(Map.MustLayStages());
    Gain({.StageUniqueID = "RuinedPassages"});
    EXPECT_TRUE(Map.MustLayStages());
    Slot.Belongings().TileInfos = {{WorldMapTileType::Plains, 0, 0}}; // the first tower's
    EXPECT_FALSE(Map.MustLayStages()) << "there is no room";
    const WorldMapCard forest = Gain({.TileType = WorldMapTileType::Forest});
    EXPECT_FALSE(Map.MustLayStages()) << "land that can't be laid makes none";
    Win("OriginDepths");
    EXPECT_TRUE(Map.MustLayStages());
    std::erase(Slot.Belongings().TileInventory, forest);
    EXPECT_FALSE(Map.MustLayStages());
    Gain({.SpellType = WorldMapSpellType::ReturnToHand});
    EXPECT_FALSE(Map.MustLayStages()) << "a spade that fits nowhere makes none";
    // The spade could not take the won tower's land, the only piece there was. It can take the
    // farm's, and that land can be laid anew, so there is a way to make room.
    Slot.Belongings().TileInfos.push_back(
        {WorldMapTileType::Plains, 0, 1, 0, WorldMapBuildingType::Farm});
    EXPECT_TRUE(Map.MustLayStages());
}

// However the program ends, what the player owns lies either on the board or in his hand.
TEST_F(Maps, LoseAndDoubleNothingInAnySavedState)
{
    // Adds up land, stages and buildings on the board and in the hand. Laying or reclaiming moves
    // a thing from one to the other, so the three sums must not change.
    const auto count = [](UserProfile& slot) {
        const WorldMapSession map(slot);
        std::array<std::size_t, 3> things = {map.Land().size(), map.Stages().size()};
        for (const WorldMapTileInfo& tile : map.Land())
            things[2] += tile.HasBuilding();
        for (const WorldMapCard& card : map.Cards())
        {
            things[0] += card->IsTile();
            things[1] += !card->StageUniqueID.empty();
            things[2] += card->BuildingType != WorldMapBuildingType::Empty;
        }
        return things;
    };
    // A numbered slot, since the profile is read back from its file after each play.
    UserProfile slot(0);
    WorldMapSession map(slot);
    slot.Game.SetStageClearInfo("OriginDepths", {.Gem = 1});
    const auto gain = [&](const Item& item) { map.Gain({std::make_shared<Item>(item)}); };
    for (const char* stage : {"RuinedPassages", "GroveVault", "Respite"})
        gain({.StageUniqueID = stage});
    for (int i = 0; i < 6; ++i)
        gain({.TileType = i % 2 ? WorldMapTileType::Forest : WorldMapTileType::Mountain});
    gain({.BuildingType = WorldMapBuildingType::Farm});
    gain({.BuildingType = WorldMapBuildingType::GoldMine});
    for (int i = 0; i < 100; ++i)
        gain({.SpellType = WorldMapSpellType::ReturnToHand});

    const auto all = count(slot);
    Random random(7);
    int plays = 0;
    for (int attempt = 0; attempt < 100; ++attempt)
    {
        // About one attempt in four draws a spade; the others take a random card from the hand.
        // Attempts without a card or with a refused play are passed over.
        const WorldMapCard card =
            random.OneIn(4) ? map.DrawReclaimCard() : random.Item(map.Cards());
        if (!card || !map.Play(card, random.Item(map.PlacesFor(card))))
            continue;
        ++plays;
        // Nothing here calls Save: Play itself must have handed over the new state, and Flush only
        // brings it to the disk.
        SaveFile::Flush();
        UserProfile saved(0);
        ASSERT_EQ(count(saved), all) << "after " << plays << " plays";
        // Spades are in none of the three sums, so their pile is compared by itself. Nor do the
        // sums tell board from hand, so the land on the board is compared too.
        ASSERT_EQ(saved.World.ReclaimSpellCardStack, slot.World.ReclaimSpellCardStack);
        ASSERT_EQ(WorldMapSession(saved).Land().size(), map.Land().size());
    }
    // Keeps the test from passing with hardly a play made.
    EXPECT_GT(plays, 30);
}

// ------------------------------------------------------------------------------------------- runs

class RunMaps : public Maps
{
protected:
    // Map already exists when the run begins, so the session must look up at each call whether the
    // run or the campaign is on.
    RunMaps() { Slot.Stage.Run.Begin("warden", 0); }

    WorldMapCard Next(const char* stage)
    {
        Item card{.StageUniqueID = stage, .IntValue = 2};
        Slot.Stage.Run.SetNextStage(card, 5);
        Map.BeginVisit();
        return Map.Cards().back();
    }
};

TEST_F(RunMaps, LieAsTheirSeedSays)
{
    const auto land = [](UserProfile& slot) {
        std::string text;
        for (const WorldMapTileInfo& tile : WorldMapSession(slot).Land())
            text += Format("{0} {1} {2} ", tile.Col, tile.Row, NameOf(tile.TileType));
        return text;
    };
    EXPECT_EQ(Map.Land().size(), 36u);
    UserProfile later(-1);
    // Only the seed is carried over, with an empty stage record so that Continue finds a run to go
    // on with. Equal land can then come only from the seed.
    later.Stage.Run.StartSeed = Slot.Stage.Run.StartSeed;
    later.Stage.Run.StageInfos.emplace_back();
    ASSERT_TRUE(later.Stage.Run.Continue());
    EXPECT_EQ(land(later), land(Slot));
    EXPECT_TRUE(Map.Edge().empty());
    Slot.Stage.Run.IsOn = false;
    EXPECT_EQ(Map.Land().size(), 13u) << "the campaign's lies as before";
}

TEST_F(RunMaps, OpenTheirPresentStageUntilItIsWon)
{
    const WorldMapCard card = Next("DangerZone");
    EXPECT_EQ(card->IntValue, 2);
    Map.BeginVisit();
    // The stage isn't laid yet, so the second visit finds its card in the hand and must not add
    // another.
    EXPECT_EQ(Map.Cards().size(), 1u) << "it comes back once";
    const Cell place = Map.PlacesFor(card).front();
    ASSERT_TRUE(Map.Play(card, place));
    ASSERT_EQ(Map.Stages().size(), 1u);
    EXPECT_EQ(Map.Stages()[0].Index, 0);
    EXPECT_TRUE(Map.Stages()[0].IsOpen);
    const WorldMapCard stray = Gain({.StageUniqueID = "DangerZone"});
    EXPECT_FALSE(Map.MustLayStages()) << "one that can't be laid keeps nobody from it";
    std::erase(Slot.Belongings().TileInventory, stray);

    // Winning closes the stage but leaves it on its place, which is why the next one is refused
    // there.
    Slot.Stage.Run.ProcessStageClear(100, 20, 0);
    EXPECT_FALSE(Map.Stages()[0].IsOpen);
    const WorldMapCard next = Next("Respite");
    EXPECT_FALSE(Map.Play(next, place)) << "one stage to a place";
    EXPECT_TRUE(Map.Play(next, Map.PlacesFor(next).front()));
    EXPECT_TRUE(Map.Cards().empty());
}

// A run that an older game has begun may have its stages where no land lies any more.
TEST_F(RunMaps, GiveBackAStageWhoseLandHasGone)
{
    // The won case comes first, so that after the loop the card of the unwon stage is still in the
    // hand for the last check.
    for (const bool isWon : {true, false})
    {
        const WorldMapCard card = Next("DangerZone");
        ASSERT_TRUE(Map.Play(card, Map.PlacesFor(card).front()));
        if (isWon)
            Slot.Stage.Run.ProcessStageClear(100, 20, 0);
        // Moves the laid stage to a column where the run has no land.
        Slot.Stage.Run.CurrentStageInfo()->InstalledCol = 9;
        Map.BeginVisit();
        ASSERT_EQ(Map.Cards().size(), isWon ? 0u : 1u) << "nobody needs what he has won";
    }
    EXPECT_FALSE(Map.PlacesFor(Map.Cards().front()).empty());
}

TEST_F(RunMaps, AskAgainForAStageThatOnlyAnotherGameKnows)
{
    RoguelikeRun& run = Slot.Stage.Run;
    for (const std::size_t won : {0u, 1u})
    {
        Next("DangerZone");
        run.CurrentStageInfo()->StageUniqueID = "SunkenHall";
        // With 0 gems the unknown stage counts as not won and Continue drops it, leaving 0
        // records. With 1 it counts as won and stays, leaving 1.
        run.CurrentStageInfo()->Gem = static_cast<int>(won);
        ASSERT_TRUE(run.Continue());
        EXPECT_EQ(run.StageInfos.size(), won) << "what is won stays";
    }
}

TEST_F(RunMaps, NeedNoPlayingOfGemsThatWereBought)
{
    const auto gem = std::make_shared<Item>(Item{.SpellType = WorldMapSpellType::Gem});
    // False means that no card is left to play: in a run the gems go straight to the run's own.
    EXPECT_FALSE(Map.TakeBought(gem));
    EXPECT_TRUE(Map.Cards().empty());
    EXPECT_EQ(Slot.Stage.Run.Own.Gems, WorldMapSession::GemsOf(*gem));
    Slot.Stage.Run.IsOn = false;
    const std::size_t before = Map.Cards().size();
    EXPECT_TRUE(Map.TakeBought(gem)) << "in the campaign it is a card";
    EXPECT_EQ(Map.Cards().size(), before + 1);
}

TEST_F(RunMaps, LeaveTheCampaignAsItIs)
{
    const int gems = Slot.Game.PermanentBonusGem;
    const auto gem = std::make_shared<Item>(Item{.SpellType = WorldMapSpellType::Gem});
    const auto forest = std::make_shared<Item>(Item{.TileType = WorldMapTileType::Forest});
    Map.Gain({gem, forest});
    EXPECT_TRUE(Map.Play(gem));
    // A gem spell without an IntValue brings 3. Both Own.Gems and BonusGems of the run take them,
    // and the campaign's PermanentBonusGem does not.
    EXPECT_EQ(Slot.Stage.Run.Own.Gems, 3);
    EXPECT_EQ(Slot.Stage.Run.BonusGems, 3);
    EXPECT_EQ(Slot.Game.PermanentBonusGem, gems);
    EXPECT_TRUE(Map.PlacesFor(forest).empty()) << "nobody lays land in a run";
    EXPECT_TRUE(Map.ThrowAway(forest));
    Slot.Stage.Run.IsOn = false;
    EXPECT_TRUE(Map.Cards().empty());
}
