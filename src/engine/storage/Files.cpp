/*
 * Reads and writes files by names relative to a folder that is already open, so that a path which
 * changes meanwhile can't lead a call elsewhere. Read, Write, AppendLine and Sync first build a
 * Place, which walks to the folder, and then an OpenFile, which opens a name in it. The player's
 * folder is the shared state: it decides where the walk begins, and it counts only once it is set.
 */
#include "engine/storage/Files.h"

#include "engine/core/GameName.h"

#include <algorithm>
#include <cstdlib>
#include <fcntl.h>
#include <fnmatch.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <utility>

namespace fs = std::filesystem;

namespace
{
// Never destroyed, as pictures may still be on their way when the program ends.
auto& _persistentFolder = *new fs::path;

[[noreturn]] void Refuse(const fs::path& path, const char* reason)
{
    throw std::system_error(std::make_error_code(std::errc::operation_not_permitted),
                            path.string() + " " + reason);
}

// Goes by errno, so it has to come right after the call that failed.
[[noreturn]] void Fail(const fs::path& path)
{
    if (errno == ELOOP)
        Refuse(path, "is a link");
    // A link that is opened with O_NOFOLLOW gives ELOOP, but with O_DIRECTORY as well it gives
    // ENOTDIR, just as a plain file does.
    if (errno == ENOTDIR)
        Refuse(path, "lies behind a link or a file");
    throw std::system_error(errno, std::generic_category(), path.string());
}

class Descriptor
{
public:
    explicit Descriptor(int number) : _number(number) {}
    Descriptor(Descriptor&& other) noexcept : _number(std::exchange(other._number, -1)) {}
    // The former number goes to the other one, whose destructor closes it. So a folder stays open
    // until the next one has been opened from it.
    Descriptor& operator=(Descriptor&& other) noexcept
    {
        std::swap(_number, other._number);
        return *this;
    }
    ~Descriptor()
    {
        if (_number >= 0)
            close(_number);
    }
    operator int() const { return _number; }

private:
    int _number;
};

fs::path FolderOf(const fs::path& path)
{
    return path.has_parent_path() ? path.parent_path() : ".";
}

// Compares whole parts of the paths: "/data/game" holds "/data/game/a", but not "/data/games/a".
// An empty folder holds nothing.
bool IsIn(const fs::path& path, const fs::path& folder)
{
    return !folder.empty() &&
           std::mismatch(folder.begin(), folder.end(), path.begin(), path.end()).first ==
               folder.end();
}

// Where a file lies: its folder, open as long as this lives, and its name there. What the player
// has may come from somebody else, and a link in it could lead the game to any other file. So none
// is followed below his own folders; these themselves may be links.
class Place
{
public:
    // MakeFolders differs from Write only in making the steps that are missing.
    enum class Use { Read, Write, MakeFolders };

    // With the root "/data/game", the path "/data/game/maps/a.json" opens the root, then "maps" in
    // it, and keeps "a.json" as the name. Links are followed up to the root, and refused in the
    // steps after it.
    Place(const fs::path& path, Use use)
        : Path(path), Name(path.filename()), _root(RootOf(path, use)),
          _folder(OpenFolder(AT_FDCWD, _root, 0))
    {
        for (const fs::path& step : FolderOf(path).lexically_relative(_root))
        {
            // A file right in the root has "." as its only step.
            if (step == ".")
                continue;
            // EEXIST comes for a file or a link of that name too; OpenFolder then refuses these.
            if (use == Use::MakeFolders && mkdirat(_folder, step.c_str(), 0755) != 0 &&
                errno != EEXIST)
                Fail(path);
            _folder = OpenFolder(_folder, step, O_NOFOLLOW);
        }
    }

    int Folder() const { return _folder; }
    bool IsGuarded() const { return _root == _persistentFolder; } // also from reading

    // The player's folder, or what has a name of its own where the game runs, as his maps have.
    static fs::path RootOf(const fs::path& path, Use use)
    {
        if (IsIn(path, _persistentFolder))
            return _persistentFolder;
        // For reading, the empty path holds nothing, so outside the player's folder the file's
        // whole folder is the root.
        const fs::path here = use == Use::Read ? fs::path() : fs::current_path();
        if (!IsIn(path, here))
            return FolderOf(path);
        // Where the game runs in "/game", "/game/maps/deep/a" has the root "/game/maps", and
        // "deep" is a step below it. "/game/a" has the root "/game".
        const fs::path below = path.lexically_relative(here);
        return below.has_parent_path() ? here / *below.begin() : here;
    }

    const fs::path Path, Name;

private:
    Descriptor OpenFolder(int in, const fs::path& folder, int flags) const
    {
        // O_PATH needs no right to read the folder, but what it opens serves only as a starting
        // point and can't be synced.
        Descriptor opened(openat(in, folder.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC | flags));
        if (opened < 0)
            Fail(Path);
        return opened;
    }

