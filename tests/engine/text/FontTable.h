// The game's own table of fonts, for tests that set texts.
#pragma once

#include "engine/text/Fonts.h"

#include <filesystem>
#include <fstream>
#include <iterator>

inline void LoadFontTable()
{
    const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
    std::ifstream file(folder / "resources/tables/fonts.json");
    Fonts::Load(std::string(std::istreambuf_iterator<char>(file), {}));
}
