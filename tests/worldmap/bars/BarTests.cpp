/*
 * Checks the numbers that the bars of the world map tell: the starting gold and the conqueror's
 * level.
 */
#include "../../profile/SlotsInUse.h"

#include "profile/SamplePlayer.h"
#include "worldmap/bars/ExperienceBar.h"
#include "worldmap/bars/WorldMapBottomBar.h"

#include <sstream>

class Bars : public Slots
{
protected:
    // The last number of each line
    static int SumOfLines(const std::string& text)
    {
        int sum = 0;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);)
        {
            // Commas go first, since stoi would read 1,250 as 1. A line without a blank makes
            // substr throw.
            std::erase(line, ',');
            sum += std::stoi(line.substr(line.find_last_of(' ')));
        }
        return sum;
    }
};

TEST_F(Bars, TellStartingGoldThatAddsUp)
{
    UserProfile::InitForTitle();
    // The listed parts must add up to the total, for a new player and for one with a campaign and
    // land.
    EXPECT_EQ(SumOfLines(WorldMapBottomBar::TellStartGold()),
              WorldMapBottomBar::StartGold().Total());
    SamplePlayer::OpenCampaign();
    SamplePlayer::LayWorld();
    EXPECT_EQ(SumOfLines(WorldMapBottomBar::TellStartGold()),
              WorldMapBottomBar::StartGold().Total());
}

TEST_F(Bars, CountConquerorsBeyondTheLastLevel)
{
    UserProfile::InitForTitle();
    EXPECT_EQ(ExperienceBar::LevelAt(0), 1);
    EXPECT_EQ(ExperienceBar::LevelAt(DataManager::CalcLevelRequiredEXP(50, 0)), 50);
    // 50 levels and 7 beyond them make 57; exactly the required experience is enough.
    EXPECT_EQ(ExperienceBar::LevelAt(DataManager::CalcLevelRequiredEXP(50, 7)), 57);
}
