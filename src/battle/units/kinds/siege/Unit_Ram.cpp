/*
 * Carries a crew as nothing but a type and a number, and turns them into real units when the ram
 * dies, for whatever reason. Templates can set both values; the rest of its behaviour comes from
 * Unit_Besieger.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/siege/Siege.h"
#include "data/Creatures.h"
#include "engine/audio/SoundLoop.h"
#include "engine/scene/Template.h"

// A log on many feet. Broken, it lets its crew out.
class Unit_Ram : public Unit_Besieger
{
public:
    static void Describe(Fields& field)
    {
        Unit::Describe(field);
        field("passengerType", &Unit_Ram::_passengerType);
        field("passengerCount", &Unit_Ram::_passengerCount);
    }

protected:
    void Start() override { _rumble = LoopingSound("batteringram", Loudness); }
    void OnDead(UnitDeathReason reason) override;

private:
    static constexpr float Loudness = 0.7f;

    UnitType _passengerType = UnitType::Warrior;
    int _passengerCount = 10;
    LoopingSound _rumble;
};
COMPONENT(Unit_Ram);

void Unit_Ram::OnDead(UnitDeathReason)
{
    constexpr float Spread = 0.2f, Height = 0.1f; // units
    EffectManager::SpawnDoorFragments(Position(), 10);
    EffectManager::SpawnSimpleSmoke(Position(), 5);
    // Without a running battle the wreck is still shown, but nobody gets out.
    if (!Battle::IsRunning())
        return;
    // All that the crew needs is copied, since the ram itself may be gone when this runs.
    Battle::AfterBlow(
        [place = Position(), type = _passengerType, count = _passengerCount, route = Route()] {
            Random& chance = Battle::Random();
            for (int i = 0; i < count; ++i)
            {
                const Vec2 way = {chance.Range(-Spread, Spread), chance.Range(-Spread, Spread)};
                // The walk starts at the wreck, so a passenger appears where it could have got to
                // on foot, not behind an obstacle.
                const Vec2 free = Field::Instance()->Walk(place, place + way, false);
                Unit* passenger = Units::Spawn(type, free, route); // runes spare the crew
                // One failed spawn ends the whole loop, so the rest of the crew is not tried.
                if (!passenger)
                    return;
                passenger->SetHeight(Height);
                passenger->Knockback(way.Normalized(), chance.Range(80, 350), chance.Range(2, 5),
                                     nullptr, true);
            }
        });
}
