// What beasts and engines do to that which stands in their way.
#pragma once

#include "battle/units/Unit.h"
#include "engine/physics/ContactListener.h"

class ProxyHittableObject;

namespace Siege
{
// None if that is no door, or no barricade.
ProxyHittableObject* DoorOf(const Contact& contact);
ProxyHittableObject* BarricadeOf(const Contact& contact);

void Hit(const Unit& who, ProxyHittableObject& thing, float damage);
void BreakDoor(const Unit& who, const Contact& contact); // unless somebody has thrown it there

enum class What { Barricades, DoorsToo };
void Grind(const Unit& who, Vec2 place, float reach, float damage, What what); // all around there
} // namespace Siege

// Walks on, strikes the barricades beside it once a second, and bursts through doors.
class Unit_Besieger : public Unit
{
protected:
    void Update_Move() override;

private:
    float _untilStrike = 0; // seconds
};
