// Where the drawing of a level puts a door.
#pragma once

#include "engine/math/Vector.h"

#include <vector>

struct FieldData;

struct DoorPlace
{
    Cell At;
    int Size;         // tiles
    int QuarterTurns; // counter-clockwise; unturned, one goes up and down through it
    Vec2 Offset;      // units from the middle of its tile: wide doors stand between two

    std::vector<Cell> Cells() const; // that it closes

    bool operator==(const DoorPlace&) const = default;
};

// A sign tells where a door leads, '4' looks for itself. Two signs beside each other are one door.
std::vector<DoorPlace> FindDoors(const FieldData& level);
