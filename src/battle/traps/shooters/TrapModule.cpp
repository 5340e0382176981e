#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"

class Trap_Custom;

// A part of a machine that is put together from several. One of them attacks, and says when and
// how; any number may help. Each has a template that is called like its class.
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

COMPONENT(Trap_Custom);

void TrapModule::Describe(Fields& field)
{
    field("slot", &TrapModule::_slot);
    field("cooldown", &TrapModule::_cooldown);
}

void Trap_Custom::ModuleProfile::Describe(Fields& field)
{
    field("slot", &ModuleProfile::Slot);
    field("name", &ModuleProfile::Name);
}

void Trap_Custom::Describe(Fields& field)
{
    Trap::Describe(field);
    field("modules", &Trap_Custom::_profiles);
}

// Without anything that attacks, it stands there and does nothing.
void Trap_Custom::OnInstalled()
{
    for (const ModuleProfile& profile : _profiles)
        if (!profile.Name.empty())
            Add(profile);
    if (_attack)
        return SetCooldown(_attack->Cooldown());
    LogError("[Trap_Custom] No attack module is found!");
    SetEnabled(false);
}

void Trap_Custom::Add(const ModuleProfile& profile)
{
    const bool attacks = profile.Slot == TrapModule::SlotType::Attack;
    if (attacks && _attack)
        return LogWarning("[Trap_Custom] Multiple attack modules are not allowed.");
    const Template* found = Template::Find("TrapModule_" + profile.Name);
    const auto* asked = found ? found->Prototype().GetComponent<TrapModule>() : nullptr;
    if (!asked || asked->Slot() != profile.Slot)
        return LogWarning("[Trap_Custom] Module {}_{} is not found.", NameOf(profile.Slot),
                          profile.Name);
    auto* module = found->Spawn<TrapModule>(GetObject(), *this);
    if (attacks)
        _attack = module;
}

void Trap_Custom::Shoot(std::string_view shot, Vec2 offset, float spread, float damage)
{
    if (Projectile* projectile = CreateProjectile(shot, offset, spread))
        projectile->SetDamage(damage);
}

// ------------------------------------------------------------------------------------- its parts

// Shoots an arrow that hurts as much whatever it sits on.
class TrapModule_Arrow : public TrapModule
{
public:
    static void Describe(Fields& field)
    {
        TrapModule::Describe(field);
        field("damage", &TrapModule_Arrow::_damage);
        field("spread", &TrapModule_Arrow::_spread);
    }
    void OnTrapTriggered() override
    {
        constexpr Vec2 Muzzle = {0.02f, -0.12f};
        ParentTrap().Shoot("Projectile_Custom", Muzzle, _spread, _damage);
    }

private:
    float _damage = 2;
    float _spread = 5.7f; // degrees, to either side
};
COMPONENT(TrapModule_Arrow);
