// Raises those who lie around. The machine that called him tells him how.
#pragma once

#include "battle/units/Unit.h"

class Unit_Necromancer : public Unit
{
public:
    struct Craft
    {
        bool ShootsFire = false;
        bool RaisesMany = false;
        bool BurstsCorpses = false; // in place of raising them
    };
    void SetCraft(Craft craft);

    void OnSkillBegin(const UnitSkillInfo& skill) override;
    void OnKill(HittableObject& target) override;
    void OnUnitSummoned(Unit& woken) override;

protected:
    float Leash() const override { return 0; }
    void OnDead(UnitDeathReason reason) override;

private:
    void Say(std::string_view occasion, int lines, float chance);

    double _silentUntil = 0; // real time
};
