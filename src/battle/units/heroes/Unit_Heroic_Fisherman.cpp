/*
 * Gives a hero two ways to fight: a basic strike at close targets and a hook for enemies across a
 * hole. ApplyHeroSkillEffects reads what he has learnt into fields that the other methods use,
 * where zero leaves an effect out. The strike is the base's, with armour loss, gold and a sweep
 * added around it. For the hook, CustomFindSkillTarget picks the enemy, CustomSkillEffect throws,
 * and the flying hook calls back on a hit, so that rod and hook share Shred and ProcessPlunder.
 */
#include "battle/units/heroes/Unit_Heroic_Fisherman.h"

#include "battle/control/Battle.h"
#include "battle/control/GameManager.h"
#include "battle/control/GameUtilities.h"
#include "battle/effects/EffectManager.h"
#include "battle/grid/Field.h"
#include "battle/units/Units.h"
#include "battle/units/heroes/HeroSkills.h"
#include "battle/units/heroes/Projectile_Hook.h"
#include "battle/units/skills/SkillTargets.h"
#include "engine/audio/Sound.h"
#include "engine/math/Looks.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Template.h"

COMPONENT(Unit_Heroic_Fisherman);

static float Share(int percent) { return static_cast<float>(percent) / 100; }

void Unit_Heroic_Fisherman::Describe(Fields& field)
{
    using Self = Unit_Heroic_Fisherman;
    HeroicUnit::Describe(field);
    field("hookProjectileLifetime", &Self::_hookProjectileLifetime);
    field("hookStaggerDamage", &Self::_hookStaggerDamage);
    field("hookPullForce", &Self::_hookPullForce);
    field("hookPullForcePerLevelPercent", &Self::_hookPullForcePerLevelPercent);
    field("sweepingHookRadius", &Self::_sweepingHookRadius);
    field("hookBarrageAngleStep", &Self::_hookBarrageAngleStep);
}

void Unit_Heroic_Fisherman::ApplyHeroSkillEffects()
{
    _plunderGold = HeroSkills::Value("Heroic_Fisherman_Plunder");
    _rustbitePct = HeroSkills::Value("Heroic_Fisherman_Rustbite");
    _sweepingHookPct = HeroSkills::Value("Heroic_Fisherman_SweepingHook");
    _trophyHunterPct = HeroSkills::Value("Heroic_Fisherman_TrophyHunter");
    _trophyHunterCapPct = HeroSkills::Value2("Heroic_Fisherman_TrophyHunter");
    _freshCatchPct = HeroSkills::Value("Heroic_Fisherman_FreshCatch");
    _hookBarrageExtraCount = HeroSkills::Value("Heroic_Fisherman_HookBarrage");
    // Kept as the base for OnKill, which reckons from it anew, so that the bonus for kills does
    // not multiply itself.
    _trophyBaseStrength = GetDamage(AttackType::Physical);
    // At level 10, with 3 percent a level, a force of 300 becomes 300 * 1.3 = 390.
    _effectiveHookPullForce = _hookPullForce * (1 + _hookPullForcePerLevelPercent / 100 *
                                                        static_cast<float>(HeroLevel()));
}

// ------------------------------------------------------------------------------------ with the rod

void Unit_Heroic_Fisherman::Shred(Unit& unit) const
{
    // With 20 percent, an armour of 10 loses 2. Without armour or the skill nothing is taken.
    if (const float amount = unit.ModifiedArmor() * Share(_rustbitePct); amount > 0)
        unit.DecreaseArmor(amount);
}

void Unit_Heroic_Fisherman::UseSkill(UnitSkillInfo& skill)
{
    // Armour is taken before the base carries out the skill. A target that is no Unit has none to
    // lose here.
    if (Unit* unit = dynamic_cast<Unit*>(Target()); unit && !unit->IsDead() && skill.IsBasic)
        Shred(*unit);
    HeroicUnit::UseSkill(skill);
}

void Unit_Heroic_Fisherman::ProcessSkillEffect(const UnitSkillInfo& skill)
{
    // Perhaps somebody who has come nearer than his target.
    const SkillTargets::Search reach = {*this, skill.MinimumRange, skill.MaximumRange,
                                        TargetLayers};
    // Looked up before the base deals the blow, since that may kill the unit; its place and side
    // are read now for the same reason. Other skills leave this null and so bring neither gold nor
    // a sweep.
    const Ref<Unit> struck =
        skill.IsBasic ? dynamic_cast<Unit*>(SkillTargets::Of(skill.Targets).Check(reach).First)
                      : nullptr;
    const Vec2 place = struck ? struck->Position() : Vec2{};
    const bool isEnemy = struck && struck->Side() == SideType::Enemy;
    HeroicUnit::ProcessSkillEffect(skill);
    if (!isEnemy || IsDead())
        return;
    ProcessPlunder(place);
    if (_sweepingHookPct < 1)
        return;
    Random& chance = Looks::Random();
    // With 30 percent and a strength of 20, the sweep deals 6 around the place of the blow.
    GameUtilities::DamageUnits(place, _sweepingHookRadius,
                               GetDamage(AttackType::Physical) * Share(_sweepingHookPct),
                               EffectSourceContext::FromUnit(this), SideType::Enemy, struck.Get());
    EffectManager::SpawnSlashFlash(place, chance.Range(0, 359), chance.Range(0.25f, 0.4f));
}

