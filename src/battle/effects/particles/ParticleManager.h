// Keeps all single pictures that fly about. There is room for so many; then the oldest makes place.
#pragma once

#include "battle/effects/particles/SpriteParticle.h"
#include "engine/core/OrderedMap.h"
#include "engine/scene/Single.h"

#include <deque>
#include <set>
#include <string>

class ParticleKeeper : public Component
{
public:
    static constexpr std::size_t MAX_PARTICLE_COUNT = 350;

    // Valid until the next one is asked for.
    SpriteParticle& GetParticle(std::string_view sprite, Vec2 place);
    // One of the clips of "Effects"; none, which is noted, if there is no such clip.
    SpriteParticle* PlayClip(std::string_view clip, Vec2 place, float rate = 0);
    void EndOn(const Component& carrier); // what sits on him
    std::size_t AliveParticleCount() const { return _aliveParticles.size(); }

    void LateUpdate() override;

private:
    class Layer; // draws those of one order

    SpriteParticle& Add(Vec2 place);
    Layer& LayerOf(const SpriteParticle& particle);

    std::deque<SpriteParticle> _aliveParticles; // the oldest first
    OrderedMap<int, Layer*> _layers;
    std::set<std::string> _missing; // clips, noted once
};

// Those of the battlefield.
class ParticleManager : public ParticleKeeper, public Single<ParticleManager>
{
protected:
    void Awake() override { Claim(*this); }
};

// Those that fly before the interface.
class InterfaceParticles : public ParticleKeeper, public Single<InterfaceParticles>
{
protected:
    void Awake() override { Claim(*this); }
};
