#include "engine/storage/SaveFile.h"

#include "engine/core/Log.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"
#include "engine/storage/SaveImage.h"

#include <future>
#include <map>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <sys/stat.h>
#include <tuple>

namespace
{
using Texts = SaveFile::Texts;

// Tells whether a file is still the one that was written.
using Stamp = std::tuple<ino_t, off_t, time_t, long>;

std::optional<Stamp> StampOf(const Files::Path& path)
{
    struct stat status;
    if (stat(path.c_str(), &status) != 0)
        return std::nullopt;
    return Stamp{status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

struct Slot
{
    // Shared by both threads, under the lock.
    Texts Changed; // handed over, and not yet taken up
    bool IsQueued = false;

    // The writer's own, and the frame's while the writer rests.
    Texts Unsaved; // taken up, and not yet in the file
    Texts Whole;   // what the file held when it was last written
    std::optional<Stamp> Written;
};

std::mutex _lock;
std::string _problem;
std::map<Files::Path, Slot> _slots; // entered and left by the game's own thread only
std::shared_future<SaveImage::Key> _key;
bool _isEncrypted = true;

const SaveImage::Key& CurrentKey()
{
    if (!_key.valid())
        throw std::runtime_error("no password was set");
    return _key.get();
}

Texts ReadFile(const Files::Path& path)
{
    const std::string image = Files::Read(path);
    try
    {
        return SaveImage::Open(image, CurrentKey());
    }
    catch (const std::runtime_error& error)
    {
        throw std::runtime_error(path.filename().string() + " " + error.what());
    }
}

// Another program, or the player by hand, may have put another file in place of the last one, and
// that one counts. One that was lost or damaged since is made good again.
void TakeUpFile(const Files::Path& path, Slot& slot)
{
    const auto found = StampOf(path);
    if (found == slot.Written)
        return;
    try
    {
        if (found)
            slot.Whole = ReadFile(path);
    }
    catch (const std::exception& error)
    {
        if (!slot.Written)
            throw;
        LogWarning("[SaveFile] {}; it is written anew", error.what());
    }
}

void WriteSlot(const Files::Path& path, Slot& slot)
{
    {
        std::lock_guard guard(_lock);
        slot.IsQueued = false;
        for (auto& [name, text] : slot.Changed)
            slot.Unsaved[name] = std::move(text);
        slot.Changed.Clear();
    }
    std::string problem;
    try
    {
        TakeUpFile(path, slot);
        for (const auto& [name, text] : slot.Unsaved)
            slot.Whole[name] = text;
        Files::Write(path, SaveImage::Seal(slot.Whole, _isEncrypted ? &CurrentKey() : nullptr));
        slot.Written = StampOf(path);
        slot.Unsaved.Clear();
    }
    catch (const std::exception& error)
    {
        problem = error.what();
        LogError("[SaveFile] not saved, the former state stays: {}", problem);
    }
    std::lock_guard guard(_lock);
    _problem = problem;
}

void Queue(const Files::Path& path, Slot& slot)
{
    if (!std::exchange(slot.IsQueued, true))
        FileWriter::Run([path, &slot] { WriteSlot(path, slot); });
}

// What a full disk keeps from a file.
const Slot* Waiting(const Files::Path& path)
{
    const auto slot = _slots.find(path);
    return slot != _slots.end() && slot->second.Unsaved.Size() > 0 ? &slot->second : nullptr;
}

void Forget(const Files::Path& path)
{
    FileWriter::Wait();
    _slots.erase(path);
}
} // namespace

bool SaveFile::Exists() const
{
    FileWriter::Wait();
    return Files::Exists(_path) || Waiting(_path);
}

Texts SaveFile::ReadAll() const
{
    FileWriter::Wait();
    const Slot* waiting = Waiting(_path);
    if (waiting && !Files::Exists(_path))
        return waiting->Whole;
    Texts texts = ReadFile(_path);
    if (waiting)
        for (const auto& [name, text] : waiting->Unsaved)
            texts[name] = text;
    return texts;
}

void SaveFile::Write(std::vector<std::pair<std::string, std::string>> changed) const
{
    Slot& slot = _slots[_path];
    std::lock_guard guard(_lock);
    for (auto& [name, text] : changed)
        slot.Changed[name] = std::move(text);
    Queue(_path, slot);
}

void SaveFile::CopyTo(const SaveFile& other) const
{
    Forget(other._path);
    Files::Copy(_path, other._path);
}

void SaveFile::Delete() const
{
    Forget(_path);
    Files::Delete(_path);
}

void SaveFile::SetPassword(std::string password)
{
    FileWriter::Wait();
    _key = std::async(std::launch::async, SaveImage::KeyOf, std::move(password));
}

void SaveFile::SetEncryption(bool isEnabled)
{
    FileWriter::Wait();
    _isEncrypted = isEnabled;
}

bool SaveFile::Flush()
{
    FileWriter::Wait();
    const auto hasUnsaved = [] {
        bool has = false;
        for (auto& [path, slot] : _slots)
            has |= slot.Unsaved.Size() > 0;
        return has;
    };
    if (!hasUnsaved())
        return true;
    for (auto& [path, slot] : _slots)
        if (slot.Unsaved.Size() > 0)
        {
            std::lock_guard guard(_lock);
            Queue(path, slot);
        }
    FileWriter::Wait();
    return !hasUnsaved();
}

std::string SaveFile::Problem()
{
    std::lock_guard guard(_lock);
    return _problem;
}
