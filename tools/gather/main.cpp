// Lays what needs no work beside the game: tables, templates, scenes, levels. Copies what is newer
// and removes what is gone.
#include <cstdio>
#include <filesystem>
#include <set>

namespace fs = std::filesystem;

static void CopyNewer(const fs::path& from, const fs::path& to)
{
    std::set<fs::path> kept;
    if (fs::exists(from))
        for (const auto& entry : fs::recursive_directory_iterator(from))
            if (entry.is_regular_file())
            {
                const fs::path copy = to / entry.path().lexically_relative(from);
                kept.insert(copy);
                fs::create_directories(copy.parent_path());
                fs::copy_file(entry.path(), copy, fs::copy_options::update_existing);
            }
    std::set<fs::path> gone;
    if (fs::exists(to))
        for (const auto& entry : fs::recursive_directory_iterator(to))
            if (entry.is_regular_file() && !kept.contains(entry.path()))
                gone.insert(entry.path());
    for (const auto& path : gone)
        fs::remove(path);
}

int main(int count, char** arguments)
try
{
    if (count != 3)
        return std::fprintf(stderr, "gather CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    for (const char* folder : {"tables", "templates", "scenes", "levels"})
        CopyNewer(fs::path(arguments[1]) / folder, fs::path(arguments[2]) / folder);
    if (fs::path credits = fs::path(arguments[1]) / "credits.txt"; fs::exists(credits))
        fs::copy_file(credits, fs::path(arguments[2]) / "credits.txt",
                      fs::copy_options::update_existing);
}
catch (const fs::filesystem_error& error)
{
    return std::fprintf(stderr, "gather: %s\n", error.what()), 1;
}
