// Creatures that enter a battle one after the other.
#pragma once

#include "data/types/UnitTypes.h"

#include <optional>
#include <vector>

class Fields;
class JsonWriter;

struct SpawnData
{
    SpawnData() = default;
    SpawnData(float timeOffset, UnitType type, int route)
        : TimeOffset(timeOffset), Type(type), Route(route), Count(1)
    {}

    float Interval = 0; // seconds after each release

    // Seconds after the start of the timed group before it; below 0 the group follows the one
    // before it.
    float TimeOffset = -1;

    UnitType Type = NoUnit;
    std::optional<std::vector<UnitType>> Types; // all of these in each release, in place of Type
    float TypeInterval = 0;                     // seconds after each of them
    int Route = 0;
    std::optional<std::vector<int>> Routes; // one creature on each, in place of Route
    int Count = 0;                          // of releases; 0 means one as well

    bool IsSpawnAddedByEffects = false;
    int SpecialTag = 0; // handed on to the creatures

    int ReleaseCount() const { return Count > 1 ? Count : 1; }
    float Length() const; // seconds
    int SpawnCount() const;
    bool IsCompressible() const { return Type != NoUnit && Count < 2; }

    static void Describe(Fields& field);
};

void Write(const SpawnData& spawn, JsonWriter& json); // kinds by name
