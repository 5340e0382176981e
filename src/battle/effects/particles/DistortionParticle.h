// A ring that grows and bends the picture behind it, fast at first, then less and less.
#pragma once

#include "engine/scene/Component.h"

class Sprite;

class DistortionParticle : public Component
{
public:
    static void Describe(Fields& field);
    void Init(float initialDistortion, float initialScale, float finalScale, float duration,
              int order);

private:
    Routine Coroutine_Shockwave(float initialDistortion, float initialScale, float finalScale,
                                float duration);

    Ref<Sprite> _shockwaveSprite;
};
