// Lets grass grow in patches, or strews cracks and weeds over the floor: always the same on a
// stage.
#pragma once

#include "battle/scenery/FieldBatcher.h"

#include <set>

class FloorDecals : public Component
{
public:
    void Init(const Field& field, FieldBatcher& batcher);
    void InitOverlayDecals();             // anew, after the field has grown
    void OnTileChanged(const Tile& tile); // nothing grows on what is no floor any more
    std::size_t CountAt(Cell cell) const { return _decals[cell].size(); }

    static void Describe(Fields&) {}

private:
    void ScatterGrass(Random& random);
    void ScatterOverlays(Random& random);
    void LayGrass(const Grid<char>& patch, Cell cell, Random& random);
    void Put(const std::string& name, Cell cell, Vec2 place, int angle, float depth);

    const Field* _field = nullptr;
    FieldBatcher* _batcher = nullptr;
    Grid<std::vector<FieldBatcher::Lying>> _decals;
};
