/*
 * Turns a path inside the resources into one below the root, which is found at the first call and
 * then kept. Read goes through Find, so both turn away the same paths.
 */
#include "engine/storage/Resources.h"

#include "engine/core/Log.h"
#include "engine/storage/Files.h"

namespace fs = std::filesystem;

namespace
{
fs::path _root;

// A level of the player's may name resources, and must reach nothing else.
bool LeadsOut(const fs::path& path)
{
    // "levels/../../a" becomes "../a" and leads out; "levels/../a" becomes "a" and does not. The
    // path must not be empty, as it would have no first part.
    return path.is_absolute() || *path.lexically_normal().begin() == "..";
}
} // namespace

const fs::path& Resources::Root()
{
    // This link leads to the running program, wherever it was started from.
    if (_root.empty())
        _root = fs::read_symlink("/proc/self/exe").parent_path() / "resources";
    return _root;
}

void Resources::SetRoot(fs::path root) { _root = std::move(root); }

std::optional<fs::path> Resources::Find(std::string_view path)
{
    std::error_code error;
    if (path.empty() || LeadsOut(path) || !fs::is_regular_file(Root() / path, error))
        return std::nullopt;
    return Root() / path;
}

std::optional<std::string> Resources::Read(std::string_view path)
{
    try
    {
        if (auto found = Find(path))
            return Files::Read(*found);
    }
    catch (const std::exception& error)
    {
        // A file that is there but can't be read is logged and answers like a missing one.
        LogError("[Resources] {}", error.what());
    }
    return std::nullopt;
}

std::vector<std::string> Resources::List(std::string_view folder, const std::string& pattern)
{
    std::vector<std::string> paths;
    if (!folder.empty() && !LeadsOut(folder))
        for (const auto& file : Files::List(Root() / folder, pattern))
            paths.push_back((fs::path(folder) / file.filename()).string());
    return paths;
}
