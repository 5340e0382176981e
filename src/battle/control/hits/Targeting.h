// Whom to aim at.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/math/Vector.h"
#include "engine/physics/Layers.h"

#include <span>

class HittableObject;

namespace Targeting
{
LayerMask GetTargetFilter(TargetType type); // the layers of such creatures

// Among those that are creatures; of equals the first. None, or -1, if there is none.
int GetNearestUnitIndex(std::span<HittableObject* const> objects, Vec2 place);
HittableObject* GetNearestUnit(std::span<HittableObject* const> objects, Vec2 place);
} // namespace Targeting
