#include "data/progress/DifficultyData.h"

#include "engine/core/Fields.h"

#include <fmt/format.h>

void DifficultyData::Describe(Fields& field)
{
    field("order", &DifficultyData::Order);
    field("icon", &DifficultyData::Icon);
    field("sigil", &DifficultyData::Sigil);
    field("tier", &DifficultyData::Tier);
    field("values", &DifficultyData::Values);
    field("levelValues", &DifficultyData::LevelValues);
    field("descParameters", &DifficultyData::DescParameters);
    field("unlockCondition", &DifficultyData::UnlockCondition);
    field("soulFragmentRewards", &DifficultyData::SoulFragmentRewards);
}

std::string DifficultyData::Name() const
{
    return fmt::format("@Difficulty_{}_Name", NameOf(Type));
}
std::string DifficultyData::Desc() const
{
    return fmt::format("@Difficulty_{}_Desc", NameOf(Type));
}
