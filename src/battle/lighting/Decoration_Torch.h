// Hangs on a wall beside its tile, lights it, and falls with it.
#pragma once

#include "battle/grid/TileOccupants.h"
#include "battle/grid/VisualObject.h"
#include "data/levels/DecorationData.h"
#include "engine/math/Grid.h"

class Field;
class FieldLight;
class Tile;

class Decoration_Torch : public VisualObject, public ITileDecoration
{
public:
    // The rotation says where the wall is: above, and on from there counter-clockwise.
    void Init(Field& field, Tile& tile, const DecorationData& data);
    Object& GetDecorationObject() const override { return GetObject(); }

    static void PlaceAll(Field& field, const Grid<char>* only = nullptr); // that its level names
    // Two beside each gate that has walls there, and room.
    static void PlaceEntranceTorches(Field& field, const std::vector<Tile*>& entrances);

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    Routine Coroutine_Light();

    Ref<Sprite> _lightSprite;
    Ref<FieldLight> _light;
};
