#include "data/traps/CharmData.h"

#include "data/TextKeys.h"
#include "engine/core/Fields.h"

#include <algorithm>

void CharmData::Describe(Fields& field)
{
    field("priceChange", &CharmData::PriceChange);
    field("groupID", &CharmData::GroupID);
    field("unlockConditions", &CharmData::UnlockConditions);
}

std::string CharmData::Name() const
{
    return fmt::format("@{}_Charm_{}_Name", NameOf(TrapType), Index);
}
std::string CharmData::Desc() const
{
    return fmt::format("@{}_Charm_{}_Desc", NameOf(TrapType), Index);
}
std::string CharmData::AscensionDesc() const { return Desc() + "_Ascension"; }
std::string CharmData::Icon() const
{
    return fmt::format("charm_{}_{}", InLowerCase(NameOf(TrapType)), Index + 1);
}

bool CharmData::IsUnlocked(const PlayerProgress& progress) const
{
    return std::ranges::all_of(UnlockConditions, [&](const UnlockCondition& condition) {
        return condition.IsUnlocked(progress);
    });
}
