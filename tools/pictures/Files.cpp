/*
 * Parses a JSON file and keeps its document until the program ends, so the returned reference
 * stays valid.
 */
#include "pictures/Files.h"

namespace fs = std::filesystem;

const Json& ReadJson(const fs::path& file)
{
    static std::vector<std::unique_ptr<JsonDocument>> documents;
    WithFile(file, [&] { documents.push_back(std::make_unique<JsonDocument>(ReadFile(file))); });
    return documents.back()->Root();
}
