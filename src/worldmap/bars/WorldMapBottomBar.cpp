/*
 * Shows the gold that a battle begins with and the soul fragments, and explains the gold in a
 * tooltip. The counter takes its sum from the virtual Gold, but TellStartGold asks the static
 * StartGold. A derived bar with other gold therefore has to override TellGold too, or words and
 * number differ.
 */
#include "worldmap/bars/WorldMapBottomBar.h"

#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "engine/core/Format.h"
#include "engine/scene/Template.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/CampaignRoad.h"
#include "ui/framework/UIBase.h"
#include "ui/framework/widgets/UICounter.h"
#include "worldmap/bars/ExperienceBar.h"

COMPONENT(WorldMapBottomBar, Component, _experience, _gold, _soulFragments, _goldWords);

void WorldMapBottomBar::Start()
{
    _goldWords->DescriptionProvider = [this] { return TellGold(); };
}

void WorldMapBottomBar::ShowGoldWithout(int newLevels)
{
    // Leaves out the bonus of levels not yet told, so that ShowGold can run up from there.
    _gold->Set(Gold().Total() - newLevels * GameConstants::StartingGoldBonusPerLevel);
}

void WorldMapBottomBar::ShowGold() { _gold->RunTo(Gold().Total()); }

void WorldMapBottomBar::ShowSoulFragments(int count) { _soulFragments->Set(count); }

Vec2 WorldMapBottomBar::PlaceOfSoulFragments() const { return _soulFragments->Position(); }

BattleEconomy::StartGold WorldMapBottomBar::StartGold()
{
    UserProfile* profile = UserProfile::Instance();
    return BattleEconomy::StartGoldOf(
        GameStats::Compute(profile, CampaignRoad::NextStage(*profile)), profile);
}

std::string WorldMapBottomBar::TellGold() const
{
    return TellStartGold() + "\n\n" + TextManager::GetLocalizedText("@StartGold_Stages");
}

// What isn't named is told as the rest, so that all of it adds up to what one gets.
std::string WorldMapBottomBar::TellStartGold()
{
    const UserProfile& profile = *UserProfile::Instance();
    const BattleEconomy::StartGold gold = StartGold();
    int rest = gold.Total();
    std::string text;
    // A sum of 0 gives no line. With a count of 3, a sum of 60 reads 3 × 20 = 60. The count
    // divides, so it must not be 0 where the sum isn't.
    const auto line = [&](std::string_view name, int sum, int count = 1) {
        if (sum == 0)
            return;
        text += text.empty() ? "" : "\n";
        text += TextManager::GetLocalizedText(name) + ": ";
        text += count == 1 ? Format("{0:#,0}", sum)
                           : Format("{0} × {1} = {2:#,0}", count, sum / count, sum);
        rest -= sum;
    };
    line("@StartGold_BaseGold", gold.Base);
    line("@StartGold_PlayerLevel", gold.PlayerLevel, profile.Game.Level());
    line("@StartGold_TileCount", gold.Tiles, profile.World.GetTileCount());
    line("@Building_GoldMine_Name", gold.Buildings,
         profile.World.GetBuildingCount(WorldMapBuildingType::GoldMine));
    // Has to come last: of a total of 100, after lines of 60 and 30, the rest is 10.
    line("@StartGold_More", rest);
    return text;
}
