// What traps, tiers and traits cost. The price on a button is the price that is paid: both ask
// here.
#pragma once

#include "data/types/StatTypes.h"

#include <limits>

// What the prices of one kind of trap depend on, beside the catalog. The profile and the battle
// fill it in; as it is, it stands for a beginner without a battle.
struct PriceCircumstances
{
    bool IsInBattle = false;

    // The player's
    int UpgradeLevel = 1;                 // mastery of this kind
    int ActiveCharm = -1;                 // -1: none
    float AscensionInstallDiscount = 0;   // taken off the multiplier
    float InstallCostBonusMultiplier = 0; // likewise
    int InstallCostBonusAbsolute = 0;
    StatModifier UpgradeCost = {}, UltimateUpgradeCost = {}, MultipleTrapPenalty = {};
    int AdditionalUltimateUpgradeCost = 0;
    bool FreeTier1Upgrade = false;
    int SeasonedPartsCount = 0; // relics of that kind in the run

    // The battlefield's
    int TrapCount = 0;                                        // of this kind
    int TrapCountThreshold = std::numeric_limits<int>::max(); // from which each costs more
    int UltimateTrapCount = 0, UltimateTrapLimit = 1;         // of this kind
    int FreeBarricadeCount = 0;

    // How many may still learn their last trait. For a fee, one more than the limit.
    int UltimatesLeft() const
    {
        return UltimateTrapLimit + (AdditionalUltimateUpgradeCost > 0) - UltimateTrapCount;
    }
};

namespace TrapPrices
{
float GetTrapPriceMultiplier(TrapType type, const PriceCircumstances& at);
float GetTrapInstallPriceMultiplier(TrapType type, const PriceCircumstances& at);
int GetTrapPriceBonus(TrapType type, const PriceCircumstances& at); // a discount from mastery

// What is added because many of this kind stand already; the offset counts some more or fewer.
int GetTrapPricePenalty(int originalPrice, int offset, const PriceCircumstances& at);

// The price of building one. Outside of a battle only the upgrade window asks for it.
int GetTrapPrice(TrapType type, bool isCallingFromUpgradeWindow, const PriceCircumstances& at);

int GetTrapUpgradePrice(TrapType type, int tier, const PriceCircumstances& at);

// A trap that has stood through waves may get its traits cheaper.
int GetTrapTraitPrice(TrapType type, int traitTier, int index, int passedWaves,
                      const PriceCircumstances& at);
} // namespace TrapPrices
