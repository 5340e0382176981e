// What a save file is made of: a first line that tells its kind, a seal, and the texts.
#pragma once

#include "engine/storage/SaveFile.h"

#include <array>
#include <cstdint>

namespace SaveImage
{
using Key = std::array<std::uint8_t, 32>;

Key KeyOf(const std::string& password); // takes some milliseconds, on purpose

std::string Seal(const SaveFile::Texts& texts, const Key* key); // none: the texts stay readable
SaveFile::Texts Open(std::string_view image, const Key& key);   // throws when it is damaged
} // namespace SaveImage
