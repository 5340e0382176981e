// Where packed pictures lie, and which of them were sought in vain.
#pragma once

#include "engine/render/Texture.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace Pictures
{
void SetFolder(std::string folder); // "pictures", unless somebody says otherwise
std::string PathOf(std::string_view file);

// A picture of its own: "Textures/Runes/Fire". None, with a warning, if there is no such picture.
std::shared_ptr<const Texture> Find(std::string_view path);

// Whatever was asked for and isn't there: "UI/coin", "Warrior: Attack". Each once, in the order of
// asking. Tests look here.
const std::vector<std::string>& NotFound();
void NoteMissing(const std::string& name); // the first time with a line in the log
void ForgetMissing();
} // namespace Pictures
