// A save slot: texts by name in one encrypted file. The frame hands over what changed; the rest is
// kept, and the file is replaced as a whole, so that it always opens with a complete state.
//
//     SaveFile slot(path);
//     slot.Write({{"gameProfile", json}, {"worldProfile", other}});
#pragma once

#include "engine/core/OrderedMap.h"

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

class SaveFile
{
public:
    using Texts = OrderedMap<std::string, std::string>;

    explicit SaveFile(std::filesystem::path path) : _path(std::move(path)) {}

    // What was written before is seen by these, also what a full disk has refused so far. What is
    // missing, damaged or under another password throws an error that says so.
    bool Exists() const;
    Texts ReadAll() const;

    // Returns at once. The texts of one call reach the file together. What the disk refuses is
    // tried again with the next call; a file that cannot be read is left as it is.
    void Write(std::vector<std::pair<std::string, std::string>> changed) const;

    // Backups and their return. The copy replaces the other file with all that waited for it.
    void CopyTo(const SaveFile& other) const;
    void Delete() const;

    // For all slots. A file tells by itself whether it is encrypted.
    static void SetPassword(std::string password);
    static void SetEncryption(bool isEnabled);

    static bool Flush();          // waits for the disk; false: something could not be written
    static std::string Problem(); // why the last file was not written; empty: it was

private:
    std::filesystem::path _path;
};
