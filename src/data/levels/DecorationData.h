// An object on the map: which template, where, and what that template is told.
#pragma once

#include "data/types/FieldTypes.h"
#include "data/types/TrapTypes.h"
#include "data/types/UnitTypes.h"

#include <string>

class Fields;

struct DecorationData
{
    std::string Type; // the template's name, as "Treasure"
    int Row = 0, Col = 0;
    int Rotation = 0; // degrees: 0, 90, 180 or 270
    int TargetRow = 0,
        TargetCol = 0;     // where creatures come out, in tiles from here; 0, 0: right of it
    ::UnitType UnitType{}; // the first of them
    int SpawnerRouteIndex = 0;
    float SpawnerInterval = 0; // seconds
    int SpawnerUnitCount = 0;
    int Count = 1; // of a group
    ConsumableTrapType UnlockConsumableTrapType = ConsumableTrapType::Count;
    std::string UnlockContent; // what a vault holds; see VaultContent
    ::TotemType TotemType = ::TotemType::Count;
    std::string ObstacleType;
    int HitPoints = 0; // 0: as many as its kind has

    // Each kind says what these mean.
    int IntProperty = 0;
    float FloatProperty = 0;
    std::string StringProperty;
    bool BoolProperty = false;

    static void Describe(Fields& field);
};
