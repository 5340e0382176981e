// Goes for the barricade or door that it sees, and bursts there.
#pragma once

#include "battle/units/Unit.h"

class Unit_BarricadeHunter : public Unit
{
protected:
    void Update_Move() override;
    void Update_Wander() override;
    void OnDead(UnitDeathReason reason) override;

    virtual void OnTargetSeen() {}

    float SearchRadius = 0.48f, BurstDistance = 0.24f; // units

private:
    void Search();
    bool IsSeen(const HittableObject& thing) const;

    Ref<HittableObject> _prey;
    float _untilSearch = 0.25f; // seconds
};
