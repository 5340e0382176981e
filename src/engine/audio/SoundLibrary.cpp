#include "engine/audio/SoundLibrary.h"

#include "engine/core/Log.h"
#include "engine/storage/Resources.h"

#include <algorithm>

namespace
{
SoundIndex Known;
std::vector<std::string> Missing;
} // namespace

void SoundLibrary::Open()
{
    Known = {};
    Missing.clear();
    try
    {
        JsonDocument document(Resources::Read("sounds/index.json").value_or(""));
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

void SoundLibrary::NoteMissing(std::string_view kind, std::string_view name)
{
    if (std::find(Missing.begin(), Missing.end(), name) != Missing.end())
        return;
    Missing.emplace_back(name);
    LogWarning("[Audio] there is no {} '{}'", kind, name);
}

const std::vector<std::string>& SoundLibrary::MissingNames() { return Missing; }
