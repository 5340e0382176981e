// Prints what came of the games.
#pragma once

#include "balance/Game.h"

// Only a reference to it is needed here, so its header stays out.
class Player;

void Introduce(const Player& player);
void PrintWaves(const StageData& stage);
void PrintDefeats(const Outcome& outcome);
// Writes nothing at all if nobody got through.
void PrintThrough(const Outcome& outcome);
void PrintThings(const Outcome& outcome);
void PrintTableHead();
void PrintTableRow(const StageData& stage, const Outcome& bare, const Outcome& withMap,
                   const Outcome& oneKind);
void PrintExamHead();
void PrintExamRow(const StageData& stage, const Outcome& toTheEnd, const Outcome& stops,
                  const Outcome& person, const Outcome& withoutMap);
void PrintLimitHead();
// Both health values are factors, which the row shows as percent: 1.25 becomes 125.
void PrintLimitRow(const StageData& stage, float health, const Outcome& games, float healthWithMap,
                   const Outcome& gamesWithMap);
void Print(const StageData& stage, Bot::Style style, const Outcome& outcome, bool showsTraps);
