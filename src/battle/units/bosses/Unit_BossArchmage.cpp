#include "battle/units/bosses/Unit_Boss.h"
#include "engine/scene/Template.h"

// Floats up and down, as if the floor were beneath him.
class Unit_BossArchmage : public Unit_Boss
{
public:
    void Init(int route, int wave) override
    {
        Unit_Boss::Init(route, wave);
        _altitude = BaseHeight();
    }

protected:
    void Update() override
    {
        constexpr float Pace = 4, Bob = 0.02f; // radians a second; units
        if (!IsDead() && State() != UnitState::Knockback && Time::Game.Delta > 0)
        {
            _time += Time::Game.Delta;
            SetAltitude(_altitude + (std::sin(Pace * _time) + 1) * Bob);
        }
        Unit_Boss::Update();
    }

private:
    float _altitude = 0, _time = 0; // units; seconds
};
COMPONENT(Unit_BossArchmage);
