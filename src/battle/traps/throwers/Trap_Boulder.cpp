#include "battle/control/Battle.h"
#include "battle/decorations/rolling/Projectile_Boulder.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"

// A boulder rests here until somebody bumps into it, or the player has had enough. Then it rolls
// the way the trap looks, and a new one grows.
class Trap_Boulder : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("ball", &Trap_Boulder::_ball);
        field("hardness", &Trap_Boulder::_hardness);
    }

    // It is the boulder that kills.
    int DamageSourceIndex() const override { return GameConstants::DamageSourceIndex_Boulder; }
    bool IsManualSkillUsable() const override { return IsLoaded() && !_isGrowing; }
    void OnClickAction(Vec2) override
    {
        if (IsManualSkillUsable())
            UseSkill();
    }

protected:
    // Also after a stun, when one rests here already.
    bool IsBusy() const override { return _isGrowing; }

    void Load() override
    {
        if (!std::exchange(_isGrowing, true))
            StartRoutine(Coroutine_Grow());
    }

    void OnSkillAction(const AnimationClip::Frame&) override
    {
        auto* boulder = dynamic_cast<Projectile_Boulder*>(CreateProjectile({0, 0}));
        _ball->GetObject().SetActive(false);
        if (!boulder)
            return;
        boulder->SetHardness(_hardness);
        boulder->SetLook(Tier());
    }

private:
    Routine Coroutine_Grow()
    {
        constexpr double Growing = 0.35; // seconds
        PlayAnimation("Load");
        EffectManager::SpawnBoulderReloadEffect(Position(), Tier() == 0 ? "Boulder_Wooden_0"
                                                                        : "Boulder_Stone_0");
        co_await GameSeconds(Growing);
        EffectManager::SpawnRadialSmoke(Position(), 16, 0.13f);
        _ball->GetObject().SetActive(true);
        _ball->Play(fmt::format("Boulder_Idle_{}", Tier()));
        _isGrowing = false;
        PlayAnimation("Idle");
        SetLoaded(true);
    }

    Ref<Animator> _ball;
    int _hardness = 10; // blows that it survives
    bool _isGrowing = false;
};
COMPONENT(Trap_Boulder);
