/*
 * Finds tables by name among the resources and feeds their JSON to a reader function. The template
 * Read in the header passes its table through the untyped pointer, so reader and table must be of
 * the same type.
 */
#include "data/Tables.h"

#include "engine/storage/Resources.h"

#include <stdexcept>

namespace
{
std::string PathOf(const std::string& name) { return "tables/" + name + ".json"; }
} // namespace

std::optional<std::string> Tables::Find(const std::string& name)
{
    return Resources::Read(PathOf(name));
}

std::vector<std::string> Tables::In(const std::string& folder)
{
    constexpr std::string_view Before = "tables/", After = ".json";
    std::vector<std::string> names;
    // Cuts folder and ending off: "tables/Trap/TrapData_Spike.json" has 31 characters, so 19 are
    // taken from position 7, which gives "Trap/TrapData_Spike", a name that Find accepts.
    for (const std::string& path : Resources::List("tables/" + folder, "*.json"))
        names.push_back(path.substr(Before.size(), path.size() - Before.size() - After.size()));
    return names;
}

void Tables::Read(const std::string& name, void (*read)(const Json&, void*, Reading&), void* table)
{
    const auto text = Find(name);
    if (!text)
        throw std::runtime_error(PathOf(name) + " is missing");

    Reading reading(PathOf(name));
    try
    {
        // The document ends with this block, so the reader must not keep references into it.
        const JsonDocument document(*text);
        read(document.Root(), table, reading);
    }
    catch (const std::runtime_error& error) // the text is no JSON
    {
        reading.Fail(error.what());
    }
    // Comes after the catch, so that a parse error and the faults noted by the reader are thrown
    // from one place.
    reading.ThrowErrors();
}
