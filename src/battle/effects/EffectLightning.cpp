// Bolts that strike.
#include "battle/control/Battle.h"
#include "battle/effects/EffectTools.h"
#include "battle/effects/Lightning.h"
#include "battle/traps/Trap.h"
#include "battle/units/Unit.h"
#include "data/GameConstants.h"
#include "engine/scene/Template.h"

using namespace EffectTools;

// Does the harm and draws only a spark. Stun, armour bonus and shield hits need a Unit, so other
// targets take the plain damage. The answer is the one that Trap::Deal gives.
static bool Strike(HittableObject& target, const EffectManager::Bolt& bolt)
{
    constexpr float ChanceStun = 2; // seconds
    const EffectSourceContext source =
        bolt.Source.WithDamageSourceIndex(GameConstants::GetDamageSourceIndex(TrapType::Lightning));
    float damage = bolt.Damage;
    if (auto* unit = dynamic_cast<Unit*>(&target))
    {
        // The bonus is a share on top: a Damage of 10 with an ArmoredBonus of 0.5 deals 15.
        if (unit->ModifiedArmor() > 0)
            damage *= 1 + bolt.ArmoredBonus;
        const float chance = Battle::Stats().Bonus(StatType::LightningStun);
        // Without the bonus the first test fails and no random number is drawn.
        const bool isStunned = chance > 0 && Battle::Random().Range(0, 1) < chance;
        // The stun won by chance replaces the bolt's own and isn't added to it: a Stun of 0.5
        // becomes 2 seconds, not 2.5.
        if (const float seconds = isStunned ? ChanceStun : bolt.Stun; seconds > 0)
            unit->ApplyStun(seconds, source);
        if (bolt.ShieldDamage > 0)
            unit->DamageShield(bolt.ShieldDamage);
    }
    EffectManager::SpawnSpark(target.Position());

    return Trap::Deal(target, {.Damage = damage,
                               .HitPosition = target.Position(),
                               .Type = AttackType::Lightning,
                               .DamageSourceIndex = source.DamageSourceIndex(),
                               .SourceContext = source});
}

// It is seen before it strikes, as it follows whom it strikes.
static bool Strike(HittableObject& target, const EffectManager::Bolt& bolt, Lightning::End from)
{
    const Vec2 place = target.Position();
    // A hidden bolt loses only its Lightning object; the field light and the spark below still
    // appear.
    Object* parent = bolt.IsHidden ? nullptr : Parent();
    if (parent)
        SpawnAt<Lightning>("Lightning", place, *parent, from,
                           Lightning::End{place, &static_cast<const Component&>(target)});
    EffectManager::SpawnFieldLight(place, 0.3f, {0.1f, 0.05f, 0.1f},
                                   {.Additive = {}, .Intensity = 0.3f});
    return Strike(target, bolt);
}

bool EffectManager::CreateLightning(HittableObject& target, const Bolt& bolt, Vec2 from)
{
    // The start is a bare point without a component, so only the target's end has something to
    // follow.
    return Strike(target, bolt, {from});
}

bool EffectManager::CreateLightning(HittableObject& target, const Bolt& bolt,
                                    const VisualObject& from)
{
    return Strike(target, bolt, {from.Position(), &static_cast<const Component&>(from)});
}

void EffectManager::CreateHexLightning(Vec2 from, Vec2 to)
{
    // Both ends are bare points, and Strike isn't called, so nobody is hurt.
    if (Object* parent = Parent())
        SpawnAt<Lightning>("HexLightning", from, *parent, Lightning::End{from}, Lightning::End{to});
}
