// What is packed with the game: pictures, sounds, tables, levels. Asked by path, as in
// "levels/OriginDepths.json"; no path leads out of the resources.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Resources
{
public:
    // The folder "resources" beside the program, unless a test sets another one.
    static const std::filesystem::path& Root();
    static void SetRoot(std::filesystem::path root);

    static std::optional<std::string> Read(std::string_view path); // none: there is no such file
    static std::optional<std::filesystem::path> Find(std::string_view path); // where it lies

    // The paths of the files in a folder, in the order of their names.
    static std::vector<std::string> List(std::string_view folder, const std::string& pattern = "*");
};
