/*
 * Turns the parts of a profile into named JSON texts and back again. Writing and reading walk the
 * same list of flags, names and parts, so a text is always sought under the name that it was
 * written with, and the caller's flags decide which parts take part.
 */
#include "profile/ProfileParts.h"

#include "engine/core/Fields.h"
#include "engine/core/Log.h"

#include <stdexcept>

namespace
{
template <class Parts, class Function> void ForEachPart(Parts& parts, Function function)
{
    function(SavedParts::Game, "gameProfile", parts.Game);
    function(SavedParts::Stage, "stageProfile", parts.Stage);
    function(SavedParts::Upgrade, "upgradeProfile", parts.Upgrade);
    function(SavedParts::Stat, "statProfile", parts.Stat);
    function(SavedParts::World, "worldProfile", parts.World);
}

template <class Part> Part ReadPart(const std::string& name, const std::string* text)
{
    if (!text)
        throw std::runtime_error(name + " is missing");
    Part part;
    try
    {
        // A missing text, one that doesn't parse and one whose root is no map all end in an
        // exception that carries the part's name. Errors that the tolerant reading gathers are
        // only logged.
        const JsonDocument document(*text);
        if (!document.Root().Is(Json::Type::Map))
            throw std::runtime_error("it is empty");
        Reading reading(name, Reading::Mode::Tolerant);
        Read(document.Root(), part, reading);
        for (const std::string& error : reading.Errors())
            LogWarning("[UserProfile] {}", error);
    }
    catch (const std::exception& error)
    {
        throw std::runtime_error(name + ": " + error.what());
    }
    return part;
}
} // namespace

SaveFile::Texts ProfileParts::Write(SavedParts which) const
{
    SaveFile::Texts texts;
    ForEachPart(*this, [&](SavedParts flag, const char* name, const auto& part) {
        if (!Has(which, flag))
            return;
        JsonWriter json;
        ::Write(part, json);
        texts[name] = json.Written();
    });
    return texts;
}

void ProfileParts::Read(const SaveFile::Texts& texts, SavedParts which)
{
    ForEachPart(*this, [&](SavedParts flag, const char* name, auto& part) {
        // A part is replaced once its own text is read. If a later one throws, those before it
        // stay replaced.
        if (Has(which, flag))
            part = ReadPart<std::decay_t<decltype(part)>>(name, texts.Find(name));
    });
}
