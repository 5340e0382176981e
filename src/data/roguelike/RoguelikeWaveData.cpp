#include "data/roguelike/RoguelikeWaveData.h"

#include "engine/core/Fields.h"

void RoguelikeWaveData::Describe(Fields& field)
{
    field("name", &RoguelikeWaveData::Name);
    field("tier", &RoguelikeWaveData::Tier);
    field("category", &RoguelikeWaveData::Category);
}
