// What a trap reaches: rectangles around it, in units of the world.
#pragma once

#include "data/types/Directions.h"
#include "engine/math/Vector.h"

class Fields;
class FieldGrid;

struct TrapRange
{
    Rect Hit;    // whom it strikes here
    Rect Sight;  // what the player is shown: where somebody has to stand
    Rect Flight; // from there to where he lands; empty unless it throws

    // Away from the trap; one that lies all around it grows to all sides.
    TrapRange Grown(float tiles, float factor = 1) const;
    TrapRange Widened(float tiles) const;                                  // to either side
    TrapRange Turned(Facing facing) const;                                 // templates look down
    TrapRange Cut(const FieldGrid& field, Cell cell, Facing facing) const; // by walls

    static void Describe(Fields& field);
};
