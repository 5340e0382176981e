// Pictures that stand alone, and those of all kinds that were sought in vain.
#pragma once

#include "engine/core/Json.h"
#include "engine/render/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Pictures
{
// "Textures/Runes/Fire" among the resources' pictures. None, with a warning, if it isn't there.
std::shared_ptr<const Texture> Find(std::string_view path);

// Whatever was asked for and isn't there: "UI/coin", "Warrior: Attack". Each once, in the order of
// asking. Tests look here.
const std::vector<std::string>& NotFound();
void NoteMissing(const std::string& name); // the first time with a line in the log
void ForgetMissing();
} // namespace Pictures

class Reading;

// In templates a texture is named by its path. One that was made as the game runs has none.
void Read(const Json& json, std::shared_ptr<const Texture>& texture, Reading& reading);
void Write(const std::shared_ptr<const Texture>& texture, JsonWriter& json);
