// What a battle begins with, and what it pays: formulas over the battle's numbers and the player.
#pragma once

#include "battle/control/results/EXPParts.h"
#include "battle/control/stats/GameStats.h"
#include "data/traps/TrapPrices.h"

#include <cstdint>

class UserProfile;
struct FieldData;
struct StageData;

namespace BattleEconomy
{
constexpr int MaxAscensionLevel = 20;
const StatMap& AscensionStats(int level); // what this level adds to those below it

int Life(const GameStats& stats, const UserProfile* profile);
bool CountsInRuns(std::string_view stat); // which have lives and a belt of their own
int StartGold(const GameStats& stats, const UserProfile* profile, int goldOfLevel);
// Where it comes from in the campaign.
struct StartGoldParts
{
    int Level = 0, Base = 0, PlayerLevel = 0, Mastery = 0, Stats = 0, Tiles = 0, Buildings = 0;
    float Multiplier = 1;
    int Total() const;
};
StartGoldParts PartsOfStartGold(const GameStats& stats, const UserProfile* profile,
                                int goldOfLevel);
constexpr float InterestShare = 0.1f; // of what the stat says, with each wave
int StartingGoldBonusPerWorldMapTile(const UserProfile* profile);
int GoldToCollect(const FieldData& level, const UserProfile* profile); // where that is the goal
int MostStartGold(const FieldData& level, const UserProfile* profile); // there, whatever one owns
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
