/*
 * Holds the expected labyrinth drawings; their position decides seed and difficulty.
 */
#pragma once

inline constexpr const char* FinishedLabyrinths[] = {""};
