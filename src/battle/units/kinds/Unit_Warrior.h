// Behind his shield he walks. Without it he runs.
#pragma once

#include "battle/units/Unit.h"

class Unit_Warrior : public Unit
{
public:
    void Init(int route, int wave) override;
    void OnShieldChanged() override;

protected:
    virtual int ShieldAtLevel(int perLevel) const { return perLevel * Level(); }
    virtual void OnShieldBroken();

private:
    Routine Coroutine_BreakShield();
};
