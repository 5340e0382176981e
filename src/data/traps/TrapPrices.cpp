/*
 * Works out what it costs to build a trap, raise its tier or teach it a trait, from the catalog
 * and the circumstances the caller passes in; nothing is kept between calls. Building combines a
 * multiplier, a penalty for numbers and flat changes, then applies a minimum. Tiers share the
 * mastery multiplier while traits do not, and both end in one helper that handles ultimates. A
 * trap that the catalog lacks costs 0.
 */
#include "data/traps/TrapPrices.h"

#include "data/DataManager.h"
#include "data/GameConstants.h"
#include "data/traps/TrapData.h"
#include "data/traps/UpgradeGroupData.h"
#include "data/utilities/Counting.h"
#include "engine/core/Format.h"

#include <algorithm>
#include <cmath>

namespace
{
// In the default rounding mode a half goes to the even neighbour: 2.5 becomes 2, 3.5 becomes 4.
int RoundHalfEven(float value) { return static_cast<int>(std::nearbyint(double{value})); }

// What mastery takes off a level: below 1 a share of the price, from 1 on gold.
float GoldBonusPerLevel(const TrapData& trap)
{
    // A trap with a parent uses the mastery values of its parent's group; Count as parent means it
    // has none.
    const auto* group = DataManager::GetUpgradeGroupData(
        trap.ParentTrap == TrapType::Count ? trap.Type : trap.ParentTrap);
    return group ? ValueIn(group->Values, "goldBonusPerLevel") : 0;
}

// Each ultimate trap of a kind doubles the price of the next; beyond the limit a fee is added.
int UpgradePrice(std::int64_t price, bool isUltimate, const PriceCircumstances& at)
{
    // Doubling stops once this is reached, so a large count can't overflow. A price of 100 with
    // two ultimates standing becomes 400.
    constexpr std::int64_t Highest = std::numeric_limits<int>::max() / 4;
    if (isUltimate)
        for (int i = 0; i < at.UltimateTrapCount && price < Highest; ++i)
            price *= 2;
    int cost = at.UpgradeCost.ApplyAsInt(static_cast<float>(std::min(price, Highest)));
    // Works on the result of UpgradeCost, which is rounded already, so swapping the two steps
    // could change the price.
    if (isUltimate)
        cost = at.UltimateUpgradeCost.ApplyAsInt(static_cast<float>(cost));
    // Counts those already standing: with a limit of 1, the second one pays the fee. A negative
    // fee counts as 0.
    if (isUltimate && at.UltimateTrapCount >= at.UltimateTrapLimit)
        cost += std::max(at.AdditionalUltimateUpgradeCost, 0);
    return cost;
}
} // namespace

float TrapPrices::GetTrapPriceMultiplier(TrapType type, const PriceCircumstances& at)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap)
        return 1;
    const float bonus = GoldBonusPerLevel(*trap);
    // Level 1 takes nothing off; at 0.01 per level, level 11 takes off 0.1. A bonus from 1 on is
    // left to GetTrapPriceBonus, so mastery never counts twice.
    const float mastery = bonus < 1 ? bonus * static_cast<float>(at.UpgradeLevel - 1) : 0;
    return 1 - mastery - at.InstallCostBonusMultiplier;
}

float TrapPrices::GetTrapInstallPriceMultiplier(TrapType type, const PriceCircumstances& at)
{
    return GetTrapPriceMultiplier(type, at) - at.AscensionInstallDiscount;
}

int TrapPrices::GetTrapPriceBonus(TrapType type, const PriceCircumstances& at)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    const float bonus = trap ? GoldBonusPerLevel(*trap) : 0;
    if (bonus < 1)
        return 0;
    // Rounds a half up, unlike RoundHalfEven: 1.5 per level at level 4 is 4.5 and gives 5.
    return std::min(static_cast<int>(bonus * static_cast<float>(at.UpgradeLevel - 1) + 0.5f),
                    GameConstants::MaximumMasteryTrapCostDiscount);
}

