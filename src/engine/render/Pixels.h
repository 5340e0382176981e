// Pictures in memory, and on the disk as PNG.
#pragma once

#include "engine/core/Grid.h"

#include <cstdint>
#include <string>

// Row 0 is the bottom one. Each pixel is 0xRRGGBBAA with straight alpha, as Color::ToBytes gives
// it.
using Pixels = Grid<std::uint32_t>;

// These throw an error that names the file and what is wrong with it.
Pixels ReadPicture(const std::string& file);
Cell ReadPictureSize(const std::string& file); // without reading the rest
void WritePicture(const Pixels& pixels, const std::string& file);
