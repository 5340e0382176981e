// Pictures in memory, and on the disk.
#pragma once

#include "engine/math/Grid.h"

#include <cstdint>
#include <string>

// Row 0 is the bottom one. Each pixel is 0xRRGGBBAA with straight alpha, as Color::ToBytes gives
// it.
using Pixels = Grid<std::uint32_t>;

// The game's own pictures, whose colours carry their alpha. These throw an error that names the
// file and what is wrong with it.
Pixels ReadPacked(const std::string& file);
Cell ReadPackedSize(const std::string& file); // without reading the rest

void WritePicture(const Pixels& pixels,
                  const std::string& file); // for the player; throws such errors
