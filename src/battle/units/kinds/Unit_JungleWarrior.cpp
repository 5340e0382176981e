#include "battle/units/Unit.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// Swings over pits and traps on his rope, soon after he has come.
class Unit_JungleWarrior : public Unit
{
public:
    void Init(int route, int wave) override
    {
        constexpr float FirstLook = 1; // seconds
        Unit::Init(route, wave);
        if (!Skills().Special.empty())
            Skills().Special.front().Wait = FirstLook;
    }

    void OnSkillBegin(const UnitSkillInfo&) override
    {
        Sound::Play("junglewarrior_rope", Position(), 1, Looks::Random().Range(0.9f, 1.1f));
    }
};
COMPONENT(Unit_JungleWarrior);
