#include "pictures/Files.h"

namespace fs = std::filesystem;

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
