/*
 * Summons a firebat minion where the trap lies and scales it by mastery and battle stats; a
 * projectile class adds dust where its shot ends.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/consumables/ConsumableTrap.h"
#include "battle/units/Unit.h"
#include "data/Creatures.h"
#include "data/DataManager.h"
#include "data/texts/TextManager.h"
#include "data/traps/ConsumableTrapData.h"
#include "engine/math/Looks.h"
#include "engine/scene/Template.h"

// Has been in its box for a while, and burns out soon.
class Consumable_Firebat : public ConsumableTrap
{
public:
    std::string GetTopPanelStat1String() const override
    {
        const ConsumableTrapData* data = DataManager::GetConsumableTrapData(ConsumableType());
        return data ? TextManager::GetText(data->Desc) : std::string();
    }

protected:
    void OnSkillAction(const AnimationClip::Frame&) override
    {
        EffectManager::SpawnDemonSummonEffect(Position());
        Unit* bat = SpawnMinion(UnitType::Firebat, Position());
        // The summoning effect has already played by now; without a minion there is just nothing
        // to strengthen.
        if (!bat)
            return;
        // Health grows by mastery alone, damage by the consumable stat too: at level 3 with 0.25 a
        // level, strength is 1.5, and a stat factor of 1.2 makes the damage 1.8 times.
        const float strength = 1 + MasteryBonus("healthAndDamageBonusPerLevel");
        bat->IncreaseMaxHP(strength);
        bat->IncreaseDamage(strength * Battle::Stats().Factor(StatType::ConsumableDamage));
    }
};
COMPONENT(Consumable_Firebat);

// What a firebat spits.
class Projectile_Firebat : public Projectile
{
protected:
    void OnProjectileDestroy() override
    {
        EffectManager::SpawnImpactDust(
            Position(), {.Count = Looks::Random().Within(2, 4), .Direction = Direction()});
    }
};
COMPONENT(Projectile_Firebat);
