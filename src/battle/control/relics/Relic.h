// A relic that does more than change a number: it hears all that a battle tells, and may change a
// few rules. Its class stands in Relic_Name.cpp, its template is named like the relic.
#pragma once

#include "battle/BattleScreen.h"
#include "engine/scene/Component.h"

struct DamageInfo;

class Relic : public Component, public BattleScreen
{
public:
    void Init(int count) { _count = count; }
    int Count() const { return _count; } // how many of it the player has

    // Between resistances and armour: answers what the blow is worth now.
    virtual float ChangeDamage(const Unit& /*enemy*/, const DamageInfo&, float damage) const
    {
        return damage;
    }
    virtual void OnOverkill(Unit& /*enemy*/, const DamageInfo&, float /*excess*/) {}
    virtual void OnTrapHit(Trap&, float /*damage*/, bool /*isKill*/) {}
    virtual void OnNearPortal(Unit& /*enemy*/) {} // it has come beside one
    virtual bool ClosesPortalTo(const Unit& /*enemy*/) { return false; }

    // Shares of a trap's damage and speed. Traps::Refresh when the answer changes.
    virtual float TrapDamageBonus(const Trap&) const { return 0; }
    virtual float TrapReloadBonus(const Trap&) const { return 0; }

private:
    int _count = 1;
};
