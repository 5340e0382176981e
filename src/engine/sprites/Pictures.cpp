/*
 * Loads single png pictures from a folder and keeps them by path. Find hands out shared textures,
 * and names without a file go to a list through NoteMissing.
 */
#include "engine/sprites/Pictures.h"

#include "engine/core/Log.h"
#include "engine/core/OrderedMap.h"

#include <algorithm>
#include <filesystem>

namespace
{
std::string Folder = "pictures";
std::vector<std::string> Missing;
} // namespace

void Pictures::SetFolder(std::string folder) { Folder = std::move(folder); }

std::string Pictures::PathOf(std::string_view file)
{
    return (std::filesystem::path(Folder) / file).string();
}

std::shared_ptr<const Texture> Pictures::Find(std::string_view path)
{
    // The key leaves out the folder, so pictures that are already loaded stay the same after
    // SetFolder.
    static auto& known = *new OrderedMap<std::string, std::shared_ptr<const Texture>>;
    if (const auto* found = known.Find(path))
        return *found;
    const std::string file = PathOf(std::string(path) += ".png");
    // A failure isn't kept in known, so a file that appears later is found.
    if (!std::filesystem::exists(file))
    {
        NoteMissing(std::string(path));
        return nullptr;
    }
    return known[path] = Texture::Load(file, Texture::Filter::Smooth);
}

const std::vector<std::string>& Pictures::NotFound() { return Missing; }

void Pictures::NoteMissing(const std::string& name)
{
    // Warns once for each name, until ForgetMissing empties the list.
    if (std::find(Missing.begin(), Missing.end(), name) != Missing.end())
        return;
    Missing.push_back(name);
    LogWarning("[Pictures] there is no '{}'", name);
}

void Pictures::ForgetMissing() { Missing.clear(); }
