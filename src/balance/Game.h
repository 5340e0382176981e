// Plays one battle after the other, and counts what came of them.
#pragma once

#include "balance/Settings.h"
#include "data/stages/StageData.h"
#include "data/types/UnitTypes.h"

#include <map>
#include <optional>

// What one kind of trap cost and brought.
struct Earnings
{
    int Count = 0, Kills = 0;
    double Price = 0, Gold = 0, Damage = 0;
};

// What a thing of the level had lost when the last wave came that it saw, game by game, and the
// waves in which it broke.
struct Wear
{
    float MaxHP = 0;
    std::map<int, float> Lost;
    std::vector<int> BrokenIn;
};

struct Outcome
{
    int Games = 0, Wins = 0;
    double Waves = 0, WaveCount = 0, GoldEarned = 0, GoldSpent = 0, GoldLeft = 0, Lives = 0,
           Experience = 0, Seconds = 0, Combo = 0;
    int Kills = 0;
    std::vector<double> Purses; // what was left of each game
    std::map<TrapType, Earnings> Traps;
    std::map<std::pair<int, UnitType>, int> Through; // who reached the portal, and in which wave
    std::vector<int> LostIn;                         // the wave of each defeat
    std::map<std::string, Wear> Things;              // by kind and place
    std::string Map;                                 // of the last game
};

// What he who comes back found out: he has tried several belts and choices of runes, and knows
// which ones worked best.
struct Practice
{
    std::vector<TrapType> Deck;
    int Runes = 0;
    float Success = -1;
};

// To its end. Who practises without a belt chooses one, and finds it there afterwards.
void PlayGame(const StageData& stage, const Settings& settings, Bot::Style style, int seed,
              Outcome& outcome, const StageMissionData* mission = nullptr,
              Practice* practice = nullptr);

// In the profile that is open, with these traps.
void PlayWithBelt(const StageData& stage, const Settings& settings, std::vector<TrapType> belt,
                  int seed, Outcome& outcome);

// None: he doesn't come back.
std::optional<Practice> Practise(const StageData& stage, const Settings& settings,
                                 const StageMissionData* mission = nullptr);

// How many times as healthy visitors may be until he loses every other game, and the games by which
// that was found.
std::pair<float, Outcome> FindLimit(const StageData& stage, Settings settings);
