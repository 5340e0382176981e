// The ways out of a battle, for results, pause menu and keys alike.
#pragma once

class World;

namespace BattleExit
{
void ExitGame(World& world, bool restart); // to the map, or to another try
void OnClickEndless();                     // a battle that was won goes on
} // namespace BattleExit
