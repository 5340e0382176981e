/*
 * Binds the authored keys of a sigil to its members; SigilType has none, so it must be set from
 * elsewhere.
 */
#include "data/progress/SigilData.h"

#include "engine/core/Fields.h"

void SigilData::Describe(Fields& field)
{
    field("baseSprite", &SigilData::BaseSprite);
    field("sigilSprite", &SigilData::SigilSprite);
    field("values", &SigilData::Values);
    field("cost", &SigilData::Cost);
    field("unlockCondition", &SigilData::UnlockCondition);
}
