// What a creature has at a level, before battles, runes and waves change it.
#pragma once

#include "data/types/UnitTypes.h"

struct CreatureNumbers
{
    float Health = 0, Armor = 0, Speed = 0, Weight = 0;
    float Damage = 0; // of its usual blow or shot; 0: it has none

    static CreatureNumbers Of(UnitType type, int level);
};
