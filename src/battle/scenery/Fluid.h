// A fluid over a block of cells, for whatever has a basin of its own. Its surface drifts.
#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

class ClipArea;
class TiledSprite;

class Fluid : public Component
{
public:
    // Covers the cells from one to the other. To the left and below it goes on for a cell, where
    // the rim of the basin hides it.
    void Init(Cell first, Cell last);

    static void Describe(Fields& field);

protected:
    void Update() override;

private:
    std::vector<Ref<TiledSprite>> _sprites;
    Ref<Object> _distortion;
    Ref<ClipArea> _clipArea;
};
