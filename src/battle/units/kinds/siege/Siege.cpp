/*
 * Finds doors and barricades behind the proxies that contacts touch, and damages them. DoorOf and
 * BarricadeOf give null for anything else, so callers can pass on whatever contact they have.
 * BreakDoor strikes one door with a fixed 100, while Grind deals the damage it is given to the
 * barricades in a circle, and to doors if asked. Unit_Besieger uses both, once a second as it
 * moves.
 */
#include "battle/units/kinds/siege/Siege.h"

#include "battle/control/hits/Hits.h"
#include "battle/grid/ProxyHittableObject.h"
#include "battle/grid/TileOccupants.h"

ProxyHittableObject* Siege::DoorOf(const Contact& contact)
{
    auto* proxy = contact.Owner<ProxyHittableObject>();
    const auto* thing = proxy ? dynamic_cast<const ITileDecoration*>(proxy->Owner()) : nullptr;
    return thing && thing->IsDoor() ? proxy : nullptr;
}

ProxyHittableObject* Siege::BarricadeOf(const Contact& contact)
{
    auto* proxy = contact.Owner<ProxyHittableObject>();
    const auto* trap = proxy ? dynamic_cast<const ITileTrap*>(proxy->Owner()) : nullptr;
    return trap && trap->GetType() == TrapType::Barricade ? proxy : nullptr;
}

void Siege::Hit(const Unit& who, ProxyHittableObject& thing, float damage)
{
    thing.Damage({.Damage = damage, .HitPosition = who.Position()});
}

void Siege::BreakDoor(const Unit& who, const Contact& contact)
{
    constexpr float Damage = 100;
    // A unit that is being knocked back doesn't break the doors it is thrown against.
    if (ProxyHittableObject* door = DoorOf(contact);
        door && who.State() != Unit::UnitState::Knockback)
        Hit(who, *door, Damage);
}

void Siege::Grind(const Unit& who, Vec2 place, float reach, float damage, What what)
{
    for (const Contact& contact : Physics::InCircle(place, reach, MaskOf(Layer::Object)))
        if (ProxyHittableObject* barricade = BarricadeOf(contact))
            Hit(who, *barricade, damage);
        else if (ProxyHittableObject* door = DoorOf(contact); door && what == What::DoorsToo)
            Hit(who, *door, damage);
}

void Unit_Besieger::Update_Move()
{
    constexpr float Interval = 1, Reach = 0.1f; // seconds; units
    Unit::Update_Move();
    // The move itself may have killed it, so this is asked after the base call.
    if ((_untilStrike -= Time::Game.Delta) > 0 || IsDead())
        return;
    _untilStrike = Interval;
    // Barricades only: the doors follow below, with BreakDoor's 100 in place of its own damage.
    Siege::Grind(*this, Position(), BodyRadius() + Reach, GetDamage(AttackType::Physical),
                 Siege::What::Barricades);
    // The slim never touch a door: they stop where its ground begins.
    for (const Contact& thing :
         Physics::InCircle(Position(), BodyRadius() + Reach, MaskOf(Layer::Object)))
        Siege::BreakDoor(*this, thing);
}
