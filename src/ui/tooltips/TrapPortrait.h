// A trap's machine at work, for whoever thinks of buying it: it rests, strikes and reloads. What
// only a battle sets in motion stands still.
#pragma once

#include "data/types/TrapTypes.h"
#include "engine/scene/Component.h"

class Animator;

class TrapPortrait : public Component
{
public:
    void Show(TrapType type);
    void Hide(); // the sprite is somebody else's now

    static void Describe(Fields&) {}

protected:
    void Update() override;

private:
    Routine Coroutine_Work();

    Ref<Animator> _animator; // on the same object
    Running _work;
};
