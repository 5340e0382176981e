// Where on the screen the tiles are that lessons point at.
#pragma once

#include "ui/tutorial/ScreenPlaces.h"

class TileBase;

namespace ScreenPlaces
{
Rect Of(const TileBase& tile, float tiles = 1); // so many around its middle
bool IsFree(const TileBase& tile);              // it can be seen, and clicked
} // namespace ScreenPlaces
