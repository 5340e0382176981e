// What can't be done shakes its head.
#pragma once

#include "engine/scene/Component.h"

// `widest` in units. One at a time: a second one would come to rest where it catches the first.
Routine Coroutine_Refuse(Component& owner, Ref<Object> what, float widest);
