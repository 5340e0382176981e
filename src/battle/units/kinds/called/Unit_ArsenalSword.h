// Fights for the machine that called it: a demon, or a weapon that nobody holds. The machine
// tells it how.
#pragma once

#include "battle/units/Unit.h"

class Unit_ArsenalSword : public Unit
{
public:
    static void Describe(Fields& field);

    struct Craft
    {
        bool Pillages = false;  // robs its victims, and strikes once more when it is killed
        bool Explodes = false;  // when it is killed
        bool IsFragile = false; // no blow leaves anything of it
        bool IsIgnored = false; // enemies rather fight others
        bool Poisons = false;
        float Force = 1; // of its blows, if they throw
    };
    void SetCraft(const Craft& craft);

    bool Strike(HittableObject& target, float damage, AttackType attack) override;
    void OnSkillBegin(const UnitSkillInfo&) override {} // without a grunt
    void ProcessSkillEffect(const UnitSkillInfo& skill) override;
    void OnKill(HittableObject& target) override;

protected:
    void Awake() override;
    float Leash() const override; // who shoots hits farther than he goes
    UnitSkillInfo* CheckSkill() override;
    void UseSkill(UnitSkillInfo& skill) override;
    void TakeDamage(const DamageInfo& damage) override;
    void OnDead(UnitDeathReason reason) override;
    void SpawnDeadEffect(UnitDeathReason reason) override;

private:
    void Throw(Unit& unit);
    void Poison(Unit& unit);
    void StrikeOnceMore();

    int _sweepPercent = 0;        // of its blows that strike all around: its special skill
    bool _throws = false;         // whom it hits
    bool _growsWithKills = false; // by a hit point each

    Craft _craft;
};
