// A player who has come far: for windows that are shown alone, and for tests. He is the profile of
// no slot, and is never saved.
#pragma once

#include "profile/world/WorldMapRecords.h"

#include <optional>
#include <string_view>

class UserProfile;
class WorldMapSession;

namespace SamplePlayer
{
void OpenCampaign(); // all stages are won; twenty sigils, some gems, charms and soul fragments
void LayWorld();     // and puts all on the map that these victories have brought him
void LayCards(UserProfile& player); // all in his hand that has a place
std::optional<Cell> PlaceFor(const WorldMapSession& map, const WorldMapCard& card); // he lays it so
void OpenRun(std::string_view kit = "warden"); // the same player, a run just begun
void OpenEndOfRun(bool isWon); // and all of its stages played; none of it is told yet
} // namespace SamplePlayer
