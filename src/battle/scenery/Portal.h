// The goal of the enemies' ways: an arch over a disc of flames that turn.
#pragma once

#include "battle/grid/FieldGrid.h"

class Portal : public VisualObject
{
public:
    void Init(const Tile& tile, const FieldGrid::PortalState& state);

    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    Ref<Sprite> _ground;
    std::vector<Ref<Sprite>> _flames; // from the fastest to the slowest
    float _flameSpinSpeed = 120;      // degrees a second, of the first
};
