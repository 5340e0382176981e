// A ray from beyond the field. It shows as a thin line, bursts open where it strikes, and fades;
// whoever sends it hurts those on its way.
#pragma once

#include "engine/scene/Component.h"

class TiledSprite;

class Beam : public Component
{
public:
    static constexpr float Length = 10, Radius = 0.35f; // units
    static constexpr float Warning = 0.66f;             // seconds until it strikes

    static void Describe(Fields& field);
    void Init(Vec2 direction);

private:
    void SetWidth(float share);
    Routine Coroutine_Strike();

    Ref<TiledSprite> _core, _coil;
};
