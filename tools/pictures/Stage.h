// A staged moment of a battle, put together from packed frames, to see whether all fits together.
#pragma once

#include <filesystem>

void DrawStage(const std::filesystem::path& stage, const std::filesystem::path& file,
               const std::filesystem::path& resources);
