// Lets the animator beside it go on while the game is paused or slowed.
#pragma once

#include "engine/scene/Component.h"

class Animator;

class SpriteAnimationUpdator : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void LateUpdate() override;

private:
    bool _useUnscaledTime = true;
    Ref<Animator> _animator;
};
