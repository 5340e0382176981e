// Those who call others.
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/UnitCorpse.h"
#include "battle/units/Units.h"
#include "battle/units/skills/SkillEffect.h"

// It goes its summoner's way, and what it does is the work of whoever has made him.
static Unit* Call(const Unit& who, UnitType type, Vec2 place)
{
    Unit* called = Units::Spawn(type, place, who.Route());
    // Otherwise a unit called by a creature from a player's trap would no longer count as that
    // trap's work. A failed spawn is passed on as null.
    if (called && who.EffectSource().IsPlayerTrapEffect())
        called->SetEffectSource(who.EffectSource());
    return called;
}

// The targets only decide whether anybody is called at all. All of the called appear at one place,
// under a single puff of smoke.
class SkillEffect_Summon : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        if (targets.empty())
            return;
        const Vec2 place = PlaceBefore(who);
        for (int i = 0; i < skill.Count; ++i)
            if (Unit* called = Call(who, skill.Summons, place);
                called && called->Side() == SideType::Enemy)
                called->SpawnWave = who.SpawnWave;
        constexpr int Puffs = 6;
        EffectManager::SpawnSimpleSmoke(place, Puffs);
    }

private:
    static Vec2 PlaceBefore(const Unit& who)
    {
        // Tries 0.6 of a tile ahead, then 0.3, and falls back on the summoner's own place, so
        // facing a wall does not put anybody inside it.
        for (float steps : {0.6f, 0.3f})
        {
            const Vec2 place = who.Position() + who.FrontVector() * (TileSize * steps);
            if (const Tile* tile = Field::Instance()->GetTile(place);
                tile && tile->IsUnitPassable(false))
                return place;
        }
        return who.Position();
    }
};
SKILL_EFFECT(Summon);

class SkillEffect_SummonAndKick : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        if (targets.empty())
            return;
        const Vec2 way = who.FrontVector();
        Unit* called = Call(who, skill.Summons, who.Position() + way * TileSize);
        if (!called)
            return;
        // The skill is copied and the unit held by a Ref, because either may be gone when the kick
        // comes; a vanished unit is simply not kicked.
        Battle::AfterBlow([unit = Ref<Unit>(called), way, skill] {
            if (unit)
                unit->Knockback(way, skill.ForceH, skill.ForceV);
        });
    }
};
SKILL_EFFECT(SummonAndKick);

class SkillEffect_SummonWithCorpse : public SkillEffect
{
public:
    void Apply(Unit& who, const UnitSkillInfo& skill, const Targets& targets) const override
    {
        // Counts successes, not attempts: with a Count of 2 and three corpses, a failed first
        // spawn still leaves the other two to be raised.
        int left = skill.Count;
        for (const Ref<HittableObject>& target : targets)
        {
            auto* corpse = dynamic_cast<UnitCorpse*>(target.Get());
            if (!corpse || left <= 0)
                continue;
            // The user may swap the type, so the skill's Summons is only the starting point.
            Unit* raised = Call(who, who.ModifySummonUnitType(skill.Summons), corpse->Position());
            if (!raised)
                continue;
            --left;
            // Reached only after a successful spawn, so a corpse that could not be raised stays
            // where it is.
            corpse->GetObject().Destroy();
            who.OnUnitSummoned(*raised);
        }
    }
};
SKILL_EFFECT(SummonWithCorpse);
