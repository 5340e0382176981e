// Shows what was packed, for the eyes of whoever draws.
#pragma once

#include <filesystem>
#include <string>

// All frames of a collection, clip by clip, or only those whose names begin as given behind a
// slash: "InGame/Unit_". Without a folder, the resources that this program has made.
void DrawSheet(const std::string& what, const std::filesystem::path& file,
               std::filesystem::path resources);
