// The land on which a run is played. Nobody lays it: it follows from the run's seed.
#pragma once

#include "profile/world/WorldMapRecords.h"

#include <cstdint>

std::vector<WorldMapTileInfo> MakeRunLand(std::int32_t seed);
