/*
 * Books victories straight into a UserProfile without any battle, and spends what they bring.
 * WinBefore walks the stages in the order of DataManager, and after each victory the map may be
 * visited: rewards are taken, cards laid, the shop emptied of what is wished for. Skills and
 * sigils wait until the last victory. Ascend goes through the whole list once for each life
 * instead. Everything is kept in the profile that is passed in, so one call builds on what an
 * earlier one left there.
 */
#include "balance/Campaign.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/progress/SigilData.h"
#include "data/progress/SkillData.h"
#include "profile/Belongings.h"
#include "profile/SamplePlayer.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserUpgradeProfile.h"
#include "profile/parts/UserWorldProfile.h"
#include "profile/world/StageRewards.h"
#include "profile/world/WorldMapSession.h"

#include <algorithm>

namespace
{
using Category = ShopItemData::CategoryType;

// Each stage pays its own experience, and about as much again for the dead.
void Win(const StageData& stage, int runeCount, UserProfile& player)
{
    constexpr int Stars = 2;
    UserGameProfile& game = player.Game;
    StageRecords::Runes runes;
    // Takes runes from the front of MildRunes. A count beyond the list means all of them, and zero
    // or less means none.
    for (int i = 0; i < std::min(runeCount, static_cast<int>(Campaign::MildRunes.size())); ++i)
        runes[Campaign::MildRunes[static_cast<std::size_t>(i)]] = 1;
    const StageRecords::Reward reward =
        game.SetStageClearInfo(stage.UniqueID, {.Gem = Stars,
                                                .EXP = 2 * std::int64_t{stage.BaseEXP},
                                                .BonusShopGold = game.FirstClearShopGold(stage),
                                                .ClearRuneCount = static_cast<int>(runes.Size()),
                                                .ClearRunes = &runes,
                                                .MissionClearState = {true}}); // to win
    // The level is updated last, because it has to see the experience that is added here.
    game.SetEXP(game.EXP() + reward.EXP);
    player.Belongings().ShopGold += reward.ShopGold;
    game.LastPlayedStageID = game.LastClearedStageID = stage.UniqueID;
    player.UpdateLevel();
}

void PlayCards(UserProfile& player)
{
    SamplePlayer::LayCards(player);
    WorldMapSession map(player);
    for (const WorldMapCard& card : map.Cards())
        if (!WorldMapSession::NeedsPlace(card))
            map.Play(card);
    // Whoever lays his first land that does something is told so.
    player.Game.SetStandaloneTutorialState(StandaloneTutorialType::TerrainGroups);
}

// What lasts comes first: places on the belt, sockets, sigils. The rest goes to land and buildings.
void Shop(UserProfile& player)
{
    constexpr std::array Wishes = {Category::TrapSlotUpgrade, Category::SigilSlotUpgrade,
                                   Category::Unlock, Category::Card};
    const Belongings& belongings = player.Belongings();
    if (!belongings.HasBuilding(WorldMapBuildingType::Shop))
        return;
    player.World.RefreshShop(false);
    for (Category wish : Wishes)
        for (int i = 0; i < std::ssize(belongings.ShopItems);)
        {
            const std::string& type = belongings.ShopItems[static_cast<std::size_t>(i)].ItemType;
            const ShopItemData* item = DataManager::GetShopItemData(type);
            const bool isWanted =
                item && item->Category == wish &&
                (wish != Category::Unlock || DataManager::GetSigilData(item->StringValue)) &&
                item->StringValue != "ReturnToHand";
            // After a purchase the index stays where it is, so that the same position is looked at
            // again; it moves on only when nothing was bought there. The whole shelf is searched
            // for one wish before the next wish gets its turn at the gold.
            const WorldMapCard card = isWanted ? player.World.BuyShopItem(i) : nullptr;
            if (!card)
                ++i;
            else if (wish == Category::Card) // all else he has already
                WorldMapSession(player).Gain({card});
        }
}

// Goes down the list of wishes and skips what is too dear for the sockets still empty, so a
// cheaper sigil further down may yet fit. The old set is cleared first, and the choice starts
// afresh.
void SetSigils(UserProfile& player)
{
    player.Belongings().EquippedSigils.clear();
    for (const char* wish : Campaign::Sigils)
        if (const SigilData* sigil = DataManager::GetSigilData(wish);
            sigil && sigil->Cost <= player.Upgrade.GetEmptySigilSockets())
            player.Upgrade.SetSigil(wish);
}

// One tree after the other, and there the lowest skills first, so that the next ones open.
void LearnSkills(UserProfile& player)
{
    // Fills a skill to its highest level before it looks at the next. With 5 points, and a first
    // skill that ends at level 3, the next open one gets the other 2. The first index without data
    // ends a tree.
    for (SkillTreeType tree : {SkillTreeType::Greed, SkillTreeType::Brute, SkillTreeType::Elite})
        for (int index = 1; const SkillData* skill = DataManager::GetSkillData(tree, index);
             ++index)
            while (player.Game.SkillPoint() > 0 &&
                   player.Upgrade.GetRealSkillLevel(tree, index) < skill->MaxLevel &&
                   player.Upgrade.CheckSkillPrerequisites(tree, index))
                player.Upgrade.SetSkillLevel(tree, index,
                                             player.Upgrade.GetRealSkillLevel(tree, index) + 1);
}

void LearnConquerorSkills(UserProfile& player)
{
    // Each round gives every skill one level at most, and a round that gives nothing is the last.
    // So 7 points on five skills without limit become 2, 2, 1, 1, 1.
    for (bool hasLearnt = true; std::exchange(hasLearnt, false);)
        for (const char* wish : Campaign::ConquerorSkills)
        {
            const ConquerorSkillData* skill = DataManager::GetConquerorSkillData(wish);
            const int level = player.Upgrade.GetConquerorSkillLevel(wish);
            if (player.Game.CalcRemainConquerorSkillPoint() > 0 &&
                (!skill->HasLevelLimit() || level < skill->MaxLevel))
            {
                player.Upgrade.SetConquerorSkillLevel(wish, level + 1);
                hasLearnt = true;
            }
        }
}

void VisitMap(UserProfile& player)
{
    // Cards are laid a second time because the shop may have added new ones to them.
    WorldMapSession(player).BeginVisit();
    StageRewards::Take(player);
    PlayCards(player);
    Shop(player);
    PlayCards(player);
}
} // namespace

