// Bursts of sparks all over the screen, each in a colour of its own.
#pragma once

#include "engine/scene/Component.h"

class ParticleSystem;

class ResultsFireworks : public Component
{
public:
    void Launch(int count, float initialDelay, float interval); // seconds of real time

    static void Describe(Fields&) {}

private:
    Routine Coroutine_Fireworks(int count, float initialDelay, float interval);
};
