#include "ui/framework/InfoWindow.h"

#include "engine/scene/Template.h"

COMPONENT(InfoWindow);
