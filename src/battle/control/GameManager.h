// The rules of a battle that can be won. Whatever the player buys or orders passes here, whether it
// comes from a ring, a key or the balance bot.
#pragma once

#include "battle/BattleScreen.h"
#include "data/Directions.h"
#include "data/traps/TrapPrices.h"
#include "engine/scene/Single.h"

// Gold comes and goes for these reasons.
ENUM(GoldChangeReason, StartGold, EnemyKill, BuildTrap, SellTrap, UpgradeTrap, WaveRush,
     KillStreakBonus, SoulHarvester, BuyUnit, SkillBribe, SkillLooting, SkillTreasury,
     SkillTacticalSpending, Misc, Cheat, Sacrifice, CharmLureStealGold, DailyBonusGold, Count);

// Plain counters for missions, results and records. Whoever does what counts adds to it.
struct BattleRecord
{
    int Kills = 0, Leaks = 0, TrapsBuilt = 0, TrapsSold = 0, WavesRushed = 0;
    double GoldEarned = 0, GoldSpent = 0;
    int BestCombo = 0;
    float BestDamage = 0;
};

class GameManager : public Component, public Single<GameManager>
{
public:
    // ------------------------------------------------------------------------------ its course

    void Init(); // on the field that stands
    BattleState State() const { return _state; }
    bool IsStarted() const { return _state != BattleState::SetUp; }
    bool IsOver() const { return _state == BattleState::Won || _state == BattleState::Lost; }
    void StartBattle(); // the first wave comes

    // ---------------------------------------------------------------------------- gold, lives

    float Gold() const { return _gold; }
    int WholeGold() const { return static_cast<int>(_gold); }
    float AddGold(float amount, GoldChangeReason reason); // answers what came in the end
    void AddGoldAt(Vec2 place, float amount, GoldChangeReason reason); // shows it as well
    int Life() const { return _life; }
    void SetLife(int life); // nothing once it is over
    std::int64_t Experience() const { return _experience; }
    void AddExperience(double amount);

    // ---------------------------------------------------------------------------------- waves

    bool RushToWave(int wave = 0); // 0: the next one; false: there is no such wave
    void OnWaveStarted(int wave);
    void OnRushedWaveStart(int wave); // the player has called it, or hurries still

    // ------------------------------------------------------------------------------- building

    // None if it can't be paid or may not stand there.
    Trap* InstallTrap(TileBase& tile, TrapType type, Facing facing = Facing::Down,
                      Facing rotateDirection = Facing::Down);
    PriceCircumstances GetPriceCircumstances(TrapType type) const; // for every price
    int FreeTrapCount(TrapType type) const;
    void SetFreeTrapCount(TrapType type, int count);

    // ---------------------------------------------------------------------- told by creatures

    float DifficultyFactor() const { return _difficultyFactor; } // 1 where it is easiest
    void OnUnitDead(const UnitDeath& death);
    bool ClosesPortalTo(Unit& unit); // whether it is sent back

    BattleRecord Record;

protected:
    void Awake() override { Claim(*this); }
    void LateStep() override { CheckVictory(); }
    StepPhase PhaseOfStep() const override { return StepPhase::Crowd; }

private:
    void CheckVictory();
    void End(BattleState state);
    bool IsGroundDefended() const;

    BattleState _state = BattleState::SetUp;
    float _gold = 0;
    int _life = 10;
    float _difficultyFactor = 1;
    std::int64_t _experience = 0;
    OrderedMap<TrapType, int> _freeTraps;
};
