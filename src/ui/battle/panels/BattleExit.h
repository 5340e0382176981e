// How a battle ends for the player: for results, pause menu, keys and windows alike.
#pragma once

#include "engine/math/Vector.h"

#include <optional>

class World;

namespace BattleExit
{
void ExitGame(World& world, bool restart); // to the map, or to another try
void OnClickEndless();                     // a battle that was won goes on

// What the player saw when a battle that he was still preparing began anew, as after new upgrades.
struct View
{
    Vec2 Place;
    float Zoom;
    bool IsInLoadout = false; // from where he went to his upgrades
};
inline std::optional<View> KeptView; // for the next battle, which takes it
} // namespace BattleExit
