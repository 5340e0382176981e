// The light of a machine that holds a charge. It flickers, and shines the more the fuller that is.
#pragma once

#include "engine/scene/Component.h"

class Sprite;

class MachineGlow : public Component
{
public:
    static void Describe(Fields& field);

    void SetCharge(float share) { _charge = share; } // 0 ... 1

protected:
    void Start() override { StartRoutine(Coroutine_Flicker()); }

private:
    Routine Coroutine_Flicker();

    Ref<Sprite> _sprite;
    float _charge = 1;
    float _scale = 1; // of a full one
};
