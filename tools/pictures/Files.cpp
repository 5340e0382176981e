#include "Files.h"

#include <algorithm>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    if (!stream)
        throw std::runtime_error(file.string() + ": can't be read");
    std::ostringstream text;
    text << stream.rdbuf();
    return std::move(text).str();
}

std::vector<fs::path> FilesIn(const fs::path& folder, std::string_view ending)
{
    std::vector<fs::path> files;
    if (fs::exists(folder))
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file() && entry.path().extension() == ending)
                files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

void FailOnErrors(const Reading& reading)
{
    std::string all;
    for (const std::string& error : reading.Errors())
        all += (all.empty() ? "" : "\n") + error;
    if (!all.empty())
        throw std::runtime_error(all);
}

const Json& ReadJson(const fs::path& file)
{
    static std::vector<std::unique_ptr<JsonDocument>> documents;
    WithFile(file, [&] { documents.push_back(std::make_unique<JsonDocument>(ReadFile(file))); });
    return documents.back()->Root();
}
