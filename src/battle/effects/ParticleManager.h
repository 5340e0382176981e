// Keeps all single pictures that fly about. There is room for so many; then the oldest makes place.
#pragma once

#include "battle/effects/SpriteParticle.h"
#include "engine/core/OrderedMap.h"
#include "engine/scene/Single.h"

#include <deque>

class ParticleManager : public Component, public Single<ParticleManager>
{
public:
    static constexpr std::size_t MAX_PARTICLE_COUNT = 350;

    // Valid until the next one is asked for.
    SpriteParticle& GetParticle(std::string_view sprite, Vec2 place);
    std::size_t AliveParticleCount() const { return _aliveParticles.size(); }

    void LateUpdate() override;

protected:
    void Awake() override { Claim(*this); }

private:
    class Layer; // draws those of one order

    Layer& LayerOf(const SpriteParticle& particle);

    std::deque<SpriteParticle> _aliveParticles; // the oldest first
    OrderedMap<int, Layer*> _layers;
};
