// Raised bones. What raised them says how long they hold together.
#pragma once

#include "battle/units/Unit.h"

class Unit_Skeleton : public Unit
{
public:
    void SetLifeTime(float seconds) { _lifeLeft = seconds; } // runs once the battle has begun

protected:
    void Update() override;

private:
    float _lifeLeft = 0; // 0: for good
};
