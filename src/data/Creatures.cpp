/*
 * Defines NoUnit and spells out CREATURES before NAMES_OF_ENUM receives it.
 */
#include "data/Creatures.h"

const UnitType NoUnit = UnitType::Count;

#define NAMES_OF_ALL(Name, ...) NAMES_OF_ENUM(extern, Name, __VA_ARGS__)
NAMES_OF_ALL(UnitType, CREATURES, Count);