int TrapPrices::GetTrapPricePenalty(int originalPrice, int offset, const PriceCircumstances& at)
{
    // 64 bits, since the default threshold is the highest int and a negative offset would overflow
    // below it.
    const std::int64_t beyond = std::int64_t{at.TrapCount} + offset - at.TrapCountThreshold;
    if (!at.IsInBattle || beyond < 0)
        return 0;
    // The first trap at the threshold adds 10%, the next 20%. With a threshold of 5, a count of 6
    // and a price of 200, an unchanged modifier gives 40.
    const float share =
        at.MultipleTrapPenalty.Apply((static_cast<float>(beyond) * 10 + 10) * 0.01f);
    return RoundHalfEven(std::max(share, 0.f) * static_cast<float>(originalPrice));
}

int TrapPrices::GetTrapPrice(TrapType type, bool isCallingFromUpgradeWindow,
                             const PriceCircumstances& at)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap || (!at.IsInBattle && !isCallingFromUpgradeWindow))
        return 0;
    if (type == TrapType::DecorationBoulder || type == TrapType::BarricadeSpawner)
        return 0;
    const bool isBarricade = type == TrapType::Barricade;
    if (isBarricade && !isCallingFromUpgradeWindow && at.FreeBarricadeCount > 0)
        return 0;

    const CharmData* charm = trap->GetCharmData(at.ActiveCharm);
    // The penalty is a share of the catalog price, not of the discounted one.
    const int price =
        RoundHalfEven(GetTrapInstallPriceMultiplier(type, at) * static_cast<float>(trap->Price)) +
        (charm ? charm->PriceChange : 0) + GetTrapPricePenalty(trap->Price, 0, at) +
        at.InstallCostBonusAbsolute - GetTrapPriceBonus(type, at);
    // The free cases have returned before this, so the minimum doesn't touch them.
    return std::max(price, GameConstants::MinimumTrapCost);
}

int TrapPrices::GetTrapUpgradePrice(TrapType type, int tier, const PriceCircumstances& at)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (tier < 0 || !trap)
        return 0;
    const TrapTierData* data = trap->Tiers.Find(tier);
    if (!data)
        throw std::out_of_range(trap->Name + " has no tier " + std::to_string(tier));
    // Comes after the lookup, so a missing tier 1 throws even when it would be free.
    if (tier == 1 && at.FreeTier1Upgrade)
        return 0;
    // The fraction is cut off before any doubling: 0.75 of 150 is 112.5 and goes on as 112.
    // Mastery given in gold doesn't lower this price.
    const float price = GetTrapPriceMultiplier(type, at) * static_cast<float>(data->Price);
    return UpgradePrice(static_cast<std::int64_t>(price), data->IsUltimate, at);
}

int TrapPrices::GetTrapTraitPrice(TrapType type, int traitTier, int index, int passedWaves,
                                  const PriceCircumstances& at)
{
    const TrapData* trap = DataManager::GetTrapData(type);
    if (!trap)
        return 0;
    const TrapTraitData* trait = trap->GetTraitData(traitTier, index);
    if (!trait)
        throw std::out_of_range(
            Format("{0} has no trait {1} of tier {2}", trap->Name, index, traitTier));
    if (traitTier == 1 && at.FreeTier1Upgrade)
        return 0;

    int price = UpgradePrice(trait->Price, trait->IsUltimate, at);
    if (passedWaves > 0 && at.SeasonedPartsCount > 0)
    {
        // Each relic takes off a tenth per wave: 2 relics and 3 waves leave 0.4, so 200 becomes
        // 80. From a product of 10 on nothing is left, and the minimum below applies.
        const float left =
            static_cast<float>(at.SeasonedPartsCount) * -0.1f * static_cast<float>(passedWaves) + 1;
        price = RoundHalfEven(left * static_cast<float>(price));
    }
    return std::max(price, GameConstants::MinimumTrapTraitCost);
}
