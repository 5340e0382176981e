// Where on the screen the things are that lessons point at.
#pragma once

#include "ui/tutorial/TutorialHighlight.h"

class Object;
class TileBase;

namespace ScreenPlaces
{
// What a widget takes; nothing while it isn't there.
void Add(const Object* widget, std::vector<Rect>& places);
TutorialHighlight::Places Of(const Object* widget);

Rect Of(const TileBase& tile, float tiles = 1); // so many around its middle
} // namespace ScreenPlaces
