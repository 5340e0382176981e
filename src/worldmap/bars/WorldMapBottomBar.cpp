#include "worldmap/bars/WorldMapBottomBar.h"

#include "battle/control/BattleEconomy.h"
#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/texts/TextManager.h"
#include "data/world/WorldMapBuildingData.h"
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
    _gold->Set(StartGold() - newLevels * GameConstants::StartingGoldBonusPerLevel);
}

void WorldMapBottomBar::ShowGold() { _gold->RunTo(Gold()); }

void WorldMapBottomBar::ShowSoulFragments(int count) { _soulFragments->Set(count); }

Vec2 WorldMapBottomBar::PlaceOfSoulFragments() const { return _soulFragments->Position(); }

int WorldMapBottomBar::StartGold()
{
    UserProfile* profile = UserProfile::Instance();
    const GameStats stats = GameStats::Compute(profile, CampaignRoad::NextStage(*profile));
    return BattleEconomy::StartGold(stats, profile, 0);
}

std::string WorldMapBottomBar::TellGold() const
{
    return TellStartGold() + "\n\n" + TextManager::GetLocalizedText("@StartGold_Stages");
}

// What isn't named is told as the rest, so that all of it adds up to what one gets.
std::string WorldMapBottomBar::TellStartGold()
{
    using namespace GameConstants;
    const UserProfile& profile = *UserProfile::Instance();
    int rest = StartGold();
    std::string text;
    const auto line = [&](std::string_view name, int count, int each) {
        if (const int gold = count * each; gold != 0)
        {
            text += text.empty() ? "" : "\n";
            text += TextManager::GetLocalizedText(name) + ": ";
            text += count == 1 ? Format("{0:#,0}", gold)
                               : Format("{0} × {1} = {2:#,0}", count, each, gold);
            rest -= gold;
        }
    };
    line("@StartGold_BaseGold", 1, StartingGoldBonusBase);
    line("@StartGold_PlayerLevel", profile.Game.Level(), StartingGoldBonusPerLevel);
    line("@StartGold_TileCount", profile.World.GetTileCount(),
         BattleEconomy::StartingGoldBonusPerWorldMapTile(&profile));
    for (int i = 0; i < static_cast<int>(WorldMapBuildingType::Count); ++i)
        if (const auto type = static_cast<WorldMapBuildingType>(i);
            const auto* building = DataManager::GetWorldMapBuildingData(type))
            if (const float* value = building->Values.Find(StartingGoldBonusKey))
                line("@Building_" + std::string(NameOf(type)) + "_Name",
                     profile.World.GetBuildingCount(type), static_cast<int>(*value));
    line("@StartGold_More", 1, rest);
    return text;
}
