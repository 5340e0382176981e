/*
 * Moves whole files between disk and memory as strings, and keeps one folder in step with another.
 * Mirroring builds on listing, reading and writing, and a write first reads what is there. The
 * fingerprints hash a text, or the joined sources of a tool. Failures come out as exceptions.
 */
#include "shared/Files.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <sstream>

namespace fs = std::filesystem;

std::string ReadFile(const fs::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    std::ostringstream text;
    // Inserting an empty buffer would set the fail bit of text, so peek lets an empty file through
    // as an empty string.
    if (!stream || (stream.peek() != EOF && !(text << stream.rdbuf())))
        throw std::runtime_error(file.string() + ": can't be read");
    return std::move(text).str();
}

void WriteFile(const fs::path& file, std::string_view text)
{
    if (fs::exists(file) && ReadFile(file) == text)
        return;
    fs::create_directories(file.parent_path());
    const fs::path beside = file.string() + ".new";
    std::ofstream stream(beside, std::ios::binary);
    stream << text;
    // Closing writes what is still buffered, so the check has to come after it and before the
    // rename replaces the old file.
    stream.close();
    if (!stream)
        throw std::runtime_error(file.string() + ": can't be written");
    fs::rename(beside, file);
}

std::vector<fs::path> FilesIn(const fs::path& folder, std::string_view ending)
{
    std::vector<fs::path> files;
    if (fs::exists(folder))
        for (const auto& entry : fs::recursive_directory_iterator(folder))
            if (entry.is_regular_file() && (ending.empty() || entry.path().extension() == ending))
                files.push_back(entry.path());
    // The iterator promises no order, and the hash in FingerprintOfTool depends on it.
    std::sort(files.begin(), files.end());
    return files;
}

void Mirror(const fs::path& from, const fs::path& to,
            const std::function<std::string(const fs::path& file)>& read)
{
    for (const fs::path& file : FilesIn(from))
        WriteFile(to / file.lexically_relative(from), read(file));
    for (const fs::path& copy : FilesIn(to))
        if (!fs::exists(from / copy.lexically_relative(to)))
            fs::remove(copy);
}

std::string Fingerprint(std::string_view text)
{
    std::uint64_t hash = 0xcbf29ce484222325u;
    // Unsigned, since a negative char would flip the upper bits of the hash too.
    for (unsigned char letter : text)
        hash = (hash ^ letter) * 0x100000001b3u;
    return fmt::format("{:016x}", hash);
}

std::string FingerprintOfTool(std::string_view name, const fs::path& content)
{
    std::string all;
    for (const fs::path& room : {fs::path(name), fs::path("shared")})
        for (const fs::path& source : FilesIn(content / "../tools" / room))
            all += ReadFile(source);
    return Fingerprint(all);
}
