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

namespace fs = std::filesystem;

namespace
{
fs::path _persistentFolder;

[[noreturn]] void Fail(const fs::path& path)
{
    throw std::system_error(errno, std::generic_category(), path.string());
}

// A file that is open as long as this lives.
class OpenFile
{
public:
    OpenFile(const fs::path& path, int flags)
        : _path(path), _number(open(path.c_str(), flags | O_CLOEXEC, 0644))
    {
        if (_number < 0)
            Fail(path);
    }
    OpenFile(const OpenFile&) = delete;
    ~OpenFile() { close(_number); }

    std::size_t Size() const
    {
        struct stat status;
        if (fstat(_number, &status) != 0)
            Fail(_path);
        return static_cast<std::size_t>(status.st_size);
    }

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
            content.remove_prefix(static_cast<std::size_t>(std::max<ssize_t>(count, 0)));
        }
    }

    void Empty() const
    {
        if (Size() > 0 && ftruncate(_number, 0) != 0)
            Fail(_path);
    }

    // Waits until no other program writes it. False: it no longer has this name.
    bool LockOwn(const fs::path& path) const
    {
        flock(_number, LOCK_EX); // few file systems can't, and there one has to be careful oneself
        struct stat own, named;
        return fstat(_number, &own) == 0 && stat(path.c_str(), &named) == 0 &&
               own.st_ino == named.st_ino && own.st_dev == named.st_dev;
    }

    void Sync() const
    {
        if (fsync(_number) != 0)
            Fail(_path);
    }

private:
    const fs::path& _path;
    int _number;
};

fs::path FolderOf(const fs::path& path)
{
    return path.has_parent_path() ? path.parent_path() : ".";
}

fs::path FindPersistentFolder()
{
    const char* data = std::getenv("XDG_DATA_HOME");
    const char* home = std::getenv("HOME");
    std::string name = GameName;
    std::transform(name.begin(), name.end(), name.begin(),
                   [](unsigned char letter) { return std::tolower(letter); });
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
    _persistentFolder = std::move(folder);
    MakeFolder(_persistentFolder);
}

bool Files::Exists(const Path& path)
{
    std::error_code error;
    return fs::exists(path, error);
}

std::chrono::system_clock::time_point Files::LastWrite(const Path& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        Fail(path);
    return std::chrono::system_clock::from_time_t(status.st_mtime);
}

std::vector<fs::path> Files::List(const Path& folder, const std::string& pattern)
{
    std::vector<Path> found;
    std::error_code error;
    for (const auto& entry : fs::directory_iterator(folder, error))
        if (entry.is_regular_file(error) &&
            fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0)
            found.push_back(entry.path());
    std::sort(found.begin(), found.end());
    return found;
}

std::string Files::Read(const Path& path)
{
    const OpenFile file(path, O_RDONLY);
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
        rest.remove_prefix(std::min(end + 1, rest.size()));
    }
    return lines;
}

void Files::Write(const Path& path, std::string_view content)
{
    const Path beside = path.string() + ".new";
    for (bool isWritten = false; !isWritten;)
    {
        const OpenFile file(beside, O_WRONLY | O_CREAT);
        if (!file.LockOwn(beside)) // another game was writing it, and has just renamed it
            continue;
        try
        {
            file.Empty();
            file.Write(content);
            file.Sync(); // else the new name could reach the disk before the content
            if (rename(beside.c_str(), path.c_str()) != 0)
                Fail(path);
            isWritten = true;
        }
        catch (...)
        {
            unlink(beside.c_str());
            throw;
        }
    }
    Sync(FolderOf(path));
}

void Files::AppendLine(const Path& path, std::string_view line)
{
    const OpenFile file(path, O_RDWR | O_CREAT | O_APPEND);
    const auto size = file.Size();
    char last = '\n';
    if (size > 0)
        file.Read(&last, 1, size - 1);

    std::string piece;
    piece.reserve(line.size() + 2);
    if (last != '\n')
        piece += '\n';
    (piece += line) += '\n';
    file.Write(piece);
}

void Files::Sync(const Path& path) { OpenFile(path, O_RDONLY).Sync(); }

void Files::Copy(const Path& from, const Path& to, Existing existing)
{
    if (existing == Existing::Refuse && Exists(to))
        errno = EEXIST, Fail(to);
    if (fs::is_directory(from))
    {
        // Listed first, in case the copy lies inside.
        const std::vector<fs::directory_entry> entries(fs::directory_iterator(from), {});
        MakeFolder(to);
        for (const auto& entry : entries)
            Copy(entry.path(), to / entry.path().filename());
        return;
    }
    Write(to, Read(from));
    fs::last_write_time(to, fs::last_write_time(from));
}

void Files::Delete(const Path& path) { fs::remove_all(path); }

void Files::MakeFolder(const Path& path) { fs::create_directories(path); }
