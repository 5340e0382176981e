// Beasts run over others: each of them once a second.
#pragma once

#include "engine/core/Ref.h"

#include <vector>

class Unit;

class Trample
{
public:
    // Throws and hurts all within reach but those whom `isSpared` names; answers how many.
    template <class F> int Run(Unit& beast, float reach, float damage, F isSpared)
    {
        int count = 0;
        for (Unit* victim : Victims(beast, reach))
            if (!isSpared(*victim))
                count += Hit(beast, *victim, damage);
        return count;
    }

private:
    struct Known
    {
        Ref<Unit> Who;
        double Time; // of the game
    };

    std::vector<Unit*> Victims(const Unit& beast, float reach);
    bool Hit(Unit& beast, Unit& victim, float damage);

    std::vector<Known> _hit;
};
