// Old Brine: strikes with his rod, and hooks those who stand beyond a pit.
#pragma once

#include "battle/units/heroes/HeroicUnit.h"

class Unit_Heroic_Fisherman : public HeroicUnit
{
public:
    static void Describe(Fields& field);

    float EffectiveHookPullForce() const { return _effectiveHookPullForce; }
    // By his hooks, before and after their own blow.
    void OnHookProjectileHit(Unit& target);
    void OnHookProjectileDamaged(Vec2 place) { ProcessPlunder(place); }

    void OnKill(HittableObject& target) override;
    void ProcessSkillEffect(const UnitSkillInfo& skill) override;
    std::vector<Ref<HittableObject>> CustomFindSkillTarget(float least, float most) override;
    void CustomSkillEffect(const UnitSkillInfo& skill,
                           const std::vector<Ref<HittableObject>>& targets) override;

protected:
    void UseSkill(UnitSkillInfo& skill) override;
    void ApplyHeroSkillEffects() override;

private:
    bool IsBeyondAbyss(const Unit& unit) const; // and in plain sight
    void ThrowHook(Vec2 direction);
    void ProcessPlunder(Vec2 place);
    void Shred(Unit& unit) const;

    float _hookProjectileLifetime = 1.5f; // seconds
    float _hookStaggerDamage = 0;         // of its impact
    float _hookPullForce = 300, _hookPullForcePerLevelPercent = 3;
    float _sweepingHookRadius = 0.12f; // units
    float _hookBarrageAngleStep = 8;   // degrees
    double _lastHookCheckTime = -1;    // game time
    float _effectiveHookPullForce = 0;

    // What he has learnt; percent where nothing else is said.
    int _plunderGold = 0, _rustbitePct = 0, _sweepingHookPct = 0, _freshCatchPct = 0;
    int _trophyHunterPct = 0, _trophyHunterCapPct = 0;
    int _hookBarrageExtraCount = 0;

    int _trophyStacks = 0; // kills
    float _trophyBaseStrength = 0;
};
