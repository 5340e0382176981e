// Lays what needs no work beside the game: tables, templates, scenes, levels. Copies what has
// changed and removes what is gone.
#include "shared/Files.h"

#include <cstdio>

namespace fs = std::filesystem;

static void Mirror(const fs::path& from, const fs::path& to)
{
    for (const fs::path& file : FilesIn(from))
        WriteFile(to / file.lexically_relative(from), ReadFile(file));
    for (const fs::path& copy : FilesIn(to))
        if (!fs::exists(from / copy.lexically_relative(to)))
            fs::remove(copy);
}

int main(int count, char** arguments)
try
{
    if (count != 3)
        return std::fprintf(stderr, "gather CONTENT_FOLDER RESOURCES_FOLDER\n"), 2;
    const fs::path content = arguments[1], resources = arguments[2];
    for (const char* folder : {"tables", "templates", "scenes", "levels"})
        Mirror(content / folder, resources / folder);
    WriteFile(resources / "credits.txt", ReadFile(content / "credits.txt"));
}
catch (const std::exception& error)
{
    return std::fprintf(stderr, "gather: %s\n", error.what()), 1;
}
