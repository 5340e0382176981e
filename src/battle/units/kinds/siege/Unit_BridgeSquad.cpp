#include "battle/units/kinds/siege/Unit_BarricadeHunter.h"
#include "engine/scene/Template.h"

// Bridges the first pit; what can't be bridged is blown up.
class Unit_BridgeSquad : public Unit_BarricadeHunter
{};
COMPONENT(Unit_BridgeSquad);
