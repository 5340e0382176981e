// Draws a world through all its cameras, whenever the world asks for it.
#pragma once

#include "engine/core/Event.h"

class World;

class Projector : public Living
{
public:
    explicit Projector(World& world); // there must be a window

private:
    void Draw();

    World& _world;
    double _sceneBegan = 0; // of Time::Real
};
