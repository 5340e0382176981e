// Everything that one sees of the ground: floors, walls, pits, shadows, gates, portals. It follows
// the field by itself; a change draws only the cells around it anew.
#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <functional>
#include <vector>

class Field;
class FieldBatcher;
class FieldBatcher_WallFog;
class FieldGrid;
class FloorDecals;
class FloorShadows;
class PlannedGround;
class PitFluidBackground;
class Tile;
struct FieldData;

class FieldScenery : public Component
{
public:
    void Init(Field& field);
    static void Describe(Fields&) {}

    // Shows how the field would be drawn, with tinted floors where it differs, until it is hidden.
    // A dashed line runs along the new walls around the cells that are meant.
    void ShowPlan(const FieldData& drawn, const std::function<Color(Cell)>& tintOf,
                  const std::function<bool(Cell)>& isMeant);
    void HidePlan();

    FieldBatcher& Batcher() const { return *_batcher; }
    FloorDecals& Decals() const { return *_decals; }
    const FloorShadows& Shadows() const { return *_shadows; }

private:
    void Redraw(const std::vector<Tile*>& changed);
    void Follow(const FieldGrid& grid);
    void Lay(const std::vector<Cell>& cells, const std::function<Color(Cell)>& tintOf = {});
    void Dress(Tile& tile); // gates, portals and bars are things of their own

    Field* _field = nullptr;
    PitFluidBackground* _fluid = nullptr;
    FieldBatcher* _batcher = nullptr;
    FieldBatcher_WallFog* _fog = nullptr;
    FloorDecals* _decals = nullptr;
    FloorShadows* _shadows = nullptr;
    PlannedGround* _plan = nullptr; // once there was one
    std::vector<Cell> _planned;     // the cells that show it
};
