// Where something stands on the interface, though another camera shows it, as that of a map.
#pragma once

#include "engine/math/Vector.h"

class Camera;
class Object;

Rect OnInterface(const Object& object);
Rect OnInterface(const Rect& area, const Camera& shownBy);
