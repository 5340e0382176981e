// While time stands still nobody is hurt, thrown or paid, whatever is under way.
#include "TrapScene.h"

#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "profile/parts/UserUpgradeProfile.h"

class Pause : public testing::TestWithParam<TrapType>
{
protected:
    // The health, places and gold of all.
    static std::vector<float> Observe()
    {
        // Gold first, then three numbers for each enemy. One who dies or arrives changes the
        // length, so that shows as well.
        std::vector<float> all = {GameManager::Instance()->Gold()};
        for (const Ref<Unit>& unit : Units::All(SideType::Enemy))
            all.insert(all.end(), {unit->HP(), unit->Position().X, unit->Position().Y});
        return all;
    }
    void TearDown() override { UserProfile::InitForTitle(); } // as others found it
};

TEST_P(Pause, LetsNothingHappen)
{
    DataManager::Init();
    const TrapData& data = *DataManager::GetTrapData(GetParam());
    for (int choice = 0; choice < 3; ++choice) // of traits and charms
    {
        // Upgrades are chosen before the battle is built, from a clean profile for each round.
        UserProfile::InitForTitle();
        UserProfile::UpgradeProfile()->SetActiveCharm(GetParam(), choice);
        BattleFixture battle({"1111111", "A000009", "1000001", "1111111"});
        battle.Rule().StartBattle();
        // Row 3 is the top wall and row 2 the floor below it.
        Trap& trap = battle.Build(GetParam(), {3, data.InstallOnWall ? 3 : 2});
        // Goes up until a tier has no first trait. Where a tier lacks this choice, it takes choice
        // 1 instead.
        for (int tier = 1; data.GetTraitData(tier, 0); ++tier)
            trap.AddTrait(tier, data.GetTraitData(tier, choice) ? choice : 1, 0);
        for (int column : {2, 3, 3, 4})
            Stand(battle, {column, 2}, UnitType::Warrior, 3000);
        // Stops time after every one of 400 steps, so that 8 seconds of fighting are probed at
        // each stage. The hold ends with its block, and time runs on in the next round.
        for (int step = 0; step < 400; ++step)
        {
            battle.Wait(0.02f);
            const TimeManager::Request pause = TimeManager::Hold(0);
            battle.Wait(0.02f); // what the last step has left over
            const std::vector<float> before = Observe();
            battle.Wait(0.02f);
            ASSERT_EQ(Observe(), before) << NameOf(GetParam()) << " with " << choice;
        }
    }
}

INSTANTIATE_TEST_SUITE_P(AllTraps, Pause, testing::ValuesIn(GameConstants::OrderedTrapList),
                         [](const auto& info) { return std::string(NameOf(info.param)); });
