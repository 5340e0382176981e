// What the tables must keep to however they are balanced: nothing is named that does not exist, and
// what the rules and windows rely on is there.
#include "TablesInUse.h"
#include "data/GameConstants.h"
#include "data/progress/DifficultyData.h"
#include "data/progress/KillStreakData.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "data/roguelike/RoguelikeDataManager.h"
#include "data/stages/StageData.h"
#include "data/stages/StageMissionData.h"
#include "data/stages/TilesetData.h"
#include "data/traps/ConsumableTrapData.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/units/EnemyData.h"
#include "data/world/WorldMapBuildingData.h"
#include "data/world/WorldMapTileData.h"
#include "data/world/WorldMapTileItem.h"
#include "engine/sprites/Collection.h"

#include <algorithm>
#include <set>

namespace
{
// The helpers here encode the rule the tests share for references: an empty name means none is
// wanted, and a name that is there must lead to an entry.
class RealTables : public Catalog
{
protected:
    static bool IsStage(const std::string& id)
    {
        // The empty id is answered before the lookup, so an entry without a stage passes.
        return id.empty() || DataManager::GetStageData(id);
    }

    // Checks both halves of a condition on their own, stage with mission and purchase; whose
    // appears in the failure message to point at the entry to correct.
    static void CheckCondition(const UnlockCondition& condition, const std::string& whose)
    {
        // StageMission is an index, so with 3 missions 2 passes and 3 fails. The empty test has to
        // come first, because the lookup's result is dereferenced. ssize keeps the comparison
        // signed, so a negative index passes too.
        EXPECT_TRUE(condition.Stage.empty() ||
                    condition.StageMission <
                        std::ssize(DataManager::GetStageMissionData(condition.Stage)->Datas))
            << whose;
        EXPECT_TRUE(condition.Purchase.empty() || DataManager::GetShopItemData(condition.Purchase))
            << whose;
    }
};
} // namespace

TEST_F(RealTables, HoldEveryTrapButTheCircuitPieces)
{
    for (TrapType type : ValuesOf<TrapType>())
    {
        const TrapData* trap = DataManager::GetTrapData(type);
        // These three are kinds of trap in the enum, but the tables hold no data of their own for
        // them.
        const bool isPiece = type == TrapType::Circuit_Wire || type == TrapType::Circuit_Button ||
                             type == TrapType::Circuit_Delay;
        // Works in both directions: an ordinary trap without data fails, and so does a circuit
        // piece that has been given some.
        ASSERT_EQ(trap == nullptr, isPiece) << NameOf(type);
        if (!trap)
            continue;
        // An ASSERT, since the next line dereferences the condition.
        ASSERT_TRUE(trap->UnlockCondition) << trap->Name;
        EXPECT_TRUE(IsStage(trap->UnlockCondition->Stage)) << trap->Name;
        for (const CharmData& charm : trap->CharmDatas)
            for (const UnlockCondition& condition : charm.UnlockConditions)
                CheckCondition(condition, charm.Name());
        // Walks whatever tiers a trap has, so the least price also holds for traps outside the
        // ordered list below.
        for (const auto& [tier, traits] : trap->Traits)
            for (const TrapTraitData& trait : traits)
                EXPECT_GE(trait.Price, GameConstants::MinimumTrapTraitCost) << trait.Name;
    }
    // Traps in this list have to meet stricter demands than the rest: a least price, a fixed
    // number of charms and traits, and an upgrade group.
    for (TrapType type : GameConstants::OrderedTrapList)
    {
        // Dereferenced without a test: the loop above has stopped the test if an ordinary trap
        // lacks data. A circuit piece must therefore not be put in the list.
        const TrapData& trap = *DataManager::GetTrapData(type);
        EXPECT_GE(trap.Price, GameConstants::MinimumTrapCost) << trap.Name;
        EXPECT_EQ(trap.CharmDatas.size(), 3u) << trap.Name;
        // Has to stop the test, because the sum below dereferences the tiers. They must be keyed
        // 1, 2 and 3.
        ASSERT_EQ(trap.Traits.Size(), 3u) << trap.Name;
        // Just the sum is fixed, not the split: 3 + 3 + 2 passes as well as 4 + 2 + 2.
        EXPECT_EQ(trap.Traits.Find(1)->size() + trap.Traits.Find(2)->size() +
                      trap.Traits.Find(3)->size(),
                  8u)
            << trap.Name;
        EXPECT_TRUE(DataManager::GetUpgradeGroupData(type)) << trap.Name;
    }
}

