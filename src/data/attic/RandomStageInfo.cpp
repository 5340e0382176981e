/*
 * Describes a random stage for the save and derives its ID. An authored map goes by its own ID;
 * otherwise seed and difficulty make one, so 12 and 3 give "Random12_3". Row, column and custom
 * name play no part: stages alike in seed and difficulty share an ID.
 */
#include "data/attic/RandomStageInfo.h"

#include "engine/core/Fields.h"
#include "engine/core/Format.h"

void RandomStageInfo::Describe(Fields& field)
{
    field("row", &RandomStageInfo::Row);
    field("col", &RandomStageInfo::Col);
    field("randomSeed", &RandomStageInfo::RandomSeed);
    field("difficultyFactor", &RandomStageInfo::DifficultyFactor);
    field("customName", &RandomStageInfo::CustomName);
    field("customNameRarePrefixIndex", &RandomStageInfo::CustomNameRarePrefixIndex);
    field("customNameRareSuffixIndex", &RandomStageInfo::CustomNameRareSuffixIndex);
    field("customValues", &RandomStageInfo::CustomValues);
    field("customMapID", &RandomStageInfo::CustomMapID);
    // No member stands behind this key; its value comes from UniqueID.
    field.Computed<&RandomStageInfo::UniqueID>("UniqueID");
}

std::string RandomStageInfo::UniqueID() const
{
    return CustomMapID.empty() ? Format("Random{0}_{1}", RandomSeed, DifficultyFactor)
                               : CustomMapID;
}
