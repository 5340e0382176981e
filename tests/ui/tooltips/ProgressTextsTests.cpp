/*
 * Asks ProgressTexts for the words on masteries, upgrades, skills, rewards and runes and looks for
 * what must or mustn't stand in them. One test goes through many kinds in two languages and
 * accepts any finished text; the others set up a player or a rune and look for certain words and
 * numbers. The player's profile is static and made anew before each test.
 */
#include "../../profile/SlotsInUse.h"

#include "data/progress/ProgressData.h"
#include "data/progress/RuneItem.h"
#include "data/progress/SkillData.h"
#include "data/stages/StageMissionData.h"
#include "data/texts/TextManager.h"
#include "data/traps/UpgradeGroupData.h"
#include "ui/tooltips/texts/ProgressTexts.h"

class Progress : public Slots
{
protected:
    void SetUp() override
    {
        Slots::SetUp();
        UserProfile::InitForTitle();
        // Another test may have left German behind, and the English words below need this.
        TextManager::SetLanguage(LanguageType::English);
    }
    static UserProfile& Player() { return *UserProfile::Instance(); }

    // Title and text are searched together; an @ or { in either is a key or a placeholder that
    // wasn't replaced.
    static void ExpectWords(const TooltipText& told)
    {
        const std::string all = told.Title + told.Text;
        EXPECT_TRUE(told) << all;
        EXPECT_EQ(all.find_first_of("@{"), all.npos) << all;
    }
};

TEST_F(Progress, IsToldInWordsThatAreThere)
{
    for (const LanguageType language : {LanguageType::German, LanguageType::English})
    {
        TextManager::SetLanguage(language);
        for (int i = 0; i < int(ConsumableTrapType::Count); ++i)
            if (const auto* mastery =
                    DataManager::GetConsumableUpgradeGroupData(static_cast<ConsumableTrapType>(i)))
                for (const int level : {1, 2, 50})
                    ExpectWords(ProgressTexts::Of(*mastery, level));
        for (const auto type : {ScalableUpgradeType::LifeBonus, ScalableUpgradeType::GoldBonus})
            ExpectWords(ProgressTexts::Of(*DataManager::GetScalableUpgradeData(type), 3));
        for (const SkillType skill : {SkillType::Brute_1, SkillType::Brute_2, SkillType::Greed_8})
            ExpectWords(ProgressTexts::Of(skill));
        for (const auto& [id, skill] : DataManager::GetHeroSkillDatas())
            ExpectWords(ProgressTexts::Of(skill));
        for (int type = 0; type < int(StageMissionRewardType::Count); ++type)
        {
            using enum StageMissionRewardType;
            StageMissionRewardData reward;
            reward.RewardType = static_cast<StageMissionRewardType>(type);
            // The name has to fit the kind of reward: a tile, a building, or for the rest a gem.
            reward.StringValue = reward.RewardType == WorldMapTile       ? "Plains"
                                 : reward.RewardType == WorldMapBuilding ? "Farm"
                                                                         : "Gem";
            for (reward.IntValue = 1; reward.IntValue < 3; ++reward.IntValue)
                ExpectWords(ProgressTexts::Of(reward));
        }
    }
}

TEST_F(Progress, CountsLevelsThatWereGivenButSellsTheNext)
{
    Player().Game.PermanentBonuses[PermanentBonusType::ConsumableMastery] = 2;
    Player().Campaign.Gems = 2;
    const auto& snare = *DataManager::GetConsumableUpgradeGroupData(ConsumableTrapType::Snare);
    // 3 levels bought and 2 given make 5, so 6 comes next and damage goes from 24% to 30%. The 2
    // gems in hand don't reach the price of 3, which brings the last line.
    const std::string text = ProgressTexts::Of(snare, 3).Text;
    for (const char* part : {"Level: 5", "Damage: 24%", "Next level: 6", "Damage: 30%",
                             "Raise for 3 gems", "You need 3 gems"})
        EXPECT_NE(text.find(part), text.npos) << part << " in " << text;
}

TEST_F(Progress, AnUnknownRuneKeepsItsSecret)
{
    RuneItem rune = *RuneItem::GenerateDifficultyRune(DifficultyType::Blood);
    rune.CustomDesc.clear();
    rune.CustomValues = StatMap{};
    (*rune.CustomValues)["HPMultiplier"] = 0.2f;
    (*rune.CustomValues)["EXPMultiplier"] = 1.5f;
    rune.IsIdentified = false;
    EXPECT_EQ(ProgressTexts::Of(rune).Text.find("health"), std::string::npos);
    // 1.5 is 50% more; before the rune is known this is told as 50 × 1.3 = 65%, without a word of
    // health.
    EXPECT_NE(ProgressTexts::Of(rune).Text.find("65%"), std::string::npos) << "a third more";
    // The second argument lifts the secret for this one text, while the rune stays unidentified.
    EXPECT_NE(ProgressTexts::Of(rune, true).Text.find("health"), std::string::npos)
        << ProgressTexts::Of(rune, true).Text;
    rune.IsIdentified = true;
    EXPECT_NE(ProgressTexts::Of(rune).Text.find("50%"), std::string::npos);
}