void Campaign::WinBefore(const StageData& stage, int more, Habits habits, UserProfile& player)
{
    bool isBefore = true;
    for (const StageData& other : DataManager::GetStageDatas())
    {
        if (other.UniqueID == stage.UniqueID)
        {
            isBefore = false;
            continue;
        }
        // Only stages behind the given one use up the count, since the first condition shields the
        // decrement. With stages A, B, C, D, the given one B and one more, A and C are won, and D
        // ends the loop.
        if (!isBefore && more-- <= 0)
            break;
        Win(other, habits.Runes, player);
        if (habits.UsesMap)
            VisitMap(player);
    }
    LearnSkills(player);
    SetSigils(player);
    LearnConquerorSkills(player);
}

void Campaign::Ascend(int lives, Habits habits, UserProfile& player)
{
    // Who has won everything goes on until he has as much again and more.
    constexpr std::int64_t LaterExperience = 4'500'000;
    for (int life = 1; life <= lives; ++life)
    {
        for (const StageData& stage : DataManager::GetStageDatas())
            Win(stage, habits.Runes, player);
        // Experience is lifted to at least what the highest level needs before more is added. This
        // and the level come before the ascension, which closes this life.
        player.Game.SetEXP(std::max(player.Game.EXP(),
                                    DataManager::CalcLevelRequiredEXP(GameConstants::MaxLevel, 0)) +
                           LaterExperience);
        player.UpdateLevel();
        player.Ascension(life);
    }
    // A point for each life that ended, and one for the last victory.
    OrderedMap<TrapType, int> upgrades;
    // Both ends are included: 2 lives upgrade the first three traps of the list by one each, which
    // matches the total of lives + 1 below. Without lives nothing is applied.
    for (int trap = 0; lives > 0 && trap <= lives; ++trap)
        upgrades[GameConstants::OrderedTrapList[static_cast<std::size_t>(trap)]] = 1;
    if (lives > 0)
        player.Game.ApplyAscensionUpgrades(upgrades, lives + 1);
}
