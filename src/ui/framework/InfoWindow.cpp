#include "engine/scene/Template.h"
#include "ui/framework/UIWindow.h"

// A window that only shows what its template holds.
class InfoWindow : public UIWindow
{};
COMPONENT(InfoWindow);
