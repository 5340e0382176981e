// How something comes into a window: it drops out of the player's face into its place, with dust
// and a flash, and the window shakes.
#pragma once

#include "engine/scene/Component.h"

struct UIImpact
{
    int Puffs = 11;
    float PuffSpread = 0.24f, PuffSize = 0.6f; // units; share
    float FlashSize = 1;
    float Shaking = 0.02f; // units

    // `rest` is where the window stands when nothing shakes it.
    static Routine Coroutine_Land(Component& owner, Ref<Object> what, Ref<Object> window, Vec2 rest,
                                  UIImpact how);
    static Routine Coroutine_Shake(Component& owner, Ref<Object> window, Vec2 rest, float size);
};
