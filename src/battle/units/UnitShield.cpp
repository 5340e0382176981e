/*
 * Registers UnitShield as a component; its behaviour stands inline in the header.
 */
#include "battle/units/UnitShield.h"

#include "engine/scene/Template.h"

COMPONENT(UnitShield);
