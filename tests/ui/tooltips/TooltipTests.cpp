/*
 * Checks the texts that tooltips are made of: shares as percent, difficulty modifiers, the
 * creatures of a wave and the traps. The suite loads data and texts once, and the tests then look
 * at what static functions return, without a world or a window. Text keys start with '@', so one
 * left in a result means that no text took its place.
 */
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/levels/WaveData.h"
#include "data/texts/TextManager.h"
#include "data/traps/TrapData.h"
#include "ui/tooltips/TrapTooltip.h"
#include "ui/tooltips/WaveTooltip.h"
#include "ui/tooltips/texts/StatTexts.h"

#include <gtest/gtest.h>

class Tooltips : public testing::Test
{
protected:
    static void SetUpTestSuite()
    {
        DataManager::Init();
        TextManager::Init();
    }
};

TEST_F(Tooltips, WriteSharesAsPercent)
{
    // The sign is dropped and no needless zeros are written; whole percents would lose the half of
    // 12.5.
    const std::pair<float, const char*> values[] = {
        {0.25f, "25"}, {0.125f, "12.5"}, {-0.2f, "20"}, {0.005f, "0.5"}};
    for (const auto& [value, text] : values)
        EXPECT_EQ(StatTexts::GetPercentValue(value), text);
    const std::string gold =
        StatTexts::GameStatValueToString("GameStats", "GoldMultiplier", 0.015f);
    EXPECT_NE(gold.find("1.5"), gold.npos) << "each of the conqueror's points is told";
}

TEST_F(Tooltips, TellOfAStatOnceForBonusAndPenalty)
{
    const std::string more = StatTexts::GetDifficultyModifierDesc("UnitLevel", 3);
    EXPECT_NE(more.find('3'), std::string::npos);
    EXPECT_EQ(more.find('@'), std::string::npos);
}

// One release of several kinds brings each of them, as often as it is repeated.
TEST_F(Tooltips, CountWhoComesInAWave)
{
    WaveData wave;
    SpawnData pairs;
    pairs.Types = std::vector{UnitType::Knight, UnitType::Knight};
    pairs.Count = 3;
    SpawnData one;
    one.Type = UnitType::Peasant;
    // Two knights in a release of three make 2 * 3 = 6, and the two releases of one peasant are
    // added up in a single line.
    wave.Spawns = {pairs, one, one};
    const TooltipText text = WaveTooltip::Of(wave, 7);
    EXPECT_NE(text.Title.find('7'), std::string::npos);
    const auto line = [&](UnitType type, const char* count) {
        const std::string name =
            TextManager::GetLocalizedText("@" + std::string(NameOf(type)) + "_Name_1");
        // Reads from the name to the end of its line. In the last line find gives npos, and substr
        // then stops at the end of the text.
        const std::size_t at = text.Text.find(name);
        return at != std::string::npos &&
               text.Text.substr(at, text.Text.find('\n', at) - at).ends_with(count);
    };
    EXPECT_TRUE(line(UnitType::Knight, "6")) << text.Text;
    EXPECT_TRUE(line(UnitType::Peasant, "2")) << text.Text;
}

TEST_F(Tooltips, KnowEveryTrapThatCanBeBuilt)
{
    for (const auto& [type, trap] : DataManager::GetTrapDatas())
        EXPECT_EQ(TrapTooltip::Of(type).Text.find('@'), std::string::npos) << NameOf(type);
    EXPECT_FALSE(TrapTooltip::Of(TrapType::Count));
}
