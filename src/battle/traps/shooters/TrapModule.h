// A part of a machine that is put together from several. One of them attacks, and says when and
// how; any number may help. Each has a template that is called like its class.
#pragma once

#include "battle/traps/Trap.h"

class Trap_Custom;

class TrapModule : public Component
{
public:
    MEMBER_ENUM(SlotType, Attack, Passive);

    static void Describe(Fields& field);
    void Init(Trap_Custom& trap) { _trap = &trap; }

    SlotType Slot() const { return _slot; }
    float Cooldown() const { return _cooldown; }
    virtual void OnTrapTriggered() {} // at each event of the machine's attack

protected:
    Trap_Custom& ParentTrap() const { return *_trap; }

private:
    SlotType _slot = SlotType::Passive;
    float _cooldown = 3; // seconds; that of the attacking one counts
    Ref<Trap_Custom> _trap;
};

class Trap_Custom : public Trap
{
public:
    struct ModuleProfile
    {
        TrapModule::SlotType Slot = TrapModule::SlotType::Passive;
        std::string Name; // "Arrow"; empty: nothing there

        static void Describe(Fields& field);
    };
    static void Describe(Fields& field);

    void Shoot(std::string_view shot, Vec2 offset, float spread, float damage);

protected:
    void OnInstalled() override;
    void OnSkillAction(const AnimationClip::Frame&) override { _attack->OnTrapTriggered(); }

private:
    void Add(const ModuleProfile& profile);

    std::vector<ModuleProfile> _profiles;
    Ref<TrapModule> _attack;
};
