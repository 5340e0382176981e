/*
 * Starts a battle in a run that owns one relic and reads the number on its button, which must come
 * from the gold held now.
 */
#include "../battle/BattleFixture.h"

#include "data/Creatures.h"
#include "data/DataManager.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

#include <gtest/gtest.h>

// What turned up from the stage before has been spent by then.
TEST(RelicButtons, TellWhatTheLastWaveHidesForTheNextStage)
{
    DataManager::Init();
    UserProfile::InitForTitle();
    RoguelikeRun& run = UserProfile::Instance()->Stage.Run;
    run.IsOn = true;
    run.AddRelicItem("Common_SecretStash");
    run.RelicItems.front().StatusValue = 700;
    {
        BattleFixture battle({"1111111111", "A000000009", "1111111111"});
        GameManager& manager = battle.Rule({{0, UnitType::Peasant, 0}});
        const Object& buttons =
            Spawn<Component>("RelicButtonContainer", battle.TheWorld.Screen())->GetObject();
        // AddGold takes a difference, so this ends at exactly 5000 whatever the battle began with.
        // The button must then show 500, a tenth of that, and not the 700 the relic brought along.
        manager.AddGold(5000 - manager.Gold(), GoldChangeReason::Cheat);
        manager.StartBattle();
        battle.Wait(0.2f);
        EXPECT_EQ(buttons.FindChild("Relic1/Count/Text")->GetComponent<TextMesh>()->Text(), "500");
    }
    UserProfile::InitForTitle();
}
