// Dust or clouds that fly apart from the middle of a place on the map.
#pragma once

#include "engine/math/Looks.h"
#include "engine/sprites/particles/ParticleSystem.h"

// Their speed is that of the emitter. `isWanted` is asked for each of the ways, of length 1.
template <class F>
void EmitRing(ParticleSystem& puffs, Vec2 place, float radius, int count, F isWanted)
{
    constexpr Vec2 Flat = {1, 0.6f}; // the board is seen from the side
    for (int i = 0; i < count; ++i)
    {
        const float angle = 360 * (float(i) + Looks::Random().Range(-0.5f, 0.5f)) / float(count);
        const Vec2 way = Vec2{1, 0}.Turned(angle) * Flat;
        if (!isWanted(way))
            continue;
        Particle puff = puffs.MakeParticle();
        puff.Position = place + way * (radius * Looks::Random().Range(0.7f, 1.2f));
        puff.Velocity = way * puff.Velocity.Length();
        puffs.Emit(puff);
    }
}
