// A window that only shows what its template holds.
#pragma once

#include "ui/framework/UIWindow.h"

class InfoWindow : public UIWindow
{
public:
};
