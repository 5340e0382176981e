// Who is needed around a trap to see what it does.
#pragma once

#include "../BattleFixture.h"

#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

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

// In a run of its own, with so many of a relic.
struct RelicKit
{
    RelicKit(const char* relic, int count)
    {
        DataManager::Init();
        UserProfile::InitForTitle();
        UserProfile::RunProfile()->IsOn = true;
        for (int i = 0; i < count; ++i)
            UserProfile::RunProfile()->AddRelicItem(relic);
    }
    ~RelicKit() { UserProfile::InitForTitle(); }
};
