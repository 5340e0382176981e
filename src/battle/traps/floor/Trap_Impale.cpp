/*
 * A trap whose attack clip raises a stake with each event and hits the enemies around that stake.
 * _hit is kept from one event to the next, so that an enemy within reach of two stakes is hit once
 * an attack. The stakes are hidden when installed, shown by their event and hidden again when
 * their own clip completes.
 */
#include "battle/effects/EffectManager.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "engine/core/Contains.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"
#include "engine/sprites/Animator.h"
#include "engine/sprites/Sprite.h"

// Stakes come up one after the other, as the keys of an organ are pressed, and throw up whoever
// stands on them.
class Trap_Impale : public Trap
{
public:
    static void Describe(Fields& field)
    {
        Trap::Describe(field);
        field("stakes", &Trap_Impale::_stakes);
    }

protected:
    void OnInstalled() override
    {
        for (const Ref<Animator>& stake : _stakes)
        {
            stake->GetSprite()->SetEnabled(false);
            stake->Completed.Add(this, [stake] { stake->GetSprite()->SetEnabled(false); });
        }
    }

    // Each event names its stake.
    void OnSkillAction(const AnimationClip::Frame& frame) override
    {
        constexpr float Reach = 0.06f, Lift = 8; // units
        // An event that ends in 3 means _stakes[3], so one digit serves ten stakes at most. The
        // text must not be empty, as back() needs a character.
        const auto number = static_cast<std::size_t>(frame.Event.back() - '0');
        if (number >= _stakes.size())
            return;
        // The clip has to begin with stake 0: without it, those hit in the last attack would be
        // spared in this one.
        if (number == 0)
            _hit.clear();
        Animator& stake = *_stakes[number];
        stake.GetSprite()->SetEnabled(true);
        stake.PlayFromStart("Idle");
        for (Unit& unit : Units::Within(stake.Position(), Reach, TargetLayers()))
        {
            if (unit.Side() != SideType::Enemy || unit.IsFalling() || Contains(_hit, &unit))
                continue;
            const Ref<Unit> victim = &unit;
            _hit.push_back(victim);
            EffectManager::SpawnBlood(unit.Position(), {.Count = Looks::Random().Within(2, 5)});
            // Only a survivor is thrown, and the Ref tells whether the unit still exists after the
            // damage.
            if (!DamageUnit(unit, ModifiedDamage(), AttackType::SpikeTrap) && victim)
                victim->Knockback({}, 0, Lift, this);
        }
    }

private:
    std::vector<Ref<Animator>> _stakes;
    std::vector<Ref<Unit>> _hit; // in this attack
};
COMPONENT(Trap_Impale);