    const fs::path _root;
    Descriptor _folder;
};

// A file that is open as long as this lives. Pipes and devices are none: they could hold the game
// up for ever.
class OpenFile
{
public:
    // The name may differ from that of the place, as Write opens a file beside it. O_NONBLOCK
    // keeps the opening itself from waiting at a pipe, before the kind of the file can be checked.
    OpenFile(const Place& place, const fs::path& name, int flags)
        : _path(fs::path(place.Path).replace_filename(name)),
          _number(openat(place.Folder(), name.c_str(), flags | O_CLOEXEC | O_NONBLOCK, 0644))
    {
        if (_number < 0)
            Fail(_path);
        if (!S_ISREG(Status().st_mode))
            Refuse(_path, "is no file");
    }

    std::size_t Size() const { return static_cast<std::size_t>(Status().st_size); }

    // What is written here would be seen elsewhere as well.
    bool HasOtherNames() const { return Status().st_nlink > 1; }

    // May give fewer bytes than asked for, and gives 0 at the end of the file.
    std::size_t Read(char* to, std::size_t size, std::size_t place) const
    {
        const auto count = pread(_number, to, size, static_cast<off_t>(place));
        if (count < 0)
            Fail(_path);
        return static_cast<std::size_t>(count);
    }

    void Write(std::string_view content) const
    {
        while (!content.empty())
        {
            const auto count = write(_number, content.data(), content.size());
            if (count < 0 && errno != EINTR)
                Fail(_path);
            // One call may take only a part, and the loop goes on with the rest. An interrupted
            // call gives -1, which counts as 0 bytes, so the same piece is tried again.
            content.remove_prefix(static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
        }
    }

    void Empty() const
    {
        if (Size() > 0 && ftruncate(_number, 0) != 0)
            Fail(_path);
    }

    // Waits until no other program writes it. False: it no longer has this name.
    bool LockOwn(const Place& place, const fs::path& name) const
    {
        flock(_number, LOCK_EX); // few file systems can't, and there one has to be careful oneself
        struct stat named;
        const struct stat own = Status();
        // Whoever had the lock before may have renamed the file. This descriptor would then belong
        // to the finished file, so the name has to lead to the same file on the same device.
        return fstatat(place.Folder(), name.c_str(), &named, AT_SYMLINK_NOFOLLOW) == 0 &&
               own.st_ino == named.st_ino && own.st_dev == named.st_dev;
    }

    void Sync() const
    {
        if (fsync(_number) != 0)
            Fail(_path);
    }

private:
    struct stat Status() const
    {
        struct stat status;
        if (fstat(_number, &status) != 0)
            Fail(_path);
        return status;
    }

    const fs::path _path;
    Descriptor _number;
};

OpenFile OpenToRead(const Place& place)
{
    // Outside the player's folder the file itself may be a link.
    return OpenFile(place, place.Name, O_RDONLY | (place.IsGuarded() ? O_NOFOLLOW : 0));
}

fs::path FindPersistentFolder()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    std::string name = GameName;
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
    // A relative XDG_DATA_HOME is passed over. With "/data" and a game named "Abc" the folder is
    // "/data/abc".
    if (data && *data == '/')
        return fs::path(data) / name;
    return fs::path(home ? home : ".") / ".local/share" / name;
}
} // namespace

const fs::path& Files::PersistentFolder()
{
    if (_persistentFolder.empty())
        SetPersistentFolder(FindPersistentFolder());
    return _persistentFolder;
}

void Files::SetPersistentFolder(Path folder)
{
    // "/data/game/" becomes "/data/game"; the empty part after the last slash would keep IsIn from
    // finding anything in it.
    _persistentFolder = folder.has_filename() ? std::move(folder) : folder.parent_path();
    // Only after the assignment, as RootOf has to know the folder to begin there.
    MakeFolder(_persistentFolder);
}

bool Files::Exists(const Path& path)
{
    std::error_code error;
    // With an error code, a path that can't be looked at answers false instead of throwing.
    return fs::exists(path, error);
}

std::chrono::system_clock::time_point Files::LastWrite(const Path& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        Fail(path);
    // In whole seconds; the fraction is dropped.
    return std::chrono::system_clock::from_time_t(status.st_mtime);
}

std::vector<fs::path> Files::List(const Path& folder, const std::string& pattern)
{
    std::vector<Path> found;
    std::error_code error;
    // If the folder can't be opened, the iterator is at its end from the start.
    for (const auto& entry : fs::directory_iterator(folder, error))
        if (entry.is_regular_file(error) &&
            fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0)
            found.push_back(entry.path());
    std::sort(found.begin(), found.end());
    return found;
}

