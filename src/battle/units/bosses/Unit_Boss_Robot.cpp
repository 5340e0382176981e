/*
 * Gives a boss a second life. When the first pool is empty, or something crushes him while he is
 * whole, Collapse fills a pool of 10 and starts the bursting; Coroutine_Bomb then plays the
 * explosions and sends off what is left. Look 0 stands for whole and lasts until the routine sets
 * look 1. Until then a further last blow only fills the pool again; afterwards this class no
 * longer steps in.
 */
#include "battle/control/Battle.h"
#include "battle/effects/EffectManager.h"
#include "battle/units/UnitVisual.h"
#include "battle/units/bosses/Unit_Boss.h"
#include "engine/math/Looks.h"
#include "engine/physics/CircleCollider.h"
#include "engine/scene/Template.h"

// Has to be killed twice. At first it blows up piece by piece, and what is left of it runs.
class Unit_Boss_Robot : public Unit_Boss
{
protected:
    void OnHPChanged(float currentHP, float lastHP) override;
    bool Survives(UnitDeathReason reason) override;

private:
    static constexpr float HPOfTheRest = 10;

    bool IsWhole() const { return Visual().Look() == 0; }
    void Collapse();
    void StartToBurst();
    void Burst(int pieces, float leastSpeed, float mostSpeed) const;
    Routine Coroutine_Bomb();

    bool _alreadyDamaged = false; // it is bursting
};
COMPONENT(Unit_Boss_Robot);

void Unit_Boss_Robot::OnHPChanged(float currentHP, float lastHP)
{
    if (IsWhole() && !IsDead())
    {
        if (IsHardBlow(currentHP, lastHP))
            EffectManager::SpawnParts(Position(), {"gore_bossrobot_", 1, 2, 1.5f, 2.5f});
        if (currentHP <= 0)
            Collapse();
    }
    // HP() is read anew because Collapse may have filled the pool; currentHP would still hand the
    // old 0 to the base class.
    Unit_Boss::OnHPChanged(HP(), lastHP);
}

// What crushes him does no more than any last blow.
bool Unit_Boss_Robot::Survives(UnitDeathReason reason)
{
    const bool isCrushed = reason == UnitDeathReason::CrushedByMovingWall ||
                           reason == UnitDeathReason::CrushedByBarricade ||
                           reason == UnitDeathReason::ImpaledOnSpikedWall;
    if (!IsWhole() || !isCrushed)
        return false;
    Collapse();
    return true;
}

void Unit_Boss_Robot::Collapse()
{
    SetMaxHP(HPOfTheRest);
    RestoreHP(HPOfTheRest);
    // The exchange returns the former value, so the first collapse starts the routine and later
    // ones only fill the pool. Without it several routines could run at once.
    if (!std::exchange(_alreadyDamaged, true))
        StartToBurst();
}

void Unit_Boss_Robot::StartToBurst()
{
    constexpr float StunTime = 5.8f; // seconds
    // Stays off until the end of the routine, about 6.1 seconds of waiting later: 0.3 + 4 * 1 + 6
    // * 0.3.
    GetObject().GetComponent<CircleCollider>()->SetEnabled(false);
    HoldFor(StunTime);
    Visual().PlayClip("Stunned");
    StartRoutine(Coroutine_Bomb());
}

void Unit_Boss_Robot::Burst(int pieces, float leastSpeed, float mostSpeed) const
{
    constexpr float Nearest = 0.06f, Farthest = 0.12f; // units
    Random& chance = Looks::Random();
    EffectManager::SpawnExplosion(Position() +
                                  chance.Direction() * chance.Range(Nearest, Farthest));
    EffectManager::SpawnParts(Position(), {"gore_bossrobot_", 1, pieces, leastSpeed, mostSpeed});
}

Routine Unit_Boss_Robot::Coroutine_Bomb()
{
    constexpr int Pieces = 7;
    constexpr float Faster = 12, Jump = 0.5f; // units
    co_await GameSeconds(0.3);
    Skills().Drop();
    Skills().Basic.clear(); // not before the blow that it may have struck itself is over
    Skills().Special.clear();
    for (int i = 0; i < 4; ++i)
    {
        Burst(Pieces, 0.5f, 3);
        co_await GameSeconds(1);
    }
    // The pace rises: four bursts a second apart come first, then six with 0.3 seconds between
    // them and faster pieces.
    for (int i = 0; i < 6; ++i)
    {
        Burst(Pieces, 1.5f, 4.5f);
        co_await GameSeconds(0.3);
    }
    // From here on IsWhole is false, and neither OnHPChanged nor Survives collapses him again.
    Visual().SetLook(1);
    IncreaseMoveSpeed(Faster);
    SetState(UnitState::Knockback);
    SetHeight(Jump);
    GetObject().GetComponent<CircleCollider>()->SetEnabled(true);
    Battle::Tell(&BattleScreen::OnBossShown, *this);
    Announce(1.5f);
}
