/*
 * Names the fields of both mastery groups for Fields, and works out how many more traps a mastery
 * level allows.
 */
#include "data/traps/UpgradeGroupData.h"

#include "engine/core/Fields.h"

#include <cmath>

// Type is not among the described fields, so it has to be set elsewhere.
void UpgradeGroupData::Describe(Fields& field)
{
    field("icon", &UpgradeGroupData::Icon);
    field("priceBase", &UpgradeGroupData::PriceBase);
    field("priceMultiplier", &UpgradeGroupData::PriceMultiplier);
    field("values", &UpgradeGroupData::Values);
    field("maxLevel", &UpgradeGroupData::MaxLevel);
}

void ConsumableUpgradeGroupData::Describe(Fields& field)
{
    field("icon", &ConsumableUpgradeGroupData::Icon);
    field("values", &ConsumableUpgradeGroupData::Values);
    field("maxLevel", &ConsumableUpgradeGroupData::MaxLevel);
}

int UpgradeGroupData::MoreTraps(int level) const
{
    constexpr float Allowance = 0.005f; // a half counts as one
    // A group without this value allows no more, and neither does level 1. At 0.5 per level, level
    // 6 gives 2.505 and so 3, where a bare 2.5 would round to 2.
    const float* perLevel = Values.Find("maximumTrapCountPerLevel");
    return perLevel ? static_cast<int>(
                          std::nearbyint(*perLevel * static_cast<float>(level - 1) + Allowance))
                    : 0;
}
