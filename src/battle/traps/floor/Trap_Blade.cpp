#include "battle/effects/EffectManager.h"
#include "battle/traps/floor/Trap_Circuit.h"
#include "data/texts/TextManager.h"
#include "data/utilities/Numbers.h"
#include "engine/core/Format.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// Cuts everybody on it, by itself or at once when the player sets it off. That makes it blunt for a
// while.
class Trap_Blade : public Trap_Circuit
{
public:
    bool IsManualSkillUsable() const override { return true; }
    void OnClickAction(Vec2) override
    {
        if (IsAttacking() || IsStunned())
            return;
        PlayAnimation("Idle");
        SetLoaded(true);
        UseSkill();
        _isHurried = true;
    }
    std::string GetTopPanelStat2String() const override { return Trap::GetTopPanelStat2String(); }
    bool CircuitAction() override
    {
        OnClickAction({});
        return true;
    }

protected:
    void Update() override
    {
        constexpr float Interval = 1, Step = 0.05f; // seconds; hit points of a plain one
        Trap::Update();
        if (IsStunned() || _wear <= 0 || (_untilSharper -= Time::Game.Delta) > 0)
            return;
        _untilSharper = Interval;
        _wear = std::max(_wear - Step / BaseDamage(), 0.0f);
        Refresh();
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        for (HittableObject& target : FindTargets())
        {
            const Vec2 place = target.Position();
            DamageUnit(target, ModifiedDamage(), AttackType::Physical);
            EffectManager::SpawnBlood(place, {.Count = Looks::Random().Within(2, 4)});
            EffectManager::SpawnBloodExplosion(place, {.Scale = 0.5f});
        }
        constexpr float Wear = 0.1f; // of what it still does
        if (std::exchange(_isHurried, false))
            _wear += (1 - _wear) * Wear;
        Refresh();
    }
    float DamageFactor(float own, float general) const override
    {
        return Trap::DamageFactor(own, general) * (1 - _wear);
    }

private:
    float _wear = 0;         // a share that it does less
    float _untilSharper = 1; // seconds
    bool _isHurried = false; // this cut makes it blunter
};
COMPONENT(Trap_Blade);
