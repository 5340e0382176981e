/*
 * Ties the small records of a level to the names under which their values are stored, and turns a
 * portal's index into a number. Each Describe hands Fields pairs of a key and a member. The
 * members can be renamed freely, but a changed key no longer matches levels already written.
 */
#include "data/levels/LevelRecords.h"

#include "engine/core/Fields.h"

void RailData::Describe(Fields& field)
{
    field("type", &RailData::Type);
    field("startRow", &RailData::StartRow);
    field("startCol", &RailData::StartCol);
    field("endRow", &RailData::EndRow);
    field("endCol", &RailData::EndCol);
    field("interval", &RailData::Interval);
    field("duration", &RailData::Duration);
}

void PrebuiltTrapData::Describe(Fields& field)
{
    field("row", &PrebuiltTrapData::Row);
    field("col", &PrebuiltTrapData::Col);
    field("fieldIndex", &PrebuiltTrapData::FieldIndex);
    field("type", &PrebuiltTrapData::Type);
    field("tier", &PrebuiltTrapData::Tier);
    field("traitIndex", &PrebuiltTrapData::TraitIndex);
    field("direction", &PrebuiltTrapData::Direction);
}

void SacrificialPitData::Describe(Fields& field)
{
    field("left", &SacrificialPitData::Left);
    field("bottom", &SacrificialPitData::Bottom);
    field("right", &SacrificialPitData::Right);
    field("top", &SacrificialPitData::Top);
    field("isRepeatable", &SacrificialPitData::IsRepeatable);
    field("effectID", &SacrificialPitData::EffectID);
    field("sacrificeCount", &SacrificialPitData::SacrificeCount);
}

// Read as one hexadecimal number: "9" gives 9 and "A" gives 10. An Index that is empty or begins
// with no hexadecimal digit makes std::stoi throw, so it must be filled in before this is called.
int InstallablePortalData::FinishPointID() const
{
    constexpr int Hexadecimal = 16;
    return std::stoi(Index, nullptr, Hexadecimal);
}

void InstallablePortalData::Describe(Fields& field)
{
    field("size", &InstallablePortalData::Size);
    field("index", &InstallablePortalData::Index);
}

void ManualSpawnItem::Describe(Fields& field)
{
    field("type", &ManualSpawnItem::Type);
    field("price", &ManualSpawnItem::Price);
    field("cooldown", &ManualSpawnItem::Cooldown);
}
