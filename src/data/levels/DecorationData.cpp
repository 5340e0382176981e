/*
 * Ties the keys of a map object to the members of DecorationData. One record serves all sorts of
 * objects, so spawner, vault, totem and obstacle fields lie side by side, and Type tells which
 * template the object uses. The keys are the written format: renaming one here cuts it off from
 * the maps that use it.
 */
#include "data/levels/DecorationData.h"

#include "engine/core/Fields.h"

void DecorationData::Describe(Fields& field)
{
    field("type", &DecorationData::Type);
    field("row", &DecorationData::Row);
    field("col", &DecorationData::Col);
    field("rotation", &DecorationData::Rotation);
    field("targetRow", &DecorationData::TargetRow);
    field("targetCol", &DecorationData::TargetCol);
    // Key and member differ in name here; maps know it as spawnerUnitType.
    field("spawnerUnitType", &DecorationData::UnitType);
    field("spawnerRouteIndex", &DecorationData::SpawnerRouteIndex);
    field("spawnerInterval", &DecorationData::SpawnerInterval);
    field("spawnerUnitCount", &DecorationData::SpawnerUnitCount);
    field("count", &DecorationData::Count);
    field("unlockConsumableTrapType", &DecorationData::UnlockConsumableTrapType);
    field("unlockContent", &DecorationData::UnlockContent);
    field("totemType", &DecorationData::TotemType);
    field("obstacleType", &DecorationData::ObstacleType);
    field("hitPoints", &DecorationData::HitPoints);
    field("intProperty", &DecorationData::IntProperty);
    field("floatProperty", &DecorationData::FloatProperty);
    field("stringProperty", &DecorationData::StringProperty);
    field("boolProperty", &DecorationData::BoolProperty);
}
