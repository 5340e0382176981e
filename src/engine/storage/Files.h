// Plain files, and where the player's own ones lie. Whatever fails throws an error that says why.
// No link is followed below his folder, as what lies there may come from somebody else.
#pragma once

#include <chrono>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

class Files
{
public:
    using Path = std::filesystem::path;

    // Holds saves, preferences and the player's maps, from one start of the game to the next.
    static const Path& PersistentFolder();
    static void SetPersistentFolder(Path folder);

    static bool Exists(const Path& path); // a file or a folder
    static std::chrono::system_clock::time_point LastWrite(const Path& path);

    // The files of a folder whose names match ("*.ldtkl"), in the order of their names. A folder
    // that is not there has none.
    static std::vector<Path> List(const Path& folder, const std::string& pattern = "*");

    static std::string Read(const Path& path);
    static std::string ReadText(const Path& path); // without the mark that some editors begin with
    static std::vector<std::string> ReadLines(const Path& path);

    // Whoever reads the file, even after a power cut, finds the old content or the new one, whole.
    static void Write(const Path& path, std::string_view content);

    // In one piece. What an interrupted program left behind stays a line of its own.
    static void AppendLine(const Path& path, std::string_view line);
    static void Sync(const Path& path); // returns once the disk has it

    // The copy keeps the time of the last write.
    enum class Existing { Replace, Refuse };
    static void Copy(const Path& from, const Path& to, Existing existing = Existing::Replace);
    static void Delete(const Path& path); // nothing there is no failure
    static void MakeFolder(const Path& path);
};
