// Everything that one sees of the ground: floors, walls, pits, shadows, gates, portals. It follows
// the field by itself; a change draws only the cells around it anew.
#pragma once

#include "engine/scene/Component.h"

class Field;
class FieldBatcher;
class FieldBatcher_WallFog;
class FloorDecals;
class FloorShadows;
class PitFluidBackground;
class Tile;

class FieldScenery : public Component
{
public:
    void Init(Field& field);
    static void Describe(Fields&) {}

    FieldBatcher& Batcher() const { return *_batcher; }
    FloorDecals& Decals() const { return *_decals; }
    const FloorShadows& Shadows() const { return *_shadows; }

private:
    void Redraw(const std::vector<Tile*>& changed);
    void Dress(Tile& tile); // gates, portals and bars are things of their own

    Field* _field = nullptr;
    PitFluidBackground* _fluid = nullptr;
    FieldBatcher* _batcher = nullptr;
    FieldBatcher_WallFog* _fog = nullptr;
    FloorDecals* _decals = nullptr;
    FloorShadows* _shadows = nullptr;
};
