/*
 * Draws rockets out of particles. Launch starts a routine that lays a trail between two points for
 * 0.6 seconds of real time and then calls Burst at the far end, with a colour picked from the
 * table. Burst can also be called by itself. No rocket leaves any state in the component, so
 * several can fly at once.
 */
#include "worldmap/visit/Fireworks.h"

#include "engine/audio/Sound.h"
#include "engine/math/Ease.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(Fireworks, Component, _trail, _rays, _heads, _sparks, _light);

namespace
{
constexpr Color Colors[] = {Color::FromBytes(0xFFCF5CFF), Color::FromBytes(0xFF8173FF),
                            Color::FromBytes(0x7FE3E0FF), Color::FromBytes(0xC79BFFFF),
                            Color::FromBytes(0x9BE86BFF), Color::FromBytes(0x8FC2FFFF),
                            Color::FromBytes(0xFFA04DFF)};
}

void Fireworks::Launch(Vec2 from, Vec2 to) { StartRoutine(Coroutine_Rise(from, to)); }

Routine Fireworks::Coroutine_Rise(Vec2 from, Vec2 to)
{
    constexpr float Seconds = 0.6f, Wavering = 0.02f; // units
    for (Passage way(Time::Real, Seconds); way.GoesOn(); co_await NextFrame())
    {
        // Fast at first and slower towards the top.
        const Vec2 place = Lerp(from, to, EaseOut(way));
        for (int i = 0; i < 2; ++i)
        {
            Particle streak = _trail->MakeParticle();
            streak.Position = place + Vec2{Looks::Random().Range(-Wavering, Wavering), 0};
            // Only the direction is replaced; the streak keeps the speed that its particle system
            // gave it.
            streak.Velocity = (to - from).Normalized() * streak.Velocity.Length();
            _trail->Emit(streak);
        }
    }
    Burst(to, Looks::Random().Item(Colors));
}

void Fireworks::Burst(Vec2 place, Color color)
{
    constexpr float LeastPitch = 1, MostPitch = 1.7f, Volume = 0.6f;
    constexpr int Sparks = 70;
    constexpr float Afterglow = 0.12f; // seconds
    Random& random = Looks::Random();
    Sound::Play("kaboom", Volume, random.Range(LeastPitch, MostPitch));
    // Rays of one length, evenly around, as a child would draw them
    const int rays = random.Within(9, 13);
    const float turned = random.Range(0.f, 360.f),
                speed = random.Range(1.5f, 2.4f); // units a second
    // Each direction gets two rays, a full one and one at 0.55 of its speed, which makes an inner
    // star. With 10 directions they stand 36 degrees apart, and 20 rays are emitted.
    for (int i = 0; i < rays; ++i)
        for (float share : {1.0f, 0.55f})
        {
            Particle ray = _rays->MakeParticle();
            ray.Position = place;
            ray.Velocity = Vec2{speed * share, 0}.Turned(turned + 360 * float(i) / float(rays));
            ray.StartColor = color;
            _rays->Emit(ray);
            // Its head glows on when the rest has burnt.
            Particle head = _heads->MakeParticle();
            // Place and velocity are those of the ray, so that both set out together.
            head.Position = ray.Position;
            head.Velocity = ray.Velocity;
            head.Lifetime = ray.Lifetime + Afterglow;
            _heads->Emit(head);
        }
    _sparks->Emit(Sparks, place, color);
    _light->Emit(1, place, color.WithAlpha(0.35f));
}
