// Files as whole texts, for all that turns content into resources. Errors name the file.
#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

std::string ReadFile(const std::filesystem::path& file);

// Leaves a file alone that holds just this. Whoever reads it meanwhile sees the old text.
void WriteFile(const std::filesystem::path& file, std::string_view text);

// In the order of their names, those of inner folders included; without an ending, all.
std::vector<std::filesystem::path> FilesIn(const std::filesystem::path& folder,
                                           std::string_view ending = {});

// Makes one folder hold what is read of the other: writes what has changed, removes what is gone.
void Mirror(const std::filesystem::path& from, const std::filesystem::path& to,
            const std::function<std::string(const std::filesystem::path& file)>& read = ReadFile);

std::string Fingerprint(std::string_view text); // tells texts apart
// Of the tool's sources, which lie beside the content: another tool may make other things of it.
std::string FingerprintOfTool(std::string_view name, const std::filesystem::path& content);
