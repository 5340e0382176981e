#include "engine/audio/SoundLibrary.h"

#include "engine/core/Log.h"

#include <algorithm>
#include <fstream>
#include <iterator>

namespace
{
std::string Folder;
SoundIndex Known;
std::vector<std::string> Missing;
} // namespace

void SoundLibrary::Open(const std::string& folder)
{
    Folder = folder;
    Known = {};
    Missing.clear();
    try
    {
        JsonDocument document(Load("sounds/index.json"));
        Reading reading("sounds/index.json");
        Read(document.Root(), Known, reading);
        for (const std::string& error : reading.Errors())
            LogError("[Audio] {}", error);
    }
    catch (const std::exception& error)
    {
        LogError("[Audio] sounds/index.json: {}", error.what());
    }
}

const SoundIndex& SoundLibrary::Index() { return Known; }

std::string SoundLibrary::Load(const std::string& path)
{
    std::ifstream file(Folder + "/" + path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

void SoundLibrary::NoteMissing(std::string_view kind, std::string_view name)
{
    if (std::find(Missing.begin(), Missing.end(), name) != Missing.end())
        return;
    Missing.emplace_back(name);
    LogWarning("[Audio] there is no {} '{}'", kind, name);
}

const std::vector<std::string>& SoundLibrary::MissingNames() { return Missing; }
