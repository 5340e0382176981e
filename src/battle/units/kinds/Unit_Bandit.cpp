/*
 * Hides the unit for three seconds of game time the first time its health changes and it survives.
 * OnHPChanged starts the clock, TakeDamage drops all but tick damage while it runs, and Update
 * runs it down and makes the unit visible again. The flag is never cleared, so this happens once
 * in a life.
 */
#include "battle/effects/EffectManager.h"
#include "battle/units/Unit.h"
#include "battle/units/UnitVisual.h"
#include "engine/audio/Sound.h"
#include "engine/scene/Template.h"

// Vanishes at the first scratch. For a while only what burns and poisons bites.
class Unit_Bandit : public Unit
{
protected:
    void OnHPChanged(float currentHP, float lastHP) override;
    void TakeDamage(const DamageInfo& damage) override;
    void Update() override;

private:
    bool _hasVanished = false;
    float _hiddenTime = 0; // seconds left
};

class Unit_Assassin : public Unit_Bandit
{};
COMPONENT(Unit_Bandit);
COMPONENT(Unit_Assassin);

void Unit_Bandit::OnHPChanged(float currentHP, float lastHP)
{
    constexpr float Seconds = 3;
    Unit::OnHPChanged(currentHP, lastHP);
    // The exchange sets the flag as it reads it, so a second call ends here.
    if (IsDead() || std::exchange(_hasVanished, true))
        return;
    _hiddenTime = Seconds;
    Visual().SetTransparent(true);
    EffectManager::SpawnExpandingSmoke(Position(),
                                       {8, 0.08f, 0.8f, 0.1f, 0.03f, 0.01f, 0.08f, 0, 0, 0});
    Sound::Play("bandit_stealth", Position());
}

void Unit_Bandit::TakeDamage(const DamageInfo& damage)
{
    if (_hiddenTime <= 0 || damage.Kind == DamageType::Tick)
        Unit::TakeDamage(damage);
}

void Unit_Bandit::Update()
{
    Unit::Update();
    // The clock moves only while above zero, so the lines below run once, in the frame that uses
    // it up.
    if (IsDead() || _hiddenTime <= 0 || (_hiddenTime -= Time::Game.Delta) > 0)
        return;
    Visual().SetTransparent(false);
    EffectManager::SpawnExpandingSmoke(Position(),
                                       {8, 0.04f, 0.5f, 0.1f, 0.03f, 0.01f, 0.08f, 0, 0, 0});
}