std::string Files::Read(const Path& path)
{
    const Place place(path, Place::Use::Read);
    const OpenFile file = OpenToRead(place);
    constexpr std::size_t Largest = 32 << 20; // bytes; a small archive can hold a file of any size
    // Applies to the player's folder only. Exactly 33554432 bytes still pass, one more does not.
    if (place.IsGuarded() && file.Size() > Largest)
        Refuse(path, "is too large");
    // What is added to the file after this point is not read.
    std::string content(file.Size(), '\0');
    std::size_t size = 0;
    while (size < content.size())
    {
        const auto count = file.Read(content.data() + size, content.size() - size, size);
        if (count == 0)
            break; // another program has just shortened it
        size += count;
    }
    content.resize(size);
    return content;
}

std::string Files::ReadText(const Path& path)
{
    std::string text = Read(path);
    if (text.starts_with("\xEF\xBB\xBF"))
        text.erase(0, 3);
    return text;
}

std::vector<std::string> Files::ReadLines(const Path& path)
{
    const std::string text = ReadText(path);
    std::vector<std::string> lines;
    for (std::string_view rest = text; !rest.empty();)
    {
        const auto end = std::min(rest.find('\n'), rest.size());
        const auto line = rest.substr(0, end);
        lines.emplace_back(line.substr(0, line.size() - line.ends_with('\r')));
        // "a\r\nb" gives "a" and "b". A line break at the very end begins no further line: "a\n"
        // gives one line, "a\n\n" gives "a" and an empty one.
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return lines;
}

void Files::Write(const Path& path, std::string_view content)
{
    const Place place(path, Place::Use::Write);
    // In the same folder, as a rename can't cross file systems. The name is fixed, so that
    // programs writing the same file meet at one lock.
    const Path beside = place.Name.string() + ".new";
    for (bool isWritten = false; !isWritten;)
    {
        // Without O_TRUNC, as another program may still be writing it until the lock is ours.
        const OpenFile file(place, beside, O_WRONLY | O_CREAT | O_NOFOLLOW);
        if (!file.LockOwn(place, beside)) // another game was writing it, and has just renamed it
            continue;
        if (file.HasOtherNames())
            Refuse(path, "can't be written: beside it lies a file with several names");
        try
        {
            // An interrupted program may have left something here, and a shorter content would
            // keep its tail.
            file.Empty();
            file.Write(content);
            file.Sync(); // else the new name could reach the disk before the content
            if (renameat(place.Folder(), beside.c_str(), place.Folder(), place.Name.c_str()) != 0)
                Fail(path);
            isWritten = true;
        }
        catch (...)
        {
            // The lock is held until the descriptor closes at the end of the round, so no one else
            // who takes it is writing this file.
            unlinkat(place.Folder(), beside.c_str(), 0);
            throw;
        }
    }
    // The rename lasts only once the folder is on the disk too, and the descriptor in the place
    // can't be synced. If this fails, the call throws although the new content is already in
    // place.
    const Descriptor folder(openat(place.Folder(), ".", O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    if (folder < 0 || fsync(folder) != 0)
        Fail(path);
}

void Files::AppendLine(const Path& path, std::string_view line)
{
    const Place place(path, Place::Use::Write);
    const OpenFile file(place, place.Name, O_RDWR | O_CREAT | O_APPEND | O_NOFOLLOW);
    const auto size = file.Size();
    // An empty file counts as one whose last line is complete. After "a" without a line break, the
    // line "b" is written as "\nb\n".
    char last = '\n';
    if (size > 0)
        file.Read(&last, 1, size - 1);

    std::string piece;
    piece.reserve(line.size() + 2);
    if (last != '\n')
        piece += '\n';
    (piece += line) += '\n';
    // Write puts a new file under this name, and the other names keep the old one.
    if (file.HasOtherNames()) // as snapshots give it, which must stay as they are
        Write(path, Read(path) + piece);
    else
        file.Write(piece);
}

void Files::Sync(const Path& path)
{
    const Place place(path, Place::Use::Read);
    // fsync concerns the file, not the descriptor that wrote it, so opening it for reading is
    // enough.
    OpenToRead(place).Sync();
}

void Files::Copy(const Path& from, const Path& to, Existing existing)
{
    if (existing == Existing::Refuse && Exists(to))
        errno = EEXIST, Fail(to);
    // The whole content passes through memory, and the limit of Read holds here too.
    Write(to, Read(from));
    fs::last_write_time(to, fs::last_write_time(from));
}

void Files::Delete(const Path& path) { fs::remove_all(path); }

void Files::MakeFolder(const Path& path)
{
    // "maps" becomes "maps/", whose parent is "maps" itself, so the last folder is also one of the
    // steps.
    const Path inside = path / "";
    // Makes the folders down to the root, where links may be followed; the Place makes those below
    // it.
    fs::create_directories(Place::RootOf(inside, Place::Use::MakeFolders));
    Place(inside, Place::Use::MakeFolders);
}
