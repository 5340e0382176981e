// Plays what a recipe tells, in a window that nobody sees.
#pragma once

#include "engine/render/gpu/Pixels.h"

#include <string>
#include <vector>

struct Ground;
struct Recipe;

constexpr int FilmRate = 20; // pictures a second

struct Film
{
    std::vector<Pixels> Pictures; // the last ones lead into the first
    bool HasWorked = false;       // whether the machine does anything in it
};
Film PlayScene(const std::string& machine, const Recipe& recipe, const Ground& ground);
