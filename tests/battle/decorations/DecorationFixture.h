/*
 * Installs a decoration by type name on a cell of a test battle and returns it as T; the cast
 * throws std::bad_cast for another type.
 */
#pragma once

#include "../BattleFixture.h"
#include "battle/control/economy/ISeller.h"
#include "battle/control/hits/Blast.h"
#include "battle/decorations/barriers/Decoration_Destroyable.h"

#include <gtest/gtest.h>

using GameConstants::TileSize;

// As a level would put it there.
template <class T = Decoration_Destroyable>
T& Put(const BattleFixture& battle, std::string type, Cell cell, DecorationData data = {})
{
    data.Type = type;
    return dynamic_cast<T&>(*Decoration::Install(type, battle.At(cell), data));
}
