// Pictures that stand alone.
#pragma once

#include "engine/render/gpu/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Pictures
{
// "Textures/Runes/Fire" among the resources' pictures. None, with a warning, if it isn't there.
std::shared_ptr<const Texture> Find(std::string_view path);
} // namespace Pictures
