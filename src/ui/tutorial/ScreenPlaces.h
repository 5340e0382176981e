// Where on the screen the things are that lessons point at, whichever camera shows them.
#pragma once

#include "ui/tutorial/TutorialHighlight.h"

class HitArea;
class Object;
class SlicedSprite;

namespace ScreenPlaces
{
// What a widget takes; nothing while it isn't there.
void Add(const Object* widget, std::vector<Rect>& places);
Rect Of(const SlicedSprite& panel);
Rect Of(const HitArea& area);
TutorialHighlight::Places Of(const Object* widget);
} // namespace ScreenPlaces
