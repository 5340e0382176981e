// Where enemies come from. Until the battle begins, shades drift out of it and tell the way.
#pragma once

#include "battle/grid/VisualObject.h"

class Tile;

class Gate : public VisualObject
{
public:
    // It ends on this tile, is so many tiles long, and looks down, or is turned from there.
    void Init(const Tile& tile, int length, int quarterTurns);

    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    Routine Coroutine_Bling();
    Routine Coroutine_SpawnPhantoms();
    Routine Coroutine_PhantomDriftAndFade(Ref<Object> ghost);
    void SpawnOnePhantom();
    Vec2 Along(float tiles) const; // from its end

    int _gateSize = 1; // tiles
    int _quarterTurns = 0;
    Ref<Sprite> _entranceSprite, _lightSprite;
    Ref<Object> _light, _phantom;
};
