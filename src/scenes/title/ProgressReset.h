// Begins a new game in a slot that was played in: forgets all of it, and opens the first battle.
#pragma once

#include "engine/scene/Component.h"

#include <functional>

class ProgressReset : public Component
{
public:
    // Asks twice, as everything in the slot will be lost. Then its scene is to be opened.
    static void Ask(Object& windows, std::function<void()> begin);

    static void Describe(Fields&) {}

protected:
    void Start() override;
    void Update() override;
};
