#include "TrapScene.h"

#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "engine/core/Contains.h"

// What asks for a level that nobody reaches is offered to nobody, but may stand there from the
// start.
TEST(DrawnStage, HasMachinesThatNobodyIsOffered)
{
    DataManager::Init();
    int found = 0;
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
    {
        if (trap.UnlockCondition->Level <= GameConstants::MaxLevel ||
            type == TrapType::DecorationBoulder) // which comes as a thing
            continue;
        ++found;
        EXPECT_FALSE(Contains(GameConstants::OrderedTrapList, type)) << NameOf(type);
        FieldData level = LevelOf({"1111111", "A000009", "1111111"});
        const Cell place = {3, trap.InstallOnWall ? 0 : 1};
        level.PrebuiltTrapDatas = {{.Row = place.Row, .Col = place.Column, .Type = type}};
        BattleFixture battle(std::move(level));
        battle.Spawn(UnitType::Peasant, {2, 1});
        battle.Wait(3);
        const auto* built = dynamic_cast<const Trap*>(battle.At(place).InstalledTrap());
        ASSERT_TRUE(built) << NameOf(type);
        EXPECT_EQ(built->GetType(), type);
    }
    EXPECT_EQ(found, 14);
}