TEST_F(RealTables, HoldEveryCreatureAndConsumable)
{
    for (UnitType type : ValuesOf<UnitType>())
        EXPECT_TRUE(DataManager::GetEnemyData(type)) << NameOf(type);
    for (ConsumableTrapType type : ValuesOf<ConsumableTrapType>())
    {
        const auto* consumable = DataManager::GetConsumableTrapData(type);
        // Stops here when the entry is missing, as the lines below read from it.
        ASSERT_TRUE(consumable) << NameOf(type);
        EXPECT_TRUE(consumable->UnlockCondition && IsStage(consumable->UnlockCondition->Stage));
        EXPECT_GT(consumable->MaxStack, 0);
    }
}

TEST_F(RealTables, ShowEveryTrapAndConsumableByItsIcon)
{
    // Icons are names in the tables, so a misspelt one would otherwise show up no earlier than on
    // the screen. A negative id counts as not found.
    const Collection& pictures = Collection::Get("UI");
    // Goes through the table and not the enum, so the circuit pieces, which have no entry, need no
    // exception here.
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        EXPECT_GE(pictures.IdOf(trap.Icon), 0) << trap.Icon;
    // Relies on an entry for each consumable, which the test before this one demands.
    for (ConsumableTrapType type : ValuesOf<ConsumableTrapType>())
        EXPECT_GE(pictures.IdOf(DataManager::GetConsumableTrapData(type)->Icon), 0) << NameOf(type);
}

TEST_F(RealTables, LeadFromStageToStageUpToThePeak)
{
    // Ids of the stages passed so far. The order of the table matters: a prerequisite must stand
    // above the stage that names it.
    std::set<std::string> open;
    std::set<std::pair<int, int>> cells;
    for (const StageData& stage : DataManager::GetStageDatas())
    {
        // Asked before the stage's own id goes in, so a stage cannot open itself, and no ring of
        // stages can pass. "Hidden" is accepted although it need not be the id of a stage.
        EXPECT_TRUE(stage.Prerequisite.empty() || stage.Prerequisite == "Hidden" ||
                    open.contains(stage.Prerequisite))
            << stage.UniqueID;
        // insert reports false in second when the id was there already, which makes this the test
        // for duplicates.
        EXPECT_TRUE(open.insert(stage.UniqueID).second) << stage.UniqueID;
        // No two stages may share a place on the grid.
        EXPECT_TRUE(cells.emplace(stage.GridRow, stage.GridCol).second) << stage.UniqueID;
        EXPECT_NE(stage.OrderKey(), "X") << stage.UniqueID;

        const auto* missions = DataManager::GetStageMissionData(stage.UniqueID);
        ASSERT_TRUE(missions) << stage.UniqueID;
        // One to six missions; an empty list fails as well.
        EXPECT_TRUE(!missions->Datas.empty() && missions->Datas.size() <= 6) << stage.UniqueID;
        std::set<std::string> things; // one counter serves all missions about things
        for (const StageMissionData& mission : missions->Datas)
        {
            // Rewards are either rolled or written out, and written ones must number exactly
            // three.
            EXPECT_TRUE(mission.GenerateRandomRewards || mission.Rewards.size() == 3);
            // A set, so two missions about the same decoration count once, while missions about
            // two different ones break the limit below.
            if (!mission.ObjectiveDecorationType.empty())
                things.insert(mission.ObjectiveDecorationType);
        }
        EXPECT_LE(things.size(), 1u) << stage.UniqueID;
        // Having no fixed rewards is fine, but one that is listed must give at least 1.
        for (const StageMissionRewardData& reward : missions->FixedRewards)
            EXPECT_GE(reward.IntValue, 1) << stage.UniqueID;
    }
    // The code refers to these stages by constant, so renaming one in the table alone has to fail
    // here.
    for (auto id : {GameConstants::Stage_L1, GameConstants::Stage_L2, GameConstants::Stage_L3,
                    GameConstants::Stage_DemoEnd, GameConstants::Stage_Last})
        EXPECT_TRUE(DataManager::GetStageData(id)) << id;
}

