// Keeps one long-lived system for each kind of smoke and sparks; effects put single particles into
// it.
#pragma once

#include "engine/core/OrderedMap.h"
#include "engine/scene/Single.h"
#include "engine/sprites/particles/ParticleSystem.h"

class ParticleSystemController : public Component, public Single<ParticleSystemController>
{
public:
    // A value and by how much it may differ.
    struct Spread
    {
        float Value = 0, Variance = 0;
    };
    struct Kind // of particle; each draws its own values
    {
        Spread LifeTime;      // seconds
        Spread Speed;         // units a second
        Spread Size;          // units across
        Spread RotationSpeed; // degrees a second, either way
        Spread Drag;          // lost speed in a second
    };

    // Anywhere around a place, moving anywhere.
    void Spawn(const std::string& system, Vec2 place, float spread, int count, const Kind& kind);
    // On a circle, moving outwards.
    void SpawnRadial(const std::string& system, Vec2 centre, float radius, int count,
                     const Kind& kind);

    // Along a way, within so many degrees of it; all else as the system has it.
    void SpawnAlong(const std::string& system, Vec2 place, float spread, int count, Vec2 direction,
                    float angle, const Spread& speed);
    // Away from the centre, the faster the farther out: `speed` of that in a second.
    void SpawnOutwards(const std::string& system, Vec2 centre, float spread, int count,
                       const Spread& speed);

protected:
    void Awake() override { Claim(*this); }

private:
    ParticleSystem* SystemOf(const std::string& name);

    OrderedMap<std::string, Ref<ParticleSystem>> _systems;
};
