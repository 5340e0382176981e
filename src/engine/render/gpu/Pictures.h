// Pictures that stand alone.
#pragma once

#include "engine/core/Json.h"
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

class Reading;

// In templates a texture is named by its path. One that was made as the game runs has none.
void Read(const Json& json, std::shared_ptr<const Texture>& texture, Reading& reading);
void Write(const std::shared_ptr<const Texture>& texture, JsonWriter& json);
