/*
 * Offers the rewards of one objective, keeps the player's choice and books it in the profile. Show
 * stores the stage and the objective's number and opens the window; OnInitialize fills the rows
 * from RewardsOf, Choose notes the picked row, and Take works out the same list again to grant the
 * entry at that place. Only the row number is kept between these steps, so RewardsOf must give the
 * same list in the same order both times. Drawn rewards therefore take their generator from the
 * stage, the objective and the player's circumstances.
 */
#include "worldmap/panels/RewardWindow.h"

#include "battle/control/results/BattleMissions.h"
#include "data/DataManager.h"
#include "data/world/WorldMapTileData.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"
#include "engine/text/TextMesh.h"
#include "engine/ui/UILayoutGroup.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/world/WorldMapSession.h"
#include "ui/framework/widgets/UIRow.h"
#include "ui/tooltips/texts/ProgressTexts.h"

#include <cmath>

COMPONENT(RewardWindow, UIWindow, _mission, _rows, _takeButton);

namespace
{
using enum StageMissionRewardType;

std::string_view PictureOf(const StageMissionRewardData& reward)
{
    switch (reward.RewardType)
    {
    case Gem:
        return "UI/icon_gem";
    case ShopGold:
        return "UI/soul";
    case GoldMultiplier:
        return "UI/coin";
    case WorldMapTile:
    case WorldMapBuilding:
    case WorldMapSpell:
        return "UI/icon_map";
    case TrapPermanentUpgrade:
        return "UI/icon_mastery";
    default:
        return "UI/icon_upgrade";
    }
}

// A kind is removed once drawn, so the three rewards differ: the first comes from nine kinds, the
// second from eight, the third from seven. The order of the list and the number of draws are part
// of the result; changing either changes what an objective offers.
std::vector<StageMissionRewardData> Draw(const StageData& stage, int mission)
{
    constexpr std::size_t Offered = 3;
    const StageCircumstances at = Profile().GetStageCircumstances(stage);
    const float difficulty = stage.DifficultyFactor(at);
    // Rounds up before the fixed part is added: a difficulty of 1.5 gives ceil(3.75) + 3 = 7 gems,
    // or ceil(37.5) + 50 = 88 gold.
    const auto upwards = [&](float each) { return static_cast<int>(std::ceil(difficulty * each)); };
    auto random = stage.GetRandomGenerator(mission, at);
    std::vector<StageMissionRewardType> kinds = {
        Gem,        TrapPermanentUpgrade, SkillPoint,        ItemQuantity,
        ItemRarity, GoldMultiplier,       ConsumableMastery, WorldMapTile,
        ShopGold};
    std::vector<StageMissionRewardData> rewards(Offered);
    for (StageMissionRewardData& reward : rewards)
    {
        const auto kind = kinds.begin() + random.Next(static_cast<int>(kinds.size()));
        reward.RewardType = *kind;
        kinds.erase(kind);
        // One holds for the kinds without a branch below. For a tile it is the number of cards
        // that Grant hands out.
        reward.IntValue = 1;
        if (reward.RewardType == Gem)
            reward.IntValue = upwards(2.5f) + 3;
        else if (reward.RewardType == ShopGold)
            reward.IntValue = upwards(25) + 50;
        else if (reward.RewardType == WorldMapTile)
            reward.StringValue = NameOf(DataManager::GetRandomWorldMapTileData(random)->TileType);
        else if (reward.RewardType == TrapPermanentUpgrade)
        {
            const auto& traps = Profile().Game.UnlockedTrapTypes;
            // The cast cuts the fraction off, so a difficulty of 4 gives 0 + 1 and one of 6 gives
            // 1 + 1.
            reward.IntValue = static_cast<int>(difficulty * 0.2f) + 1;
            reward.TrapType = traps.empty() ? TrapType::Spike : random.Item(traps);
        }
    }
    return rewards;
}

void Grant(const StageMissionRewardData& reward)
{
    // The member pointer decides which enum StringValue is looked up in and which field of the
    // card is filled. If the name isn't found, the loop ends before its first pass and nothing is
    // given; otherwise an IntValue of 2 gives two separate cards.
    const auto give = [&]<class Kind>(Kind WorldMapTileItem::*kind) {
        WorldMapTileItem card;
        const auto type = FindValue<Kind>(reward.StringValue);
        card.*kind = type.value_or(Kind::Empty);
        for (int i = 0; type && i < reward.IntValue; ++i)
            WorldMapSession().Gain({std::make_shared<WorldMapTileItem>(card)});
    };
    if (reward.RewardType == WorldMapTile)
        give(&WorldMapTileItem::TileType);
    else if (reward.RewardType == WorldMapBuilding)
        give(&WorldMapTileItem::BuildingType);
    else if (reward.RewardType == WorldMapSpell)
        give(&WorldMapTileItem::SpellType);
    else
        Profile().Game.ApplyStageMissionReward(reward);
}
} // namespace

