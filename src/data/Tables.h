// The tables of content/tables/, as they are packed beside the game.
#pragma once

#include "engine/core/Fields.h"

#include <filesystem>
#include <optional>
#include <stdexcept>

namespace Tables
{
// The text of a table, such as "EnemyData" or "Trap/TrapData_Spike"; none if there is no such
// table.
std::optional<std::string> Find(const std::string& name);

// The names of all tables in a folder, by alphabet.
std::vector<std::string> In(const std::string& folder);

// Where the tables lie. Tests of broken tables choose a folder of their own.
void UseFolder(std::filesystem::path folder);
const std::filesystem::path& Folder();

// Stops with everything that is wrong with a table, one fault a line.
void ThrowIfFaulty(const Reading& reading);

// Reads a table or throws an error that names it, the place and the reason.
template <class T> T Read(const std::string& name)
{
    const auto text = Find(name);
    if (!text)
        throw std::runtime_error("tables/" + name + ".json is missing");

    Reading reading("tables/" + name + ".json");
    T table{};
    try
    {
        const JsonDocument document(*text);
        ::Read(document.Root(), table, reading);
    }
    catch (const std::exception& error)
    {
        reading.Fail(error.what());
    }
    ThrowIfFaulty(reading);
    return table;
}
} // namespace Tables
