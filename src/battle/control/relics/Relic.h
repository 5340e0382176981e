// A relic that does more than change a number: it hears all that a battle tells, and may change a
// few rules. Its class is named like the relic and registers itself:
//
//     class Uncommon_WaveStipend : public Relic
//     {
//         void OnWaveStarted(int, bool) override { Earn(100 * Count()); }
//     };
//     RELIC(Uncommon_WaveStipend);
//
// Those of one source act in its order, however the player came by them.
// What belongs to one kind of trap stands in that kind instead.
#pragma once

#include "battle/control/Battle.h"
#include "data/roguelike/RelicName.h"
#include "engine/scene/Component.h"

struct DamageInfo;

class Relic : public Component, public BattleScreen
{
public:
    // All of the run that have a class.
    static void AddAll(Object& battle);
    void Init(int count) { _count = count; }
    int Count() const { return _count; } // how many of it the player has

    // Between resistances and armour: answers what the blow is worth now.
    virtual float ChangeDamage(Unit& /*enemy*/, const DamageInfo&, float damage) const
    {
        return damage;
    }
    virtual void OnOverkill(Unit& /*enemy*/, const DamageInfo&, float /*excess*/) {}
    virtual void OnTrapHit(Trap&, float /*damage*/, bool /*isKill*/) {}
    virtual void OnNearPortal(Unit& /*enemy*/) {} // it has come beside one

    // The first one that does so spares the others.
    virtual bool ClosesPortalTo(const Unit& /*enemy*/) { return false; }
    virtual bool PaysForEntering(const Unit& /*enemy*/) { return false; } // no life is lost
    virtual bool SavesFromDefeat() { return false; }                      // the last life was lost
    virtual bool CalmsWrath() const { return false; }
    template <class F> static bool Any(F does)
    {
        for (std::size_t i = 0; i < Battle::Relics().size(); ++i)
            if (Relic* relic = Battle::Relics()[i].Get(); relic && does(*relic))
                return true;
        return false;
    }

    // Shares of a trap's damage and speed. Traps::Refresh when the answer changes.
    virtual float TrapDamageBonus(const Trap&) const { return 0; }
    virtual float TrapReloadBonus(const Trap&) const { return 0; }

    using Maker = Relic& (*)(Object& battle, int count);
    static bool Register(RelicName relic, Maker make);

protected:
    static void Earn(int gold); // nothing for 0, and below it is taken
    static void HurtAllEnemies(float damage, DamageType kind);
    // It costs nothing, and looks away from the wall on which it may hang.
    static void Plant(TileBase& tile, TrapType type);

private:
    int _count = 1;
};

#define RELIC(Name)                                                                                \
    [[maybe_unused]] static const bool Is##Name##Known = Relic::Register(                          \
        #Name, [](Object& battle, int count) -> Relic& { return battle.Add<Name>(count); })