std::vector<StageMissionRewardData> RewardWindow::RewardsOf(const std::string& stage, int mission)
{
    const StageData* data = DataManager::GetStageData(stage);
    const StageMissionDataGroup* group = DataManager::GetStageMissionData(stage);
    // The number is tested while it still has a sign: cast first, -1 would become a huge index.
    if (!data || !group || mission < 0 || mission >= std::ssize(group->Datas))
        return {};
    const StageMissionData& is = group->Datas[static_cast<std::size_t>(mission)];
    return is.GenerateRandomRewards ? Draw(*data, mission) : is.Rewards;
}

void RewardWindow::Show(std::string stage, int mission)
{
    _stage = std::move(stage);
    _index = mission;
    ShowWindow();
}

void RewardWindow::OnInitialize(bool isFirstTime)
{
    if (isFirstTime)
        _takeButton->Clicked.Add(this, [this] { Take(); });
    Sound::Play("UI_Achievement");
    const auto rewards = RewardsOf(_stage, _index);
    // Rewards are only found where the stage has objective data and the index lies within it, so
    // this test also covers the access below.
    if (!rewards.empty())
        _mission->SetText(GetMissionObjectiveDesc(
            DataManager::GetStageMissionData(_stage)->Datas[std::size_t(_index)], false));
    // The counter belongs to the lambda and lives through the whole filling; each row's click
    // handler keeps its own copy of the number.
    _rows->Fill<UIRow>(rewards, [&, i = 0](UIRow& row, const auto& reward) mutable {
        const TooltipText told = ProgressTexts::Of(reward);
        row.SetPicture(SerializedSprite(PictureOf(reward)), "legendary");
        row.Tell({.Title = told.Title, .Text = told.Text});
        row.Clicked.Set(this, [this, index = i++] { Choose(index); });
    });
    // Drops the choice of an earlier opening and locks the button. It walks the rows, so it has to
    // follow the filling.
    Choose(-1);
}

void RewardWindow::Choose(int index)
{
    _chosen = index;
    if (index >= 0)
        Sound::Play("Dart_hit_1");
    for (int i = 0; i < _rows->RowCount(); ++i)
        _rows->Row<UIRow>(i).SetChecked(i == index);
    _takeButton->SetInteractable(index >= 0);
}

void RewardWindow::Take()
{
    if (_chosen < 0)
        return;
    // The choice is reset while it is read, so a second click or a back key during the hiding
    // finds -1 and pays nothing more.
    Grant(RewardsOf(_stage, _index)[static_cast<std::size_t>(std::exchange(_chosen, -1))]);
    if (StageClearInfo* record = Profile().Game.GetStageClearInfo(_stage))
        record->SetMissionRewarded(_index);
    Profile().Save();
    Sound::Play("cashregister");
    HideWindow();
}

bool RewardWindow::TryHandleBack()
{
    Take();
    return true;
}
