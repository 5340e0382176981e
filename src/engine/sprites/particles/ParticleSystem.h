// Many small pictures that come, fly and fade: smoke, sparks, rain.
#pragma once

#include "engine/math/Random.h"
#include "engine/render/Renderer.h"
#include "engine/sprites/particles/Emitter.h"

#include <array>

struct Particle
{
    Vec2 Position, Velocity; // in the world, unless the emitter moves with its object
    Vec2 StartSize = {1, 1}; // factors on the picture's own size
    float Drag = 0;          // share of the speed lost in a second
    float Rotation = 0, AngularVelocity = 0; // degrees, degrees a second
    Color StartColor;
    float Lifetime = 1, Age = 0;      // seconds
    std::uint32_t Seed = 0;           // chooses the picture
    std::array<float, 4> Custom = {}; // for whoever steers it
};

class ParticleSystem : public Renderer
{
public:
    Emitter& GetEmitter() { return _emitter; } // may be changed while it runs
    const Emitter& GetEmitter() const { return _emitter; }

    void Play(); // from the start, with all below its object; what flies goes on

    void Emit(int count);
    void Emit(int count, Vec2 place, Color color); // in the world, tinted
    void Emit(const Particle& particle);
    Particle MakeParticle(); // as the emitter would; change it and hand it to Emit

    // Those that fly, for reading and writing between frames.
    std::vector<Particle>& Particles() { return _particles; }
    const std::vector<Particle>& Particles() const { return _particles; }

    Rect LocalBounds() const override;
    void Draw(Canvas& canvas) override;
    static void Describe(Fields& field);

protected:
    void OnEnable() override;
    void LateUpdate() override;

private:
    float Pick(const Spread& spread) { return _random.Range(spread.Least, spread.Most); }
    Vec2 PickPlace();
    void EmitInTime(float from, float to);
    void Advance(float seconds);
    const SpriteFrame* FrameOf(const Particle& particle) const;
    float LongestSide() const; // of the pictures

    Emitter _emitter;
    bool _playsAtOnce = true;
    Ref<ParticleSystem> _whenOneEnds; // emits a burst where a particle's life is over

    std::vector<Particle> _particles;
    Random _random{0};
    float _time = 0, _due = 0; // seconds since the start; parts of particles that wait
    bool _isEmitting = false;
};
