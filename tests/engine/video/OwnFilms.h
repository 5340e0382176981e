// Has the test's own films beside all else that is packed, as long as it lives.
#pragma once

#include "../storage/OwnFolder.h"

#include "engine/storage/Resources.h"
#include "engine/video/VideoFile.h"

class OwnFilms
{
public:
    OwnFilms()
    {
        Files::MakeFolder(_root / "films");
        if (Files::Exists(_packed))
            for (const auto& entry : std::filesystem::directory_iterator(_packed))
                if (const auto name = entry.path().filename(); name != "films")
                    std::filesystem::create_symlink(entry.path(), _root / name);
        Resources::SetRoot(_root);
    }
    ~OwnFilms() { Resources::SetRoot(_packed); }

    Files::Path Add(const std::string& name, const std::string& content = Plain()) const
    {
        const Files::Path file = _root / "films" / (name + ".webp");
        Files::Write(file, content);
        return file;
    }

private:
    static std::string Plain() { return VideoFile::Pack({Pixels(16, 9)}, 20); }

    const OwnFolder _folder, _saves; // links are followed only outside the player's folder
    const Files::Path _packed = Resources::Root(), _root = _folder.Path;
};
