// The way into a battle and the way out of it, for title, maps, windows and lessons alike. While
// the scene changes already, further wishes are passed over.
#pragma once

#include <string_view>

class World;
struct StageData;

namespace BattleRoad
{
// Where one chooses the next stage: in the campaign, and in a run.
constexpr std::string_view Map = "WorldMap", RunMap = "WorldMapRoguelike";

void Enter(World& world, const StageData& stage);
void EnterAgain(World& world); // the stage that was played last
void GoToMap(World& world);    // of the run while there is one

// Only tells what the next battle plays. In the campaign, that is where the player stands then.
void Choose(const StageData& stage);
} // namespace BattleRoad
