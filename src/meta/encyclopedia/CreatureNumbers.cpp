/*
 * Works out a creature's numbers at a level without putting it on the field: the values are read
 * from its unit template, and the level's growth from EnemyData is added.
 */
#include "meta/encyclopedia/CreatureNumbers.h"

#include "battle/units/Unit.h"
#include "data/units/EnemyData.h"
#include "engine/core/Format.h"
#include "engine/physics/Body.h"
#include "engine/scene/Template.h"

#include <algorithm>
#include <cmath>

namespace
{
// What a template gives its creature is only known to the family.
struct Family : Unit
{
    // Naming the member through Family gives access to it if it is protected, and the pointer
    // still works on a unit that is no Family.
    static float SpeedOf(const Unit& unit) { return (unit.*&Family::PlainMoveSpeed)(); }
};

float DamageOf(const Unit& unit)
{
    if (!unit.Skills().HasBasic())
        return 0;
    const std::string& effect = unit.Skills().Basic.front().Effect;
    const float strength = unit.GetDamage(AttackType::Physical);
    // A shot takes the stronger of the two kinds: 5 physical and 8 magic give 8.
    if (effect == "ShotProjectile")
        return std::max(strength, unit.GetDamage(AttackType::Magic));
    return effect == "PhysicalDamage" ? strength : 0;
}
} // namespace

CreatureNumbers CreatureNumbers::Of(UnitType type, int level)
{
    const Unit* unit = Template::Get<Unit>(Format("Unit_{0}", type));
    // Without a template all numbers stay 0.
    if (!unit)
        return {};
    const StatBonusPerLevel growth = EnemyData::Of(type).StatBonusPerLevel.At(level);
    const Body* body = unit->GetObject().GetComponent<Body>();
    const float damage = DamageOf(*unit);
    // Growth is added to damage only if there is some, so a creature without a blow stays at 0 at
    // high levels too.
    return {.Health = std::nearbyint(unit->MaxHP() + growth.Health),
            .Armor = unit->ModifiedArmor() + growth.Armor,
            .Speed = Family::SpeedOf(*unit) + growth.MoveSpeed,
            .Weight = body->Mass() + growth.Weight,
            .Damage = damage > 0 ? damage + growth.Damage : 0};
}
