// Who is needed around a trap to see what it does.
#pragma once

#include "../BattleFixture.h"

#include "battle/units/Unit.h"
#include "data/Creatures.h"

#include <gtest/gtest.h>

// Somebody who bears much, and stays where he is.
inline Unit& Stand(BattleFixture& battle, Cell cell, UnitType type = UnitType::Warrior,
                   float health = 1000)
{
    Unit& unit = battle.Spawn(type, cell);
    unit.IncreaseMaxHP(health / unit.MaxHP());
    unit.SetState(Unit::UnitState::Idle);
    return unit;
}
