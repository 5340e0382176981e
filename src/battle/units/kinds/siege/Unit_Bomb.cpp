/*
 * Turns a death by damage into a blast at the place of death. Hitting a wall while knocked back is
 * made into such a death, so both ways lead through OnDead.
 */
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/units/Unit.h"
#include "engine/physics/ContactListener.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/Template.h"

// Bursts wherever it is killed, and when it is thrown against a wall.
class Unit_Bomb : public Unit, public ContactListener
{
protected:
    void OnContactBegins(Collider&, const Contact& contact) override
    {
        const int layer = contact.Other->GetObject().Layer();
        if (State() == UnitState::Knockback &&
            (layer == Layer::Wall || layer == Layer::BreakableWall))
            Dead(UnitDeathReason::Damage);
    }

    void OnDead(UnitDeathReason reason) override
    {
        constexpr float Damage = 2;
        // Place and source are taken now and stored in the lambda, which must not reach back to
        // the dead unit.
        if (reason == UnitDeathReason::Damage)
            Battle::AfterBlow([place = Position(), source = EffectSourceContext::FromBurst(this)] {
                Blast{.Damage = Damage, .Source = source}.Burst(place);
            });
    }
};
COMPONENT(Unit_Bomb);
