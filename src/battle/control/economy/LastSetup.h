// What the player had built when the last attempt at this stage began, or when he gave it up
// before, so that he can lay it out again by one click.
#pragma once

#include "profile/parts/UserStageProfile.h"

class GameManager;

namespace LastSetup
{
void Remember(); // before the first wave only if it cost as much as what is remembered
std::vector<TrapInstallInfo> Traps(const GameManager& battle); // that he still can build
bool IsAvailable(const GameManager& battle);
bool IsAnythingBuilt(); // by the player; consumables aren't
// Portals come first, where the level lets the player place them and all have stood somewhere.
bool ArePortalsKnown();
void RestorePortals(GameManager& battle);
// What the gold allows, in the order of the field. Answers what could not be built.
std::vector<TrapInstallInfo> Restore(GameManager& battle,
                                     const std::vector<TrapInstallInfo>& traps);
} // namespace LastSetup
