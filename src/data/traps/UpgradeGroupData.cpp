#include "data/traps/UpgradeGroupData.h"

#include "engine/core/Fields.h"

#include <cmath>

void UpgradePerkData::Describe(Fields& field)
{
    field("unlockLevel", &UpgradePerkData::UnlockLevel);
    field("name", &UpgradePerkData::Name);
    field("desc", &UpgradePerkData::Desc);
    field("icon", &UpgradePerkData::Icon);
    field("values", &UpgradePerkData::Values);
}

void UpgradeGroupData::Describe(Fields& field)
{
    field("icon", &UpgradeGroupData::Icon);
    field("priceBase", &UpgradeGroupData::PriceBase);
    field("priceMultiplier", &UpgradeGroupData::PriceMultiplier);
    field("values", &UpgradeGroupData::Values);
    field("perks", &UpgradeGroupData::UpgradeDatas);
    field("maxLevel", &UpgradeGroupData::MaxLevel);
}

void ConsumableUpgradeGroupData::Describe(Fields& field)
{
    field("icon", &ConsumableUpgradeGroupData::Icon);
    field("values", &ConsumableUpgradeGroupData::Values);
    field("maxLevel", &ConsumableUpgradeGroupData::MaxLevel);
}

std::vector<UpgradePerkData> UpgradeGroupData::GetUnlockedPerks(int level) const
{
    std::vector<UpgradePerkData> unlocked;
    for (const UpgradePerkData& perk : UpgradeDatas)
        if (perk.UnlockLevel < level)
            unlocked.push_back(perk);
    return unlocked;
}

int UpgradeGroupData::MoreTraps(int level) const
{
    constexpr float Allowance = 0.005f; // a half counts as one
    const float* perLevel = Values.Find("maximumTrapCountPerLevel");
    return perLevel ? static_cast<int>(
                          std::nearbyint(*perLevel * static_cast<float>(level - 1) + Allowance))
                    : 0;
}
