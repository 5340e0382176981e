// Moves its object round a place, and moves one of its values to and fro, so that there is
// something to see.
#pragma once

#include "engine/render/Renderer.h"

class GalleryMotion : public Component
{
public:
    static void Describe(Fields& field);

protected:
    void Awake() override;
    void Update() override;

private:
    Vec2 _reach;           // how far it goes to the right and upwards
    Vec2 _rounds = {1, 1}; // how often it does so within one period: {1, 2} is an eight
    float _period = 4;     // seconds of game time
    float _begin = 0;      // share of the period
    float _turn = 0;       // degrees a second
    std::string _value;    // an input of the shader, or "clip" for the share that is shown
    float _from = 0, _to = 1;

    Vec2 _middle;
};
