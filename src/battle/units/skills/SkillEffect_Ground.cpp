// What strikes the ground and what lies or stands on it.
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/traps/Projectile.h"
#include "battle/traps/Trap.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/Units.h"
#include "battle/units/skills/SkillEffect.h"
#include "engine/scene/Template.h"

// Traps around it stand still.
class SkillEffect_EMPShockwave : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets&) const override
    {
        for (const Tile* tile : TilesAround(who, skill.MaximumRange))
            if (auto* trap = dynamic_cast<Trap*>(tile->InstalledTrap());
                trap && trap->GetType() != TrapType::Barricade)
                trap->Stun(skill.StunTime);
    }
};
SKILL_EFFECT(EMPShockwave);

// Throws a box into the nearest pit, which bridges it, and is never seen again.
class SkillEffect_FillEmptyTile : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets&) const override
    {
        Tile* nearest = nullptr;
        for (Tile* tile : TilesAround(who, skill.MaximumRange))
            if (tile->IsHole && (!nearest || Distance(tile->Position(), who.Position()) <=
                                                 Distance(nearest->Position(), who.Position())))
                nearest = tile;
        if (!nearest)
            return;
        if (const Template* box = PrefabManager::GetProjectilePrefab(ProjectileType::BridgeBox))
            box->SpawnAt<Projectile>(
                who.Position(), Battle::Instance()->ParentOfShots(),
                Projectile::Flight{.Direction = nearest->Position() - who.Position(),
                                   .Source = EffectSourceContext::FromUnit(&who),
                                   .Targets = SideType::None});
        who.Dead(UnitDeathReason::Skill);
    }
};
SKILL_EFFECT(FillEmptyTile);

class SkillEffect_CorpseExplosion : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        auto* corpse = targets.empty() ? nullptr : dynamic_cast<UnitCorpse*>(targets.front().Get());
        if (!corpse)
            return;
        const Vec2 place = corpse->Position();
        corpse->GetObject().Destroy();
        Battle::AfterBlow(
            [place, damage = skill.Damage, by = EffectSourceContext::FromUnit(&who),
             side = SkillTargets::OpponentOf(who.Side())] { Burst(place, damage, by, side); });
        who.OnCorpseExploded(place);
    }

private:
    static void Burst(Vec2 place, float damage, const EffectSourceContext& source, SideType side)
    {
        constexpr float Range = 0.36f; // units
        EffectManager::SpawnExplosion(place);
        for (Unit& unit : Units::Within(place, Range))
        {
            if (unit.Side() != side)
                continue;
            const Vec2 way = (unit.Position() - place).Normalized();
            unit.Damage({.Damage = damage,
                         .HitPosition = place,
                         .Type = AttackType::Explosive,
                         .DamageSourceIndex = source.DamageSourceIndex(),
                         .SourceContext = source});
            if (!unit.IsDead())
                unit.Knockback(way, Battle::Random().Range(80, 150), Battle::Random().Range(3, 9));
        }
    }
};
SKILL_EFFECT(CorpseExplosion);
