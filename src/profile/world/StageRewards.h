// What a won stage of the campaign gives: cards for the map, and the way to the next stages.
#pragma once

#include "profile/world/WorldMapRecords.h"

class UserProfile;

namespace StageRewards
{
// All that the stage that was played last has still to give. It is the player's when this returns,
// and saved: whoever shows it may be interrupted.
std::vector<WorldMapCard> Take(UserProfile& profile);
} // namespace StageRewards
