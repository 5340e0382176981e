// The ways out of a battle, for results, pause menu and keys alike.
#pragma once

struct StageData;
class World;

namespace BattleExit
{
void ExitGame(World& world, bool restart); // to the map, or to another try
void OnClickEndless();                     // a battle that was won goes on
// After a victory the campaign leads on by itself, as long as there is no map to choose on. None:
// everything is won.
const StageData* NextStage();
void GoOn(World& world);
} // namespace BattleExit
