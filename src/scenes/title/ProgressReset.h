// Begins a new game in a slot that was played in: forgets all of it, and opens the first battle.
#pragma once

#include "engine/scene/Component.h"

class ProgressReset : public Component
{
public:
    static void Describe(Fields&) {}

protected:
    void Start() override;
    void Update() override;
};
