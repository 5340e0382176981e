/*
 * Reads a wave pattern as an ordinary wave plus tier and category.
 */
#include "data/roguelike/RoguelikeWaveData.h"

#include "engine/core/Fields.h"

void RoguelikeWaveData::Describe(Fields& field)
{
    WaveData::Describe(field);
    field("tier", &RoguelikeWaveData::Tier);
    field("category", &RoguelikeWaveData::Category);
}