void Unit_Heroic_Fisherman::ProcessPlunder(Vec2 place)
{
    // Paid for a hit, not for a kill: by the rod's basic strike and by a hook that has struck a
    // unit.
    if (GameManager* manager = GameManager::Instance(); manager && _plunderGold > 0)
        manager->AddGoldAt(place, static_cast<float>(_plunderGold), GoldChangeReason::Misc);
}

void Unit_Heroic_Fisherman::OnKill(HittableObject& target)
{
    constexpr int UsualCap = 500; // percent
    HeroicUnit::OnKill(target);
    if (_trophyHunterPct > 0)
    {
        const int cap = _trophyHunterCapPct > 0 ? _trophyHunterCapPct : UsualCap;
        // Stacks go on counting, but the bonus stops at the cap: with 10 percent a kill and a cap
        // of 50, the fifth kill brings 1.5 times the base, and the sixth no more. Without a cap of
        // its own, 500 percent makes it six times at most.
        SetStrength(_trophyBaseStrength *
                    (1 + Share(std::min(_trophyHunterPct * ++_trophyStacks, cap))));
    }
    if (_freshCatchPct > 0)
    {
        Heal(MaxHP() * Share(_freshCatchPct));
        EffectManager::AddEffectOnUnit(*this, "Heal");
    }
}

// ----------------------------------------------------------------------------------- with the hook

bool Unit_Heroic_Fisherman::IsBeyondAbyss(const Unit& unit) const
{
    const Vec2 way = unit.Position() - Position();
    // Anything solid on the straight line rules the unit out, whether there is a hole or not.
    if (Physics::FirstAlong(Position(), way,
                            MaskOf(Layer::Wall, Layer::Object, Layer::BreakableWall)))
        return false;
    // Samples lie at most a tile apart and end at the unit itself: a way of 2.5 tiles gives 3
    // steps, at 1/3, 2/3 and 1. At least one step is taken, so that the division below holds even
    // at no distance. Places without a tile are passed over.
    const int steps = std::max(static_cast<int>(std::ceil(way.Length() / TileSize)), 1);
    for (int i = 1; i <= steps; ++i)
    {
        const float share = static_cast<float>(i) / static_cast<float>(steps);
        const Tile* tile = Field::Instance()->GetTile(Position() + way * share);
        if (tile && tile->IsHole)
            return true;
    }
    return false;
}

// The nearest one. He looks twice a second at most: his throw takes longer, so that it finds
// somebody as well.
std::vector<Ref<HittableObject>> Unit_Heroic_Fisherman::CustomFindSkillTarget(float least,
                                                                              float most)
{
    constexpr double Interval = 0.5; // seconds
    // An empty answer means no target for now. The time starts at -1, so that the first look is
    // not held back.
    if (Time::Game.Now - _lastHookCheckTime < Interval)
        return {};
    _lastHookCheckTime = Time::Game.Now;
    Unit* nearest = nullptr;
    float nearestDistance = most;
    for (Unit& unit : Units::Within(Position(), most))
    {
        const float distance = Distance(unit.GetChasePoint(Position()), Position());
        // IsBeyondAbyss comes last because it casts a ray and walks over tiles; units of the wrong
        // side or farther than the best so far are spared that. Of two at the same distance the
        // later one wins.
        if (unit.Side() != SideType::Enemy || !unit.IsTargettable() || distance < least ||
            distance > nearestDistance || !IsBeyondAbyss(unit))
            continue;
        nearest = &unit;
        nearestDistance = distance;
    }
    return nearest ? std::vector<Ref<HittableObject>>{nearest} : std::vector<Ref<HittableObject>>{};
}

// The further hooks spread to both sides in turn.
void Unit_Heroic_Fisherman::CustomSkillEffect(const UnitSkillInfo&,
                                              const std::vector<Ref<HittableObject>>& targets)
{
    // The target may be gone between the choice and the throw.
    if (targets.empty() || !targets.front())
        return;
    const Vec2 way = (targets.front()->Position() - Position()).Normalized();
    SetFront(way);
    ThrowHook(way);
    Sound::Play("swoosh", Position(), 1, 1.5f);
    for (int i = 1; i <= _hookBarrageExtraCount; ++i)
    {
        // Turns 1, 2, 3, 4 into 1, -1, 2, -2 steps; at 8 degrees a step the hooks fly at 8, -8, 16
        // and -16 degrees from the first.
        const auto steps = static_cast<float>((i + 1) / 2 * (i % 2 == 1 ? 1 : -1));
        ThrowHook(way.Turned(steps * _hookBarrageAngleStep));
    }
}

void Unit_Heroic_Fisherman::ThrowHook(Vec2 direction)
{
    const Template* prefab = PrefabManager::GetProjectilePrefab(ProjectileType::Hook);
    auto* shot = prefab ? prefab->SpawnAt<Projectile>(
                              Position(), Battle::Instance()->ParentOfShots(),
                              Projectile::Flight{.Direction = direction,
                                                 .Source = EffectSourceContext::FromUnit(this)})
                        : nullptr;
    if (auto* hook = dynamic_cast<Projectile_Hook*>(shot))
        hook->SetLifeTime(_hookProjectileLifetime);
}

void Unit_Heroic_Fisherman::OnHookProjectileHit(Unit& target)
{
    // Goes first, so that both the stagger and the hook's own blow meet the lowered armour.
    Shred(target);
    if (_hookStaggerDamage > 0)
        target.Damage({.Damage = _hookStaggerDamage,
                       .HitPosition = target.Position(),
                       .DamageSourceIndex = DamageSourceIndex(),
                       .SourceContext = EffectSourceContext::FromUnit(this)});
}
