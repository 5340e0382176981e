// Lets one kind of creature in again and again, for whoever tries it out from the console.
#pragma once

#include "data/types/UnitTypes.h"
#include "engine/scene/Single.h"

class ManualSpawner : public Component, public Single<ManualSpawner>
{
public:
    std::string NextUnitType() { return ChooseType(1); }
    std::string PrevUnitType() { return ChooseType(-1); }
    std::string IncreaseSpawnInterval() { return ChangeInterval(0.5f); }
    std::string DecreaseSpawnInterval() { return ChangeInterval(-0.5f); }
    std::string ToggleManualSpawning();

protected:
    void Awake() override;
    void Update() override;

private:
    std::string ChooseType(int step);
    std::string ChangeInterval(float seconds);

    bool _isOn = false;
    UnitType _type{};
    float _interval = 1, _timer = 0; // seconds
};
