#include "profile/parts/ProfileParts.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <stdexcept>

namespace
{
template <class Parts, class Function> void ForEachPart(Parts& parts, Function function)
{
    function(SavedParts::Game, ProfileParts::Names[0], parts.Game);
    function(SavedParts::Stage, ProfileParts::Names[1], parts.Stage);
    function(SavedParts::Upgrade, ProfileParts::Names[2], parts.Upgrade);
    function(SavedParts::Stat, ProfileParts::Names[3], parts.Stat);
    function(SavedParts::World, ProfileParts::Names[4], parts.World);
}

template <class Part> Part ReadPart(const std::string& name, const std::string* text, bool& isWhole)
{
    if (!text)
        throw std::runtime_error(name + " is missing");
    Part part;
    try
    {
        const JsonDocument document(*text);
        if (!document.Root().Is(Json::Type::Map))
            throw std::runtime_error("it is empty");
        Reading reading(name, Reading::Mode::Tolerant);
        Read(document.Root(), part, reading);
        for (const std::string& error : reading.Errors())
            LogWarning("[UserProfile] {}", error);
        isWhole &= reading.Errors().empty();
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(name + ": " + error.what());
    }
    return part;
}
} // namespace

ProfileParts::ProfileParts() = default;
ProfileParts::~ProfileParts() = default;

void ProfileParts::Write(SavedParts which, JsonWriter& json, const Taker& take) const
{
    ForEachPart(*this, [&](SavedParts flag, const char* name, const auto& part) {
        if (!Has(which, flag))
            return;
        json.TakeBack(0);
        ::Write(part, json);
        take(name, json.Written());
    });
}

SaveFile::Texts ProfileParts::Write(SavedParts which) const
{
    SaveFile::Texts texts;
    JsonWriter json;
    Write(which, json, [&](const char* name, std::string_view text) { texts[name] = text; });
    return texts;
}

bool ProfileParts::Read(const SaveFile::Texts& texts, SavedParts which)
{
    bool isWhole = true;
    ForEachPart(*this, [&](SavedParts flag, const char* name, auto& part) {
        if (Has(which, flag))
            part = ReadPart<std::decay_t<decltype(part)>>(name, texts.Find(name), isWhole);
    });
    return isWhole;
}
