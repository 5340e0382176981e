/*
 * Three floor pieces built on a common base whose CircuitAction answers a signal: one plays its
 * attack clip, one starts its skill when clicked while loaded, and one runs through a short timed
 * coroutine.
 */
#include "battle/traps/floor/Trap_Circuit.h"

#include "engine/scene/Template.h"

COMPONENT(Trap_Circuit);

class Trap_Circuit_Wire : public Trap_Circuit
{
public:
    bool CircuitAction() override
    {
        PlayAnimation("Attack");
        return true;
    }
};
COMPONENT(Trap_Circuit_Wire);

// The player presses it.
class Trap_Circuit_Button : public Trap_Circuit
{
public:
    bool IsManualSkillUsable() const override { return true; }
    void OnClickAction(Vec2) override
    {
        if (IsLoaded())
            UseSkill();
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override { CircuitAction(); }
};
COMPONENT(Trap_Circuit_Button);

// Takes a moment, in which it hears nothing else.
class Trap_Circuit_Delay : public Trap_Circuit
{
public:
    bool CircuitAction() override
    {
        // A signal that comes while the coroutine is still running starts no second one, yet it is
        // answered with true all the same.
        if (!_delay)
            _delay = StartRoutine(Coroutine_Delay());
        return true;
    }

private:
    Routine Coroutine_Delay()
    {
        constexpr float Delay = 0.25f; // seconds
        PlayAnimation("Attack");
        co_await GameSeconds(Delay);
        PlayAnimation("Idle");
    }
    Running _delay;
};
COMPONENT(Trap_Circuit_Delay);
