// What stands in for a picture that is missing: a marked square with its name.
#pragma once

#include "engine/render/gpu/Pixels.h"

#include <string_view>

Pixels DrawPlaceholder(std::string_view name);
