// What strikes the ground and what lies or stands on it.
#include "battle/control/Battle.h"
#include "battle/control/hits/Blast.h"
#include "battle/grid/Field.h"
#include "battle/traps/Trap.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/Units.h"
#include "battle/units/kinds/siege/Projectile_BridgeBox.h"
#include "battle/units/skills/SkillEffect.h"
#include "engine/scene/Template.h"

// Traps around it stand still.
class SkillEffect_EMPShockwave : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets&) const override
    {
        // The chosen targets are ignored; the tiles in range are searched instead. A tile without
        // a trap gives null and is skipped, and barricades are left out because they have nothing
        // to stun.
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
        // Because of the <=, the later of two equally near pits wins: with distances 1, 0.5 and
        // 0.5 it is the third.
        for (Tile* tile : TilesAround(who, skill.MaximumRange))
            if (tile->IsHole && (!nearest || Distance(tile->Position(), who.Position()) <=
                                                 Distance(nearest->Position(), who.Position())))
                nearest = tile;
        // With no pit in range nothing is thrown and the user lives on.
        if (!nearest)
            return;
        if (const Template* box = PrefabManager::GetProjectilePrefab(ProjectileType::BridgeBox))
            box->SpawnAt<Projectile_BridgeBox>(who.Position(), Battle::Instance()->ParentOfShots(),
                                               nearest);
        // This reason is not Damage, so a Unit_BarricadeHunter that uses the skill goes without
        // bursting.
        who.Dead(UnitDeathReason::Skill);
    }
};
SKILL_EFFECT(FillEmptyTile);

class SkillEffect_CorpseExplosion : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        // Only the first target counts, and it must be a corpse; otherwise nothing happens.
        auto* corpse = targets.empty() ? nullptr : dynamic_cast<UnitCorpse*>(targets.front().Get());
        if (!corpse)
            return;
        // The place has to be read before the body is destroyed.
        const Vec2 place = corpse->Position();
        corpse->GetObject().Destroy();
        // The user's side is settled now, as the user may be gone when the blast comes. Objects of
        // the player are spared in any case, the player's units only if the user is on that side.
        Battle::AfterBlow([place, damage = skill.Damage, by = EffectSourceContext::FromBurst(&who),
                           isOurs = who.Side() == SideType::Player] {
            Blast{.Damage = damage,
                  .Source = by,
                  .SparesPlayerUnits = isOurs,
                  .SparesPlayerObjects = true}
                .Burst(place);
        });
        who.OnCorpseExploded(place);
    }
};
SKILL_EFFECT(CorpseExplosion);
