// Tells beside the cell that a lifted card is held over what would change there: before › after.
#pragma once

#include "engine/math/Vector.h"
#include "profile/world/WorldMapRecords.h"
#include "ui/tooltips/texts/TooltipText.h"

namespace CardForecast
{
TooltipText Of(const WorldMapTileItem& card, Cell place);
}
