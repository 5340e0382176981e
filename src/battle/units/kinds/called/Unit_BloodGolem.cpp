#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

// Climbs out of a puddle before it can do anything.
class Unit_BloodGolem : public Unit
{
protected:
    void Start() override
    {
        constexpr float Seconds = 2.1f;
        Sound::Play("bloodgolem_spawn", Position());
        ApplyStun(Seconds, {});
        Visual().Play(UnitAnimation::Spawn);
    }
};
COMPONENT(Unit_BloodGolem);
