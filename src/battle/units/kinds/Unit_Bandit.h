// Vanishes at the first scratch. For a while only what burns and poisons bites.
#pragma once

#include "battle/units/Unit.h"

class Unit_Bandit : public Unit
{
protected:
    void OnHPChanged(float currentHP, float lastHP) override;
    void TakeDamage(const DamageInfo& damage) override;
    void Update() override;

private:
    bool _hasVanished = false;
    float _hiddenTime = 0; // seconds left
};
