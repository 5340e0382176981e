/*
 * Holds a lock on a file in the folder for as long as the object lives.
 */
#include "engine/storage/FolderClaim.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

FolderClaim::FolderClaim(const std::filesystem::path& folder)
    : _file(open((folder / "in-use").c_str(),
                 O_CREAT | O_RDWR | O_CLOEXEC | O_NOFOLLOW | O_NONBLOCK, 0600))
{
    // Only a lock held elsewhere refuses; other failures leave the claim unrefused.
    _isRefused = _file >= 0 && flock(_file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
}

FolderClaim::~FolderClaim()
{
    if (_file >= 0)
        close(_file);
}
