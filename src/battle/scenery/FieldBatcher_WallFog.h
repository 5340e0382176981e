// Lets the light of open ground fall on the rock around it; what lies deeper in stays dark.
#pragma once

#include "engine/core/Grid.h"
#include "engine/sprites/StaticBatch.h"

#include <optional>

class Field;

class FieldBatcher_WallFog : public Component
{
public:
    static constexpr int Order = 7; // with the walls, and nearer

    void Init(const Field& field);
    void Update(Cell cell); // after it was opened or closed
    bool IsLit(Cell cell) const { return _lights[cell].has_value(); }

    static void Describe(Fields&) {}

private:
    const Field* _field = nullptr;
    StaticBatch* _batch = nullptr;
    Grid<std::optional<StaticBatch::Entry>> _lights;
};
