// What changes blows, and what the dead leave behind.
#include "battle/control/GameUtilities.h"
#include "battle/control/relics/Relic.h"
#include "battle/units/Units.h"
#include "data/Creatures.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserStageProfile.h"

namespace
{
// Each copy adds a tenth to the chance, so three copies triple about three blows in ten and ten
// copies triple practically all. The factor itself stays 3. Ticks pass unchanged.
class Uncommon_ShatteredMonocle : public Relic
{
    float ChangeDamage(Unit& enemy, const DamageInfo& blow, float damage) const override
    {
        constexpr float Chance = 0.1f, Factor = 3, StunTime = 2; // seconds
        if (blow.Kind != DamageType::Once ||
            Battle::Random().Range(0, 1) > Chance * static_cast<float>(Count()))
            return damage;
        // Stuns as part of the lucky roll above, two seconds for each prism held: three prisms
        // give six seconds. This happens although the method is const and is asked for a number.
        if (const int prisms = UserProfile::RunProfile()->GetRelicItemCount("Uncommon_DazingPrism"))
            enemy.ApplyStun(StunTime * static_cast<float>(prisms), blow.SourceContext);
        return damage * Factor;
    }
};
RELIC(Uncommon_ShatteredMonocle);

// The roll may weaken a blow to a hundredth as well as triple it. Count() is not used, so further
// copies change nothing.
class Uncommon_OrbofChaos : public Relic
{
    float ChangeDamage(Unit&, const DamageInfo&, float damage) const override
    {
        return damage * Battle::Random().Range(0.01f, 3);
    }
};
RELIC(Uncommon_OrbofChaos);

class Rare_OverkillShard : public Relic
{
    void OnOverkill(Unit& enemy, const DamageInfo& blow, float excess) override
    {
        // Every projectile carries the whole excess; it is not split among the copies.
        for (int i = 0; i < Count(); ++i)
            GameUtilities::SpawnOverkillProjectile(enemy, excess, blow.SourceContext);
    }
};
RELIC(Rare_OverkillShard);

class Common_ViperPhial : public Relic
{
    void OnUnitDied(const UnitDeath& death) override
    {
        if (death.Who.Side() == SideType::Player && death.Reason == UnitDeathReason::Damage)
            for (int i = 0; i < Count(); ++i)
                GameUtilities::SpawnPoisonBolt(death.Who.Position(), death.Who.EffectSource());
    }
};
RELIC(Common_ViperPhial);

class Uncommon_OssuaryCharm : public Relic
{
    void OnUnitDied(const UnitDeath& death) override
    {
        // Skeletons must be left out: otherwise each one that falls would raise the next, without
        // end.
        if (death.Who.Side() != SideType::Player || death.Reason != UnitDeathReason::Damage ||
            death.Who.GetType() == UnitType::Skeleton)
            return;
        for (int i = 0; i < Count(); ++i)
            Units::Spawn(UnitType::Skeleton, death.Who.Position());
    }
};
RELIC(Uncommon_OssuaryCharm);
} // namespace
