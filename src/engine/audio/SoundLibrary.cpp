#include "engine/audio/SoundLibrary.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <algorithm>
#include <fstream>
#include <iterator>

void SoundRecord::Describe(Fields& field)
{
    field("seconds", &SoundRecord::Seconds);
    field("atOnce", &SoundRecord::AtOnce).LeftOutAtDefault();
    field("lowersMusic", &SoundRecord::LowersMusic).LeftOutAtDefault();
}

void SoundFamily::Describe(Fields& field)
{
    field("sounds", &SoundFamily::Sounds);
    field("atOnce", &SoundFamily::AtOnce).LeftOutAtDefault();
}

void TrackRecord::Describe(Fields& field)
{
    field("seconds", &TrackRecord::Seconds);
    field("loopFrom", &TrackRecord::LoopFrom).LeftOutAtDefault();
    field("loopTo", &TrackRecord::LoopTo).LeftOutAtDefault();
}

void SoundLibrary::Describe(Fields& field)
{
    field("sounds", &SoundLibrary::Sounds);
    field("families", &SoundLibrary::Families);
    field("tracks", &SoundLibrary::Tracks);
    field("connections", &SoundLibrary::Connections);
}

namespace
{
std::string Folder;
SoundLibrary Library;
std::vector<std::string> Missing;
} // namespace

void SoundLibrary::Open(const std::string& folder)
{
    Folder = folder;
    Library = {};
    Missing.clear();
    try
    {
        JsonDocument document(Load("sounds/index.json"));
        Reading reading("sounds/index.json");
        Read(document.Root(), Library, reading);
        for (const std::string& error : reading.Errors())
            LogError("[Audio] {}", error);
    }
    catch (const std::exception& error)
    {
        LogError("[Audio] sounds/index.json: {}", error.what());
    }
}

const SoundLibrary& SoundLibrary::Instance() { return Library; }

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
