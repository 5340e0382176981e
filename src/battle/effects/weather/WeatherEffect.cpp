/*
 * On waking, centres itself on the field and stretches its box-shaped emitters over the whole
 * area, with their rates and bursts scaled to match.
 */
#include "battle/effects/weather/WeatherEffect.h"

#include "battle/grid/Field.h"
#include "engine/scene/Template.h"
#include "engine/sprites/particles/ParticleSystem.h"

COMPONENT(WeatherEffect);

void WeatherEffect::Awake()
{
    const Field* field = Field::Instance();
    if (!field)
        return;
    const Rect area = field->Area();
    GetTransform().SetPosition(area.Centre());
    for (ParticleSystem* system : GetObject().GetAllInChildren<ParticleSystem>())
    {
        Emitter& emitter = system->GetEmitter();
        const Vec2 before = emitter.ShapeSize, size = area.Size();
        if (emitter.Shape != Emitter::Area::Box) // what others let fall
            continue;
        // From 10 by 10 to 20 by 10 units this is 2, and twice as much falls.
        const float growth = size.X * size.Y / (before.X * before.Y);
        emitter.ShapeSize = size;
        emitter.Rate *= growth;
        // The cap never shrinks: a growth of 0.5 halves the rate but leaves Most as it was.
        emitter.Most = static_cast<int>(static_cast<float>(emitter.Most) * std::max(growth, 1.0f));
        for (Emitter::Burst& burst : emitter.Bursts) // what is there from the beginning
            Rescale(burst.Count, growth);
    }
}
