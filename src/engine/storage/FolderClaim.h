// Two programs that save in one folder overwrite what the other has saved. The first one claims it,
// so that the second can tell its player.
#pragma once

#include <filesystem>

class FolderClaim
{
public:
    explicit FolderClaim(const std::filesystem::path& folder);
    ~FolderClaim(); // also when the program is killed, the folder is free again
    FolderClaim(const FolderClaim&) = delete;

    // Another program has it. Where nothing can be written, nothing can be overwritten.
    bool IsRefused() const { return _isRefused; }

private:
    int _file = -1;
    bool _isRefused = false;
};
