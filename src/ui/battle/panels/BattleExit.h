// How a battle ends for the player: for results, pause menu, keys and windows alike.
#pragma once

class World;

namespace BattleExit
{
void ExitGame(World& world, bool restart); // to the map, or to another try
void OnClickEndless();                     // a battle that was won goes on
} // namespace BattleExit
