/*
 * Moves gems between a purse and the levels of traps. Buying and giving back go one level at a
 * time and stop where gems or levels end, with each price looked up by the lower of the two
 * levels. Unlocking a trap is paid from the campaign's gems by name, while levels use whatever
 * belongings the profile hands out.
 */
#include "meta/upgrades/TrapMastery.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "profile/Belongings.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserGameProfile.h"
#include "profile/parts/UserStageProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

namespace
{
using GameConstants::ShiftClickLevelRepeatCount;

// A reference, because the loops below pay and refund through it.
int& Purse() { return Profile().Belongings().Gems; }

int LevelOf(TrapType type) { return Profile().Upgrade.GetRealUpgradeLevel(type); }
} // namespace

int TrapMastery::Gems() { return Purse(); }

int TrapMastery::MaxLevel(TrapType type)
{
    const UpgradeGroupData* group = DataManager::GetUpgradeGroupData(type);
    // A trap that can't be built gives 0 as well, and CanLearn turns that into a no.
    return group && DataManager::IsBuildable(type) ? group->MaxLevel : 0;
}

int TrapMastery::BonusLevel(TrapType type) { return Profile().Upgrade.GetBonusLevel(type); }

int TrapMastery::NextPrice(TrapType type)
{
    const UpgradeGroupData* group = DataManager::GetUpgradeGroupData(type);
    const int level = LevelOf(type);
    // The price is listed under the level one leaves: from 3 to 4 it is the price of 3.
    return group && level < group->MaxLevel ? group->GetUpgradeGemPrice(level) : 0;
}

bool TrapMastery::CanLearn(TrapType type)
{
    return MaxLevel(type) > 0 && Profile().Game.IsTrapUnlocked(type);
}

int TrapMastery::GetRepeatCount(TrapType type, bool isAdding, bool isShiftHeld, bool isControlHeld)
{
    // Control overrules shift. The maximum is more than a trap can need, and the loops stop by
    // themselves.
    if (isControlHeld)
        return MaxLevel(type);
    if (!isShiftHeld)
        return 1;
    // From the first level one gets to the fifth, where the first trait opens.
    const bool isFirst = isAdding && Profile().Upgrade.GetUpgradeLevel(type) == 1;
    // The bool counts as 1: with a constant of 5, the first click adds 4 levels and leads from 1
    // to 5.
    return ShiftClickLevelRepeatCount - isFirst;
}

bool TrapMastery::ProcessTrapUpgrade(TrapType type, int repeatCount)
{
    if (!CanLearn(type))
        return false;
    int bought = 0;
    for (; bought < repeatCount; ++bought)
    {
        const int price = NextPrice(type);
        // A price of 0 means that there is no further level, so it must end the loop and not count
        // as a gift.
        if (price == 0 || Purse() < price)
            break;
        Profile().Upgrade.SetUpgradeLevel(type, LevelOf(type) + 1);
        Purse() -= price;
    }
    return bought > 0;
}

bool TrapMastery::ProcessTrapDelevel(TrapType type, int repeatCount)
{
    if (!CanLearn(type))
        return false;
    int returned = 0;
    for (; returned < repeatCount && LevelOf(type) > 1; ++returned)
    {
        Profile().Upgrade.SetUpgradeLevel(type, LevelOf(type) - 1);
        // The level has already gone down: from 4 to 3 this pays back the price of 3, the same
        // that NextPrice asked on the way up. CanLearn has made sure that there is a group.
        Purse() += DataManager::GetUpgradeGroupData(type)->GetUpgradeGemPrice(LevelOf(type));
    }
    return returned > 0;
}

bool TrapMastery::UnlockTrap(TrapType type)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    UserGameProfile& game = Profile().Game;
    if (!trap || !Profile().KeepsWinnings() || game.IsTrapUnlocked(type) ||
        Profile().Campaign.Gems < trap->UnlockCost)
        return false;
    TrapType& atHand = Profile().Campaign.LastUnlockedTrap;
    // Copied before the unlock, because a trap that was waiting here is written back afterwards.
    const TrapType before = atHand;
    game.UnlockTrap(type);
    if (before != TrapType::Count) // which keeps its place; this one takes an empty one, or waits
    {
        atHand = before;
        Profile().Stage.AddTrap(type);
    }
    Profile().Bonuses.NewTrapLevels.Remove(type); // no longer lent, it has his own level
    Profile().Campaign.Gems -= trap->UnlockCost;
    game.UnlockGems += trap->UnlockCost;
    return true;
}

void TrapMastery::ResetUpgrades()
{
    UserProfile& player = Profile();
    player.Stage.Run.ConsolidateBonusGems();
    // Nothing is paid back level by level here. CountGems runs last, once levels and skills are
    // reset.
    for (const TrapType type : GameConstants::OrderedTrapList)
        player.Upgrade.SetUpgradeLevel(type, 1);
    const auto learnt = player.Upgrade.GetCurrentHeroSkillLevels();
    for (const auto& [skill, level] : learnt)
        player.Upgrade.ExchangeHeroSkill(skill, 0);
    player.CountGems();
}
