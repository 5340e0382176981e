// The far rim of a wall hides who stands behind it, but would also cut the head off somebody tall
// who stands before it. What he has up there is drawn once more, above the rims. Lies beside the
// sprite of a creature, living or dead.
#pragma once

#include "engine/scene/Component.h"

class ClipArea;
class Sprite;

class HeadAboveRims : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    void Show(float rim); // in the world

    Ref<Sprite> _body, _head; // the latter once it was needed
    Ref<ClipArea> _above;     // the rim
};
