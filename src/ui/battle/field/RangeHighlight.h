// Asks for the place where the creatures of a spawner gather: one of the tiles around it.
#pragma once

#include "data/types/TrapTypes.h"
#include "ui/battle/field/FieldTool.h"

class Renderer;
class TileBase;
class Trap;

class RangeHighlight : public FieldTool
{
public:
    void Show(Trap& trap);
    void Show(TileBase& tile, TrapType type); // that is built once the place is known

    bool IsOpen() const override;
    void Close() override;
    bool TakeTap(Vec2 place, TileBase* tile) override;

    static void Describe(Fields& field);

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void ShowAround(TileBase& tile);
    void ShowTaken();
    bool IsInRange(Vec2 place) const;

    Ref<Object> _cursor;
    std::vector<Ref<Object>> _taken; // marks for tiles on which others gather
    Ref<Renderer> _cover;
    float _darkness = 0;
    Ref<TileBase> _tile;
    Ref<Trap> _trap; // none: it is to be built
    TrapType _type = TrapType::Count;
};
