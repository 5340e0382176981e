#include "data/Tables.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

namespace
{
fs::path& CurrentFolder()
{
    static fs::path folder =
        fs::read_symlink("/proc/self/exe").parent_path() / "resources" / "tables";
    return folder;
}
} // namespace

void Tables::UseFolder(fs::path folder) { CurrentFolder() = std::move(folder); }

const fs::path& Tables::Folder() { return CurrentFolder(); }

std::optional<std::string> Tables::Find(const std::string& name)
{
    std::ifstream file(CurrentFolder() / (name + ".json"), std::ios::binary);
    if (!file)
        return std::nullopt;
    std::ostringstream text;
    text << file.rdbuf();
    return std::move(text).str();
}

std::vector<std::string> Tables::In(const std::string& folder)
{
    std::vector<std::string> names;
    std::error_code none;
    for (const auto& entry : fs::directory_iterator(CurrentFolder() / folder, none))
        if (entry.path().extension() == ".json")
            names.push_back(folder + "/" + entry.path().stem().string());
    std::ranges::sort(names);
    return names;
}

void Tables::ThrowIfFaulty(const Reading& reading)
{
    std::string faults;
    for (const std::string& error : reading.Errors())
        (faults += faults.empty() ? "" : "\n") += error;
    if (!faults.empty())
        throw std::runtime_error(faults);
}
