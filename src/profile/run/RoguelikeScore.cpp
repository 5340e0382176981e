/*
 * Counts a finished run's score from the profile's counters, which it only reads. The constructor
 * does it all in one pass, and the order of its calls is the order of Items. Each part goes
 * through Add, which keeps Total equal to the sum of the scores in Items.
 */
#include "profile/run/RoguelikeScore.h"

#include "data/utilities/Numbers.h"
#include "engine/core/Fields.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserStatProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

void RoguelikeScoreLogItem::Describe(Fields& field)
{
    field("n", &RoguelikeScoreLogItem::NameKey);
    field("v", &RoguelikeScoreLogItem::DetailValue);
    field("s", &RoguelikeScoreLogItem::Score);
}

void RoguelikeScore::Add(const char* nameKey, int detailValue, int score)
{
    // Parts below one point leave no item, so the callers needn't test for zero or negative
    // results.
    if (score < 1)
        return;
    Items.push_back({nameKey, detailValue, score});
    Total += score;
}

RoguelikeScore::RoguelikeScore(const UserProfile& profile, bool victory)
{
    const UserStatProfile& stat = profile.Stat;
    const auto add = [this](const char* nameKey, int value, int factor) {
        Add(nameKey, value, value * factor);
    };
    add("@UI_StageCleared", stat.RoguelikeClearedStage, 50);
    // Whole-number division: 57 kills give 5 points, 9 give none.
    Add("@Stats_Kill", stat.RoguelikeKill, stat.RoguelikeKill / 10);
    add("@UI_FlawlessVictory", stat.RoguelikeFlawlessVictory, 30);
    add("@UI_TotalCombo", stat.RoguelikeMaxComboTotal, 5);
    // Six points a level, less six: a total of 4 gives 18, and 1 gives 0 and so no item.
    Add("@UI_TotalAnimaLevel", stat.RoguelikeMaxAnimaLevelTotal,
        stat.RoguelikeMaxAnimaLevelTotal * 6 - 6);
    if (victory)
    {
        constexpr float FastTime = 1500, GoodTime = 2400; // seconds
        const float time = stat.RoguelikeClearTime;
        add("@UI_Ascension_Name", profile.Stage.Run.Ascension, 50);
        // The item shows minutes, but the limits are in seconds and inclusive: 1800 shows 30 and
        // gives 50 points, 2401 gives none.
        Add("@UI_SpeedClear", Round(time / 60), time <= FastTime ? 100 : time <= GoodTime ? 50 : 0);
    }
    Add("@UI_EarnedShopGold", stat.RoguelikeEarnedShopGold, stat.RoguelikeEarnedShopGold / 50);
    add("@UI_Relic", profile.Stage.Run.RelicCount(), 5);
    add("@UI_UpgradeTabName_Sigils", static_cast<int>(profile.Upgrade.UnlockedSigils().size()), 5);

    constexpr int KillBonus = 25;
    const struct
    {
        const char* NameKey;
        int Kills, Needed;
    } bonuses[] = {{"@UI_KillBonusFall", stat.RoguelikeKillByFalling, 500},
                   {"@UI_KillBonusAlly", stat.RoguelikeKillByAllyUnit, 500},
                   {"@UI_KillBonusBarricade", stat.RoguelikeKillByBarricade, 100},
                   {"@UI_KillBonusConsumable", stat.RoguelikeKillByConsumable, 300},
                   {"@UI_KillBonusObject", stat.RoguelikeKillByObject, 200}};
    // All or nothing: 499 kills by falling bring no bonus, 500 and 5000 both bring 25.
    for (const auto& bonus : bonuses)
        if (bonus.Kills >= bonus.Needed)
            Add(bonus.NameKey, -1, KillBonus);
}
