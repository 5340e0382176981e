/*
 * Maps the fields of a difficulty record to their names in the data and builds its text keys from
 * Type. Type isn't among the mapped fields, so it must be set separately before the keys are of
 * use.
 */
#include "data/progress/DifficultyData.h"

#include "engine/core/Fields.h"
#include "engine/core/Format.h"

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

// These return keys, not translated text; RuneItem::Name passes such a key to TextManager.
std::string DifficultyData::Name() const { return Format("@Difficulty_{0}_Name", Type); }
std::string DifficultyData::Desc() const { return Format("@Difficulty_{0}_Desc", Type); }
std::string DifficultyData::Flavor() const { return Format("@Difficulty_{0}_Flavor", Type); }
