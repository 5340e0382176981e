/*
 * Scales the duration of frost and ice by one stat and lets a dying owner burst if he has the
 * IceShatter subbuff. Buff_Ice inherits from Buff_Frost and bursts without asking, while frost
 * holds back when ice is there too, so one death doesn't burst twice.
 */
#include "battle/control/Battle.h"
#include "battle/traps/Trap.h"
#include "battle/units/Units.h"
#include "battle/units/buffs/BuffRule.h"
#include "profile/UserProfile.h"
#include "profile/parts/UserUpgradeProfile.h"

// Who dies in it may burst, and his shards hurt everybody around.
class Buff_Frost : public BuffRule
{
public:
    float ChangeDuration(const Unit&, float seconds) const override
    {
        return seconds * Battle::Stats().Factor(StatType::FrostDuration);
    }
    void OnDead(Unit& owner, const UnitBuffs::Buff& frost) const override
    {
        if (!owner.HasBuff(BuffType::Ice)) // which bursts for both
            Shatter(owner, frost.Source);
    }

protected:
    static void Shatter(const Unit& owner, const EffectSourceContext& source)
    {
        constexpr float Range = 0.2f, Damage = 5, PerLevel = 0.1f; // units, hit points, a share
        // Who is taken off by an attack of the Removal type leaves no shards.
        if (!owner.HasSubbuff(SubbuffType::IceShatter) ||
            owner.LastAttackType() == AttackType::Removal)
            return;
        const UserUpgradeProfile* profile = UserProfile::UpgradeProfile();
        const Trap* trap = source.RootTrap().Get();
        const int level =
            profile && trap ? std::max(profile->GetUpgradeLevel(trap->GetType()), 1) : 1;
        // Level 1 gives 5 and level 3 gives 5 * 1.2 = 6. Without a profile or a trap, level 1
        // counts.
        const float damage = Damage * (1 + PerLevel * static_cast<float>(level - 1));
        // Holds copies of place, source and damage and no reference to the owner, who may be gone
        // when it runs.
        Battle::AfterBlow([place = owner.Position(), source, damage] {
            for (Unit& unit : Units::Within(place, Range))
                unit.Damage({.Damage = damage,
                             .HitPosition = place,
                             .DamageSourceIndex = source.DamageSourceIndex(),
                             .SourceContext = source});
        });
    }
};
BUFF_RULE(Frost);

class Buff_Ice : public Buff_Frost
{
public:
    void OnDead(Unit& owner, const UnitBuffs::Buff& ice) const override
    {
        Shatter(owner, ice.Source);
    }
};
BUFF_RULE(Ice);