// The first lessons show certain cards at certain moments.
TEST_F(RealTables, GrantWhatTheTutorialShows)
{
    // Fixes the chain OriginDepths, RuinedPassages, GroveVault. Its first two stages must give no
    // fixed rewards.
    EXPECT_EQ(DataManager::GetStageData("RuinedPassages")->Prerequisite, "OriginDepths");
    EXPECT_EQ(DataManager::GetStageData("GroveVault")->Prerequisite, "RuinedPassages");
    EXPECT_TRUE(DataManager::GetStageMissionData("OriginDepths")->FixedRewards.empty());
    EXPECT_TRUE(DataManager::GetStageMissionData("RuinedPassages")->FixedRewards.empty());
    EXPECT_GE(DataManager::GetStageData("RuinedPassages")->FreeBarricadeCount, 1);

    // at() throws on an empty list, so a missing reward fails the test and nothing is read past
    // the end.
    const auto& rewards = DataManager::GetStageMissionData("GroveVault")->FixedRewards;
    EXPECT_EQ(rewards.at(0).RewardType, StageMissionRewardType::WorldMapTile);
    EXPECT_EQ(rewards.at(0).StringValue, "random");
    // Counts the stages that GroveVault opens directly; a stage further down the chain does not
    // count.
    const auto followers =
        std::ranges::count(DataManager::GetStageDatas(), "GroveVault", &StageData::Prerequisite);
    // Rewards and newly opened stages are added up: one reward and two followers are enough, and
    // so are three rewards alone.
    EXPECT_GE(std::ssize(rewards) + followers, 3);
}

TEST_F(RealTables, DescribeRunesByValuesThatTheyHave)
{
    for (DifficultyType type : ValuesOf<DifficultyType>())
    {
        const DifficultyData* rune = DataManager::GetDifficultyData(type);
        // The order of the tests matters: rune and its condition are shown to exist before
        // anything is read through them.
        ASSERT_TRUE(rune && rune->UnlockCondition && rune->MaxLevel() > 0) << NameOf(type);
        EXPECT_TRUE(IsStage(rune->UnlockCondition->Stage)) << NameOf(type);
        EXPECT_LE(rune->DescParameters.size(), 3u) << NameOf(type);
        // A parameter must be present at each level, not just the first, or the description would
        // lack a value once the rune is raised.
        for (const StatMap& level : rune->LevelValues)
            for (const std::string& parameter : rune->DescParameters)
                EXPECT_TRUE(level.Contains(parameter)) << NameOf(type) << " " << parameter;
    }
}

TEST_F(RealTables, HoldSkillsSigilsAndShopGoodsThatExist)
{
    // None is a member of the enum without data, hence the exception.
    for (SkillType type : ValuesOf<SkillType>())
        EXPECT_TRUE(type == SkillType::None || DataManager::GetSkillData(type)) << NameOf(type);
    for (const auto& [id, skill] : DataManager::GetHeroSkillDatas())
        for (const std::string& prerequisite : skill.Prerequisites())
            EXPECT_TRUE(DataManager::GetHeroSkillData(prerequisite)) << id;
    EXPECT_GE(DataManager::GetSigilDatas().Size(), 24u);
    // The condition is dereferenced directly, so a sigil must have one even if it is empty inside.
    for (const auto& [name, sigil] : DataManager::GetSigilDatas())
        CheckCondition(*sigil.UnlockCondition, name);

    // Goods that are asked for by name; a renamed key in the table has to fail here.
    for (const char* item : {"TrapSlot", "SigilSlot", "Card_Reclaim", "Card_UnlockFisherman"})
        EXPECT_TRUE(DataManager::GetShopItemData(item)) << item;
    EXPECT_TRUE(RoguelikeDataManager::GetShopItemData("Card_Gem"));
    // Both shops keep to the same rule. One getter returns a reference and the other a pointer,
    // hence the single ampersand.
    for (const auto* shop :
         {&DataManager::GetShopItemDatas(), RoguelikeDataManager::GetShopItemDatas()})
        for (const auto& [key, item] : *shop)
        {
            // Empty when the string names no trap, which is tested before it is used below.
            const auto trap = FindValue<TrapType>(item.StringValue);
            // What an item's string may be: nothing, a tile item, a sigil, or a trap whose charm
            // is picked by IntValue. A string that fits none of these names goods that do not
            // exist.
            EXPECT_TRUE(item.StringValue.empty() ||
                        DataManager::ShopItemTypeToTileItem(item.StringValue) ||
                        DataManager::GetSigilData(item.StringValue) ||
                        (trap && DataManager::GetTrapCharmData(*trap, item.IntValue)))
                << key;
        }
}

