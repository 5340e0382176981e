// What is the same for all tiles of a type; authored in the table "TileKinds".
#pragma once

#include "data/types/FieldTypes.h"

class Fields;

struct TileKind
{
    bool IsPassable = false; // for those who walk
    bool IsHole = false;     // those who fly may cross it
    float BaseHeight = 0;    // to which one falls; 0 is solid ground
    float MaxHP = 0;         // of what can be broken

    static const TileKind& Of(TileType type);
    static void Describe(Fields& field);
};
