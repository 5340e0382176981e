/*
 * Flies its object along a curve to where the harvester stood at Init, destroys it there and runs
 * the callback if the harvester reference still holds.
 */
#include "battle/effects/particles/SoulParticle.h"

#include "battle/control/Battle.h"
#include "battle/traps/Trap.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

COMPONENT(SoulParticle);

void SoulParticle::Init(const Trap& harvester, std::function<void()> onArrival)
{
    constexpr float Detour = 0.5f; // units
    Random& random = Looks::Random();
    _harvester = &harvester;
    _onArrival = std::move(onArrival);
    _start = Position();
    _bend = _start + Vec2{random.Range(-Detour, Detour), random.Range(-Detour, Detour)};
    _end = harvester.Position();
    _lifeTime = Battle::Random().Range(0.8f, 1.2f); // until it pays
}

void SoulParticle::Update()
{
    _time += Time::Game.Delta;
    const float share = std::min(_time / _lifeTime, 1.f);
    const float way = share * share;
    // The nested Lerps form a quadratic Bezier curve that _bend pulls aside. Since the share is
    // squared, half of the time gives a way of only 0.25.
    GetTransform().SetPosition(Lerp(Lerp(_start, _bend, way), Lerp(_bend, _end, way), way));
    if (share < 1)
        return;
    GetObject().Destroy();
    if (_harvester)
        _onArrival();
}
