#include "profile/world/StageRewards.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/stages/StageMissionData.h"
#include "data/world/WorldMapTileData.h"
#include "engine/core/Contains.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/CampaignRoad.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>

namespace
{
using Rewards = StageMissionRewardType;

constexpr int Once = 6; // the mission that stands for what a stage gives once, beside its cards

// The first three stages still teach, and give nothing that takes land back.
bool IsEarly(std::string_view stage)
{
    using namespace GameConstants;
    return stage == Stage_L1 || stage == Stage_L2 || stage == Stage_L3;
}

// Land that suits the land on which the tower stands.
WorldMapTileType DrawLand(const UserProfile& profile, const StageData& stage, Random& random)
{
    const WorldMapTileInfo* ground = profile.World.GetTileInfo(stage.UniqueID);
    const auto* around = ground ? DataManager::GetWorldMapTileData(ground->TileType) : nullptr;
    if (!around || around->CardRewardTable.Size() == 0)
        return WorldMapTileType::Plains;
    const float difficulty = stage.DifficultyFactor(profile.GetStageCircumstances(stage));
    const auto weightOf = [&](const auto& entry) {
        const auto* land = DataManager::GetWorldMapTileData(entry.Key);
        return land && land->MinRewardDifficulty <= difficulty ? entry.Value : 0;
    };
    float sum = 0;
    for (const auto& entry : around->CardRewardTable)
        sum += weightOf(entry);
    float drawn = random.Range(0.f, sum);
    for (const auto& entry : around->CardRewardTable)
        if (const float weight = weightOf(entry); weight > 0 && (drawn -= weight) <= 0)
            return entry.Key;
    return WorldMapTileType::Plains;
}

// None: it isn't a card, or the player has such a building already.
WorldMapCard CardOf(const StageMissionRewardData& reward, const UserProfile& profile,
                    const StageData& stage, Random& random)
{
    WorldMapTileItem card;
    const std::string_view name = reward.StringValue;
    if (reward.RewardType == Rewards::WorldMapTile)
        card.TileType = name == "random"
                            ? DrawLand(profile, stage, random)
                            : FindValue<WorldMapTileType>(name).value_or(WorldMapTileType::Empty);
    else if (reward.RewardType == Rewards::WorldMapBuilding)
    {
        using enum WorldMapBuildingType;
        card.BuildingType = FindValue<WorldMapBuildingType>(name).value_or(Empty);
        if (profile.Game.DidAscended() &&
            (card.BuildingType == Library || card.BuildingType == Shop))
            return nullptr;
    }
    else if (reward.RewardType == Rewards::WorldMapSpell)
    {
        card.SpellType = FindValue<WorldMapSpellType>(name).value_or(WorldMapSpellType::Empty);
        card.IntValue = reward.IntValue;
    }
    const bool isCard = card.IsTile() || card.BuildingType != WorldMapBuildingType::Empty ||
                        card.SpellType != WorldMapSpellType::Empty;
    return isCard ? std::make_shared<WorldMapTileItem>(card) : nullptr;
}

// Those that were given before count, not what else the stage gave.
std::vector<WorldMapCard> TakeFixed(UserProfile& profile, const StageData& stage,
                                    StageClearInfo& record)
{
    std::vector<WorldMapCard> cards;
    const StageMissionDataGroup* missions = DataManager::GetStageMissionData(stage.UniqueID);
    if (!missions)
        return cards;
    Random random = stage.GetRandomGenerator(0, profile.GetStageCircumstances(stage));
    for (const StageMissionRewardData& reward : missions->FixedRewards)
        if (reward.IntValue > 0)
            if (WorldMapCard card = CardOf(reward, profile, stage, random))
                cards.push_back(std::move(card));
    const int given = record.GetFixedRewardCount(), all = static_cast<int>(cards.size());
    record.SetFixedRewardCount(std::max(given, all));
    cards.erase(cards.begin(), cards.begin() + std::clamp(given, 0, all));
    return cards;
}

// Soul fragments, and a card that takes land back, if it gives one.
WorldMapCard TakeOnce(UserProfile& profile, const StageData& stage, StageClearInfo& record)
{
    if (record.GetMissionClear(Once))
        return nullptr;
    if (const StageMissionDataGroup* missions = DataManager::GetStageMissionData(stage.UniqueID))
        for (const StageMissionRewardData& reward : missions->FixedRewards)
            if (reward.RewardType == Rewards::ShopGold)
                profile.Game.ApplyStageMissionReward(reward);
    record.SetMissionClear(Once);
    record.SetMissionRewarded(Once);
    if (IsEarly(stage.UniqueID))
        return nullptr;
    return std::make_shared<WorldMapTileItem>(
        WorldMapTileItem{.SpellType = WorldMapSpellType::ReturnToHand});
}
} // namespace

std::vector<WorldMapCard> StageRewards::Take(UserProfile& profile)
{
    // A slot may lack what it has won.
    profile.Game.TakeConsumablesOfStages();
    std::vector<WorldMapCard> cards;
    WorldMapCard reclaim; // comes last
    const StageData* stage = DataManager::GetStageData(profile.Game.LastPlayedStageID);
    StageClearInfo* record = stage ? profile.Game.GetStageClearInfo(stage->UniqueID) : nullptr;
    if (record && record->IsCleared())
    {
        cards = TakeFixed(profile, *stage, *record);
        reclaim = TakeOnce(profile, *stage, *record);
    }
    // Every way that is free, whatever freed it: none may ever be lost. The first tower stands by
    // itself.
    for (const StageData* open : CampaignRoad::OpenStages(profile))
        if (open->UniqueID != GameConstants::Stage_L1 &&
            !profile.IsStageCardInHand(open->UniqueID) &&
            !profile.IsStageInstalledOnBoard(open->UniqueID))
            cards.push_back(std::make_shared<WorldMapTileItem>(
                WorldMapTileItem{.StageUniqueID = open->UniqueID}));
    if (reclaim)
        cards.push_back(reclaim);
    WorldMapSession(profile).Gain(cards); // which also saves what isn't a card
    return cards;
}
