/*
 * Picks the physics layers for a kind of target and finds the creature nearest to a place.
 * GetNearestUnit only turns the index from GetNearestUnitIndex into a pointer, so both treat null
 * entries and ties alike.
 */
#include "battle/control/hits/Targeting.h"

#include "battle/grid/HittableObject.h"

LayerMask Targeting::GetTargetFilter(TargetType type)
{
    switch (type)
    {
    case TargetType::GroundOnly:
        return MaskOf(Layer::GroundUnit);
    case TargetType::AirOnly:
        return MaskOf(Layer::FlyingUnit);
    default:
        return MaskOf(Layer::GroundUnit, Layer::FlyingUnit);
    }
}

int Targeting::GetNearestUnitIndex(std::span<HittableObject* const> objects, Vec2 place)
{
    int nearest = -1;
    float best = 0;
    for (std::size_t i = 0; i < objects.size(); ++i)
    {
        if (!objects[i] || !objects[i]->IsUnit())
            continue;
        // Squares keep the order of distances without a root: an offset of (3, 4) gives 25 and
        // beats (0, 6) with 36.
        const float distance = (objects[i]->Position() - place).SquaredLength();
        if (nearest < 0 || distance < best)
        {
            nearest = static_cast<int>(i);
            best = distance;
        }
    }
    return nearest;
}

HittableObject* Targeting::GetNearestUnit(std::span<HittableObject* const> objects, Vec2 place)
{
    const int nearest = GetNearestUnitIndex(objects, place);
    return nearest < 0 ? nullptr : objects[static_cast<std::size_t>(nearest)];
}
