// What a battle begins with, and what it pays: formulas over the battle's numbers and the player.
#pragma once

#include "battle/control/results/EXPParts.h"
#include "battle/control/stats/GameStats.h"
#include "data/traps/TrapPrices.h"
#include "data/types/FieldTypes.h"

#include <cstdint>
#include <limits>

class UserProfile;
struct FieldData;
struct StageData;

namespace BattleEconomy
{
constexpr int MaxAscensionLevel = 20;
const StatMap& AscensionStats(int level); // what this level adds to those below it

int Life(const GameStats& stats, const UserProfile* profile);
bool CountsInRuns(std::string_view stat); // which have lives and a belt of their own

// What a battle begins with, and where it comes from.
struct StartGold
{
    int Stats = 0;
    int Level = 0, Base = 0, PlayerLevel = 0, Mastery = 0, Tiles = 0,
        Buildings = 0;                               // no run has it
    int Kit = 0, WonStages = 0, Stash = 0, Loan = 0; // only a run has it
    float Multiplier = 1;
    int Gift = 0;                               // bonuses that waited for this battle
    int Most = std::numeric_limits<int>::max(); // where gold is the goal

    int Own() const; // at the opening, without the gift
    int AtOpening() const;
    int Total() const { return AtOpening() + Loan; } // which comes with the first wave
};
// Without a level: whatever the next one is.
StartGold StartGoldOf(const GameStats& stats, const UserProfile* profile,
                      const FieldData* level = nullptr, VictoryCondition goal = {});
// A stage that is played without end has no other goal.
VictoryCondition GoalOf(const FieldData& level, const StageData* stage, const UserProfile* profile);
constexpr int LoanPerCard = 1000;
constexpr float InterestShare = 0.1f; // of what the stat says, with each wave
int StartingGoldBonusPerWorldMapTile(const UserProfile* profile);
int GoldToCollect(const FieldData& level, const UserProfile* profile); // where that is the goal
float Earned(float gold, const GameStats& stats); // with what the player has for more of it
int FreeBarricades(const FieldData& level, const StageData* stage, const UserProfile* profile);

// What the prices of a trap depend on wherever the player is; a battle adds its field.
PriceCircumstances PricesOf(TrapType type, const GameStats& stats, const UserProfile* profile);

// What a kill pays, falls aside. Whoever strikes is a combo of one; the bonus is the battle's.
int BountyOf(const GameStats& stats, UnitType type, float ownBounty, int combo, int bonus);

// What a finished battle pays, and the share of the stage's experience that this is.
struct Feats
{
    int Gems = 0, RemainingGold = 0;
    bool HasBuiltBarricade = true, HasRushedAllWaves = false;
};
EXPParts CalcEXPParts(const GameStats& stats, const UserProfile* profile, const Feats& feats);
float CalcEXPRatio(const GameStats& stats, const UserProfile* profile, const Feats& feats);
std::int64_t CalcTotalEXP(std::int64_t baseEXP, const EXPParts& parts);

float GetAscensionEXPMultiplier(int ascensionCount);
int GetOriginalAscensionUnitLevelBonus(int ascensionCount);
int LifeCostMultiplier(const UserProfile* profile);      // of who enters a portal
bool PreventsHelpfulObjects(const UserProfile* profile); // they don't stand in levels any more
} // namespace BattleEconomy