TEST_F(RealTables, GiveEveryRunItsStagesAndKits)
{
    // Bands of difficulty with both ends included, each needing at least three stages. 7 and 8 lie
    // in no band, so stages of that difficulty help none of them.
    for (auto [least, most] : {std::pair{1, 3}, {4, 6}, {9, 12}, {13, 16}, {17, 20}})
    {
        const auto pool = RoguelikeDataManager::GetAllRoguelikeStagePoolData();
        EXPECT_GE(std::ranges::count_if(pool,
                                        [=](const auto* stage) {
                                            // An entry whose stage cannot be found does not count,
                                            // even if its difficulty fits.
                                            return stage->StageData() &&
                                                   stage->BaseDifficulty >= least &&
                                                   stage->BaseDifficulty <= most;
                                        }),
                  3)
            << least;
    }
    const auto kits = RoguelikeDataManager::GetAllRoguelikeKitData();
    // With nothing achieved exactly one kit is open: none would leave no way to begin, and a
    // second would need no unlocking.
    EXPECT_EQ(RoguelikeDataManager::GetUnlockedRoguelikeKits({}).size(), 1u);
    for (const RoguelikeKitData* kit : kits)
    {
        // Room that must stay free in the deck: with a deck of 12 a kit may bring 7 traps at most.
        constexpr int WonOnTheWay = 5;
        EXPECT_LE(std::ssize(kit->TrapTypes) + WonOnTheWay, kit->DeckSize) << kit->Index;
        // Starts at the largest int so that the first price replaces it.
        int cheapest = std::numeric_limits<int>::max();
        for (TrapType trap : kit->TrapTypes)
            cheapest = std::min(cheapest, DataManager::GetTrapData(trap)->Price);
        // The starting gold must pay for three of the cheapest trap: at 150 apiece the kit needs
        // 450.
        EXPECT_GE(kit->StartingGold, 3 * cheapest) << kit->Index;
        EXPECT_LE(kit->Consumables.size(), 1u) << kit->Index;
        for (const std::string& relic : kit->RelicIndices)
            EXPECT_TRUE(RoguelikeDataManager::GetRelicItemData(relic)) << relic;
        // Stays empty both for a kit without a condition and for one whose condition names no kit;
        // both pass below.
        const std::string before =
            kit->UnlockCondition ? kit->UnlockCondition->ClearWithKitIndex : "";
        EXPECT_TRUE(before.empty() || RoguelikeDataManager::GetRoguelikeKitData(before))
            << kit->Index;
    }
    EXPECT_GE(RoguelikeDataManager::GetRelicItemDatas()->Size(), 90u);
}

TEST_F(RealTables, DressEveryTilesetCompletely)
{
    // A fixed seed makes the picks the same on each run. The tilesets share it, so a new one can
    // change what is drawn for those after it.
    Random random(1);
    for (const std::string& name : DataManager::GetTilesetNames())
    {
        const TilesetData& tiles = *DataManager::GetTilesetData(name);
        // Both ends are included, -1 as well as 5. An empty name stands for a tile that is
        // lacking.
        for (int state = -1; state <= 5; ++state)
        {
            EXPECT_NE(tiles.GetWallTileName(state, random), "") << name;
            EXPECT_NE(tiles.GetDirtTileName(state, random), "") << name;
            if (tiles.GrassTiles.Size() > 0) // on bare stone, weeds and cracks take its place
                EXPECT_NE(tiles.GetGrassTileName(state, random), "") << name;
            else
                EXPECT_FALSE(tiles.OverlayTiles.empty()) << name;
        }
        constexpr int OneOpenSide = 4;
        EXPECT_NE(tiles.GetSpikedWallTileName(OneOpenSide, random), "") << name;
        for (int size : {1, 2, 3})
            EXPECT_NE(tiles.GetGateTileName(size, random), "") << name;
        EXPECT_TRUE(DataManager::GetRandomObstacleData(tiles, random)) << name;
        for (auto rail : {RailType::Cart, RailType::Bison})
            EXPECT_NE(tiles.GetStationTileName(rail, RailTileType::Exit, random), "") << name;
    }
}

// Three kinds of special land are wanted by an achievement.
TEST_F(RealTables, MakeSpecialLandOutOfOrdinaryCards)
{
    for (WorldMapTileType type : GameConstants::SpecialTiles)
    {
        const auto& interaction = DataManager::GetWorldMapTileData(type)->Interaction;
        ASSERT_TRUE(interaction) << NameOf(type);
        // Land counts as a card when it has a weight above 0 among the random rewards.
        const auto isCard = [](WorldMapTileType land) {
            return DataManager::GetWorldMapTileData(land)->RandomRewardWeight > 0;
        };
        EXPECT_TRUE(isCard(interaction->BaseTile)) << NameOf(type);
        // all_of also holds for an empty list, so land that needs no neighbours passes.
        EXPECT_TRUE(std::ranges::all_of(interaction->NeighborTiles, isCard)) << NameOf(type);
    }
    // Empty is the one kind of building that may lack data.
    for (WorldMapBuildingType type : ValuesOf<WorldMapBuildingType>())
        EXPECT_TRUE(type == WorldMapBuildingType::Empty ||
                    DataManager::GetWorldMapBuildingData(type))
            << NameOf(type);
}
