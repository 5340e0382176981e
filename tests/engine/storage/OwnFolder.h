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
        Files::SetPersistentFolder(Path);
    }
    OwnFolder(const OwnFolder&) = delete;
    ~OwnFolder()
    {
        FileWriter::Wait();
        Files::Delete(Path);
    }
};
