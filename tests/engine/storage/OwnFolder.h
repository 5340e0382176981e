// An empty folder of the test's own, where the player's files lie as long as the test lasts.
#pragma once

#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"

#include <cstdlib>

struct OwnFolder
{
    Files::Path Path;

    OwnFolder()
    {
        std::string name = std::filesystem::temp_directory_path() / "tarnholt-XXXXXX";
        Path = mkdtemp(name.data());
        Files::SetPersistentFolder(_inUse = Path);
    }
    OwnFolder(const OwnFolder&) = delete;
    ~OwnFolder()
    {
        FileWriter::Wait();
        Files::Delete(Path);
        if (!_before.empty())
            Files::SetPersistentFolder(_inUse = _before);
    }

private:
    static inline Files::Path _inUse;
    Files::Path _before = _inUse; // again in use afterwards
};
