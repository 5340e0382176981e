// Arrows, balls and ropes.
#include "battle/control/Battle.h"
#include "battle/traps/Projectile.h"
#include "battle/units/Unit.h"
#include "battle/units/skills/SkillEffect.h"
#include "engine/core/Log.h"
#include "engine/scene/Template.h"

// Shared by both effects below. The direction is used as given, so with length 1 and an offset of
// 0.2 the shot starts 0.2 ahead of the user. The result is null if there is no prefab for the
// projectile, and callers must expect that.
static Projectile* Shoot(Unit& who, const UnitSkillInfo& skill, Vec2 direction, float damage)
{
    const Template* prefab = PrefabManager::GetProjectilePrefab(skill.Projectile);
    if (!prefab)
    {
        LogWarning("[Unit] {} has no shot '{}'", NameOf(who.GetType()), NameOf(skill.Projectile));
        return nullptr;
    }
    Battle::NoteActivity(Battle::Activity::Traps);
    return prefab->SpawnAt<Projectile>(
        who.Position() + direction * skill.SpawnOffset, Battle::Instance()->ParentOfShots(),
        Projectile::Flight{.Direction = direction,
                           .Source = EffectSourceContext::FromUnit(&who),
                           .Damage = damage,
                           .Targets = SkillTargets::OpponentOf(who.Side())});
}

class SkillEffect_ShotProjectile : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        // The first target may have vanished since it was chosen, so the reference is tested as
        // well as the list.
        if (targets.empty() || !targets.front())
            return;
        const Vec2 way = (targets.front()->Position() - who.Position()).Normalized();
        // The stronger of the two counts: 3 physical and 8 magic give a shot of 8.
        const float damage =
            std::max(who.GetDamage(AttackType::Physical), who.GetDamage(AttackType::Magic));
        if (Projectile* shot = Shoot(who, skill, way, damage))
            who.OnProjectileCreated(*shot, skill);
    }
};
SKILL_EFFECT(ShotProjectile);

// Roughly towards the wall that its rule has chosen.
class SkillEffect_ShotProjectileToWall : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets&) const override
    {
        constexpr float Spread = 0.27f * TileSize;
        // The aim is the unit's own target; the list passed in is not used.
        if (!who.Target())
            return;
        const Vec2 way = (who.Target()->Position() - who.Position()).Normalized();
        // This shifts the direction and not the point aimed at, so the farther the shot flies, the
        // wider it misses. The shot itself carries no damage.
        const Vec2 miss = {Battle::Random().Range(-Spread, Spread),
                           Battle::Random().Range(-Spread, Spread)};
        Shoot(who, skill, way + miss, 0);
    }
};
SKILL_EFFECT(ShotProjectileToWall);
