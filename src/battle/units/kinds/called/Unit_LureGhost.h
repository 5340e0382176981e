// Floats from its trap towards the nearest entrance, on a long chain. It bursts where enemies are,
// and lures them.
#pragma once

#include "battle/units/Unit.h"

class Chain;
class Trap_Lure;

class Unit_LureGhost : public Unit
{
public:
    static void Describe(Fields& field);
    void Haunt(Trap_Lure& trap);

    bool IsTargettable() const override { return false; }
    bool IsTopPanelDisplayable() const override { return false; }
    std::vector<Ref<HittableObject>> CustomFindSkillTarget(float least, float most) override;
    void CustomSkillEffect(const UnitSkillInfo& skill,
                           const std::vector<Ref<HittableObject>>& targets) override;

protected:
    void Update() override;
    void Update_Idle() override;
    void OnDead(UnitDeathReason reason) override;
    void SpawnDeadEffect(UnitDeathReason) override {}

private:
    void ShowChain();

    float _lifeTime = 30; // seconds
    Ref<Chain> _chain;

    Ref<Trap_Lure> _trap;
    Vec2 _home, _way, _next; // where it began, is and goes, before it wavers
    float _age = 0;          // seconds
    float _lane = 0;         // of chance
};
