// Lets one effect after the other happen on the battlefield beside it: in the middle of what is
// seen, or where the player clicks.
#pragma once

#include "engine/scene/Component.h"

class CameraManager;

class EffectShow : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Start() override;

private:
    void ShowNext(Vec2 place);
    Routine Coroutine_Show();

    Ref<CameraManager> _cameraManager;
    float _interval = 1; // seconds
    std::size_t _next = 0;
};
