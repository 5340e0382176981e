// How the game's own pictures lie on the disk: made to be read quickly, for a battle must not stop
// when a creature comes that nobody has seen yet.
#pragma once

#include "engine/math/Grid.h"

#include <cstdint>
#include <string>
#include <string_view>

// Pixels are 0xRRGGBBAA, rows go upwards, colours carry their alpha already.
std::string PackPixels(const Grid<std::uint32_t>& pixels);

// These throw an error that says what is wrong with it.
Grid<std::uint32_t> UnpackPixels(std::string_view packed);
Cell SizeOfPacked(std::string_view packed); // its first SizeOfPackedHead bytes are enough
constexpr std::size_t SizeOfPackedHead = 12;
