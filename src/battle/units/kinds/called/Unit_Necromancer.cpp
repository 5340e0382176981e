/*
 * Adapts a necromancer's skills to the machine that called him and lets him talk now and then.
 * SetCraft rewrites his first basic and first special skill; units that he summons are handed to
 * the machine for strengthening, if it is a Trap_Spawner. When damage kills him, friends near him
 * may be healed.
 */
#include "battle/units/kinds/called/Unit_Necromancer.h"

#include "battle/control/Battle.h"
#include "battle/control/GameUtilities.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/summoners/Trap_Spawner.h"
#include "battle/units/kinds/called/Legacy.h"
#include "data/options/OptionManager.h"
#include "data/texts/TextManager.h"
#include "engine/core/Log.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_Necromancer);

// What he shoots once he has found his faith. Each one burns anew.
class Projectile_NecroballFire : public Projectile
{
protected:
    void OnHitObject(HittableObject& target) override
    {
        // Taken before the hit, which may destroy the target; the buff goes only to a unit that is
        // still there.
        const Ref<Unit> unit = dynamic_cast<Unit*>(&target);
        Projectile::OnHitObject(target);
        if (unit)
            unit->AddBuff(GameUtilities::FlameBuffProfile(), Source(), Battle::NextActivation());
    }
};
COMPONENT(Projectile_NecroballFire);

void Unit_Necromancer::SetCraft(Craft craft)
{
    constexpr int Many = 10;
    constexpr float BurstCooldown = 7; // seconds
    if (craft.ShootsFire && Skills().HasBasic())
        Skills().Basic.front().Projectile = ProjectileType::NecroballFire;
    // The fire is set before this, so it works without a special skill too.
    if (Skills().Special.empty())
        return;
    UnitSkillInfo& raising = Skills().Special.front();
    if (craft.RaisesMany)
        raising.Count = Many;
    if (craft.BurstsCorpses)
    {
        // With RaisesMany as well, the count of 10 stays in the skill.
        raising.Effect = "CorpseExplosion";
        raising.Cooldown = BurstCooldown;
    }
}

void Unit_Necromancer::OnSkillBegin(const UnitSkillInfo& skill)
{
    Unit::OnSkillBegin(skill);
    Say("Attacking", 10, 10);
}

void Unit_Necromancer::OnKill(HittableObject&) { Say("Killing", 11, 20); }

void Unit_Necromancer::OnUnitSummoned(Unit& woken)
{
    if (const auto* pulpit = dynamic_cast<Trap_Spawner*>(EffectSource().RootTrap().Get()))
        pulpit->Strengthen(woken);
}

void Unit_Necromancer::Say(std::string_view occasion, int lines, float chance)
{
    constexpr float Seconds = 2;
    // _silentUntil is shared by all occasions: after a line on an attack, a kill within 2 s goes
    // without one.
    if (!OptionManager::UnitSubtitles() || Time::Real.Now < _silentUntil ||
        !Looks::Random().PercentBelow(chance))
        return;
    _silentUntil = Time::Real.Now + Seconds;
    const std::string line =
        fmt::format("@Necromancer_Dialogue_{}_{}", occasion, Looks::Random().Within(1, lines));
    EffectManager::SpawnFamiliarDialogueText(TextManager::GetLocalizedText(line), *this, Seconds);
}

void Unit_Necromancer::OnDead(UnitDeathReason reason)
{
    if (reason == UnitDeathReason::Damage)
        Legacy::HealFriends(*this);
}
