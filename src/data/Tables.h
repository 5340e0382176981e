// Reads the tables of content/tables/: "EnemyData", "Trap/TrapData_Spike".
#pragma once

#include "engine/core/Fields.h"

#include <optional>

namespace Tables
{
std::optional<std::string> Find(const std::string& name); // the text; none: no such table
std::vector<std::string> In(const std::string& folder);   // names, by alphabet

// Calls the reader with the table's content; its faults stop the start.
void Read(const std::string& name, void (*read)(const Json&, void*, Reading&), void* table);

// Reads a table or throws an error that names it, the place and the reason.
template <class T> T Read(const std::string& name)
{
    T table{};
    Read(name, MemberKindOf<T>.Read, &table);
    return table;
}
} // namespace Tables
