// A soul that leaves its body and flies to a harvester, slowly at first.
#pragma once

#include "engine/scene/Component.h"

#include <functional>

class Trap;

class SoulParticle : public Component
{
public:
    static void Describe(Fields&) {}
    void Init(const Trap& harvester, std::function<void()> onArrival);

protected:
    void Update() override;

private:
    Vec2 _start, _bend, _end;
    float _time = 0, _lifeTime = 1; // seconds
    Ref<const Trap> _harvester;
    std::function<void()> _onArrival;
};
