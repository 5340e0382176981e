// What a map maker wants to know of a level: how long its ways are, where they meet, and what it
// costs to close them.
#pragma once

#include "battle/grid/Field.h"

class Ways
{
public:
    explicit Ways(const Field& field);

    struct Way
    {
        int Route;
        std::vector<Cell> OnFoot, OnWings; // from the entrance to the portal; empty: there is none
    };
    const std::vector<Way>& All() const { return _ways; } // one for each tile of an entrance

    static constexpr int NoWayLeft = -1;
    int CostOfClosing(Cell cell) const; // steps that the longest new way takes more

    // Two maps beside each other. Left: how many routes walk over a tile. Right: what closing it
    // costs, from 1 to 9 and a to z; ! closes the last way.
    std::string Draw() const;

private:
    const Field& _field;
    std::vector<Way> _ways;
};
