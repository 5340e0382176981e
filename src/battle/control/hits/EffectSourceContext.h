// Travels with every damage and effect, and says whom to thank for it.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/core/Ref.h"

class Trap;
class Unit;

// The creature that has done it, by the side on which it was then. A puppet fights for the player
// against its will.
enum class Doer { None, Visitor, Friend, Puppet };

// What a creature does that a trap has summoned counts as that trap's work.
class EffectSourceContext
{
public:
    EffectSourceContext() = default; // nobody's
    EffectSourceContext(bool isPlayerTrapEffect, Ref<Trap> rootTrap, Ref<Unit> instigator,
                        int damageSourceIndex)
        : _isInitialized(true), _damageSourceIndex(damageSourceIndex),
          _isPlayerTrapEffect(isPlayerTrapEffect), _rootTrap(rootTrap), _instigator(instigator)
    {}

    // A negative index means the trap's or the unit's own. T is Trap or Unit.
    template <class T> static EffectSourceContext FromTrap(T* trap, int damageSourceIndex = -1)
    {
        if (!trap && damageSourceIndex < 0)
            return {};
        if (damageSourceIndex < 0)
            damageSourceIndex = trap->DamageSourceIndex();
        return {true, trap, nullptr, damageSourceIndex};
    }
    template <class T> static EffectSourceContext FromUnit(T* unit, int damageSourceIndex = -1)
    {
        if (!unit)
            return {};
        const EffectSourceContext& own = unit->EffectSource();
        EffectSourceContext context = {
            own.IsPlayerTrapEffect(), own.IsPlayerTrapEffect() ? own.RootTrap() : nullptr, unit,
            damageSourceIndex < 0 ? unit->DamageSourceIndex() : damageSourceIndex};
        context._doer = unit->Side() != SideType::Player ? Doer::Visitor
                        : unit->IsPuppet()               ? Doer::Puppet
                                                         : Doer::Friend;
        return context;
    }

    // What bursts: it hurts walls, things and visitors, and never the player's creatures.
    template <class T> static EffectSourceContext FromBurst(T* unit)
    {
        return FromUnit(unit).WithDamageSourceIndex(-1);
    }

    EffectSourceContext WithDamageSourceIndex(int index) const
    {
        EffectSourceContext context = {_isPlayerTrapEffect, _rootTrap, _instigator, index};
        context._doer = _doer;
        return context;
    }
    EffectSourceContext WithInstigator(Ref<Unit> unit) const
    {
        return {_isPlayerTrapEffect, _rootTrap, unit, DamageSourceIndex()};
    }

    bool IsValid() const { return _isInitialized; }
    int DamageSourceIndex() const { return _damageSourceIndex; } // -1: none
    bool IsPlayerTrapEffect() const { return _isPlayerTrapEffect; }
    Ref<Trap> RootTrap() const { return _rootTrap; } // credited with the effect
    Ref<Unit> Instigator() const { return _instigator; }
    Doer DoneBy() const { return _doer; }

private:
    bool _isInitialized = false;
    int _damageSourceIndex = -1;
    bool _isPlayerTrapEffect = false;
    Doer _doer = Doer::None;
    Ref<Trap> _rootTrap;
    Ref<Unit> _instigator;
};
