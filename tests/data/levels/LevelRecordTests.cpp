/*
 * Checks what a level's records answer when the game asks them: whether an event is due, what a
 * vault holds and which obstacle stands in a cell. Events are tried against a made-up battle with
 * fixed numbers, so no real battle has to run. Vaults are tried by the names written in their
 * data, and obstacles by a short list of decorations.
 */
#include "data/DataManager.h"
#include "data/levels/FieldData.h"
#include "data/levels/VaultContent.h"

#include <gtest/gtest.h>

// Answers an event's questions with constants; a test can change just the streak and the
// decoration.
struct CalmBattle : InGameEventSource
{
    int Life() const override { return 11; }
    int Gold() const override { return 500; }
    int StartGold() const override { return 300; }
    int WrathLevel() const override { return 2; }
    int CurrentWave() const override { return 4; }
    std::optional<int> KillStreakLevel() const override { return Streak; }
    std::optional<Decoration> DecorationAt(Cell cell) const override
    {
        // No cell and an empty cell are different answers: nullopt for a row below 0,
        // Decoration::None for a place where nothing stands.
        return cell.Row < 0 ? std::nullopt : std::optional(There);
    }

    // Empty unless a test sets it, so this battle reports no streak level.
    std::optional<int> Streak;
    Decoration There = Decoration::Standing;
};

TEST(InGameEvent, HoldsOnceItsValueIsReachedAndWarnsOneStepBefore)
{
    using Type = InGameEventData::EventConditionType;
    // At wave 4, value 4 holds, 5 warns and 6 does neither. Life runs downwards, so 10 warns at
    // 11. Gold has no step before: it warns exactly when it holds, and GoldGained compares 500 -
    // 300 = 200.
    const struct
    {
        Type Condition;
        int Value;
        bool Holds, Warns;
    } cases[] = {{Type::Wave, 4, true, false},
                 {Type::Wave, 5, false, true},
                 {Type::Wave, 6, false, false},
                 {Type::LifeLessOrEqual, 11, true, false},
                 {Type::LifeLessOrEqual, 10, false, true},
                 {Type::GoldGreaterOrEqual, 500, true, true},
                 {Type::GoldGained, 200, true, true},
                 {Type::GoldGained, 201, false, false},
                 {Type::WrathLevel, 3, false, true},
                 {Type::AnimaEngineLevel, 0, false, false}, // there is no meter
                 {Type::None, 0, false, false}};
    for (const auto& [condition, value, holds, warns] : cases)
    {
        InGameEventData event;
        event.EventCondition = condition;
        event.Value = value;
        EXPECT_EQ(event.Check(CalmBattle()), holds) << NameOf(condition) << value;
        EXPECT_EQ(event.CheckForWarning(CalmBattle()), warns) << NameOf(condition) << value;
    }
}

TEST(InGameEvent, WatchesADecorationOnlyWhereThereIsACell)
{
    using Decoration = InGameEventSource::Decoration;
    CalmBattle battle;
    InGameEventData event;
    event.EventCondition = InGameEventData::EventConditionType::DecorationDestroyed;
    // The same None gives both answers below; what differs is whether the event has a place.
    battle.There = Decoration::None;
    EXPECT_FALSE(event.Check(battle)); // no place was given
    event.Row = event.Col = 3;
    // Nothing standing in a given cell counts as destroyed.
    EXPECT_TRUE(event.Check(battle));
    battle.There = Decoration::Standing;
    EXPECT_FALSE(event.Check(battle));
    battle.There = Decoration::Destroyed;
    EXPECT_TRUE(event.Check(battle));
}

TEST(Vault, SaysWhatItHoldsByName)
{
    const auto contentOf = [](const char* name) {
        DecorationData vault;
        vault.UnlockContent = name;
        return VaultContent(vault);
    };
    EXPECT_EQ(contentOf("").What, VaultContent::Kind::Nothing);
    EXPECT_EQ(contentOf("Bomb").Consumable, ConsumableTrapType::Bomb);
    // The prefix is cut off and the rest is the stage's name.
    EXPECT_EQ(contentOf("Stage_Lobby").Name, "Lobby");

    // The names below speak of traps and their charms, so the tables are loaded first.
    DataManager::Init();
    // Both spellings mean the same, and the number is the charm's index as it stands.
    for (const char* name : {"Spike_1", "Charm_Spike_1"})
    {
        EXPECT_EQ(contentOf(name).Trap, TrapType::Spike) << name;
        EXPECT_EQ(contentOf(name).CharmIndex, 1) << name;
    }
    // A trap that does not exist, an index without a charm, a missing number and a missing
    // underscore lead to Nothing and not to an error.
    for (const char* name : {"Nobody_1", "Spike_99", "Spike_", "Spike", "Spawner_Demon_1"})
        EXPECT_EQ(contentOf(name).What, VaultContent::Kind::Nothing) << name;

    // The consumable can also be given by its own field, without a name.
    DecorationData vault;
    vault.UnlockConsumableTrapType = ConsumableTrapType::Frost;
    EXPECT_EQ(VaultContent(vault).Consumable, ConsumableTrapType::Frost);
}

TEST(Level, NamesTheObstacleThatStandsFirst)
{
    FieldData level;
    // A level without a list of decorations answers null.
    EXPECT_FALSE(level.GetObstacleData(0, 0));
    DecorationData torch, obstacle;
    torch.Type = "Torch";
    obstacle.Type = "Obstacle";
    obstacle.ObstacleType = "Rock";
    obstacle.Col = 1;
    level.Decorations = {torch, obstacle, torch};
    (*level.Decorations)[2].Col = 1;
    // Compares addresses: the answer points into the level's own list. The torch later in the list
    // shares the cell and does not matter.
    EXPECT_EQ(level.GetObstacleData(0, 1), &(*level.Decorations)[1]);
    (*level.Decorations)[1].Col = 0;
    // Now the torch comes before the obstacle in the same cell. The first decoration there
    // decides, so the obstacle behind it is not found.
    EXPECT_FALSE(level.GetObstacleData(0, 0));
}
