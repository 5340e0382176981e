/*
 * Halves the shield that the level gives and adds a three-second sprint, once, when health falls
 * below half.
 */
#include "battle/units/kinds/Unit_Warrior.h"
#include "engine/scene/Template.h"

// Badly hurt, he sprints once.
class Unit_Warrior_Veteran : public Unit_Warrior
{
protected:
    // Whole numbers: 5 per level at level 3 gives 15 / 2 + 1 = 8.
    int ShieldAtLevel(int perLevel) const override { return perLevel * Level() / 2 + 1; }

    void OnHPChanged(float currentHP, float lastHP) override
    {
        constexpr float Seconds = 3;
        Unit::OnHPChanged(currentHP, lastHP);
        if (IsDead() || _hasSprinted || HP() >= MaxHP() / 2)
            return;
        _hasSprinted = true;
        _sprintLeft = Seconds;
        IncreaseMoveSpeed(Faster);
    }

    void Update() override
    {
        Unit::Update();
        // The clock runs out once, so the sprint's factor is taken back once.
        if (!IsDead() && _sprintLeft > 0 && (_sprintLeft -= Time::Game.Delta) <= 0)
            IncreaseMoveSpeed(1 / Faster);
    }

private:
    static constexpr float Faster = 1.5f;
    bool _hasSprinted = false;
    float _sprintLeft = 0; // seconds
};
COMPONENT(Unit_Warrior_Veteran);
