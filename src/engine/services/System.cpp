/*
 * Asks the desktop for its language, keeps an identifier for the device, and hands web addresses
 * and folders to xdg-open. Both public openers check their argument first and then go through the
 * one static Open, which starts the program and doesn't wait for it to end.
 */
#include "engine/services/System.h"

#include "engine/core/Log.h"
#include "engine/storage/Preferences.h"

#include <cstdlib>
#include <cstring>
#include <random>
#include <spawn.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

// Without a shell: the target is one argument, whatever it holds.
static bool Open(const std::string& target)
{
    const char* arguments[] = {"xdg-open", target.c_str(), nullptr};
    pid_t program = 0;
    // posix_spawnp returns the error number itself, so strerror gets this value and not errno.
    if (int error = posix_spawnp(&program, arguments[0], nullptr, nullptr,
                                 const_cast<char**>(arguments), environ))
    {
        LogWarning("[System] {} cannot be shown: {}", target, std::strerror(error));
        return false;
    }
    // A program that has ended stays in the process table until someone waits for it. The thread
    // does so, and the caller goes on at once; true only means that the program was started.
    std::thread([program] { waitpid(program, nullptr, 0); }).detach();
    return true;
}

std::string System::Language()
{
    // LC_ALL outranks the others, so it is asked first. An empty variable counts as unset.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"})
        if (const char* value = std::getenv(name); value && *value)
        {
            // "de_DE.UTF-8" is cut at the dot and "de_DE@euro" at the at sign; both give "de_DE".
            const std::string language(value, std::strcspn(value, ".@"));
            return language == "C" || language == "POSIX" ? "en" : language;
        }
    return "en";
}

std::string System::DeviceIdentifier()
{
    if (!Preferences::Has("DeviceIdentifier"))
        Preferences::Set("DeviceIdentifier", NewUuid());
    return Preferences::Text("DeviceIdentifier");
}

std::string System::NewUuid()
{
    std::random_device random;
    std::uint32_t parts[4];
    for (auto& part : parts)
        part = random();
    // These two masks set the version and the variant of a random UUID: the third group begins
    // with 4, the fourth with 8, 9, a or b.
    parts[1] = (parts[1] & 0xFFFF0FFF) | 0x4000; // made by chance
    parts[2] = (parts[2] & 0x3FFFFFFF) | 0x80000000;
    return fmt::format("{:08x}-{:04x}-{:04x}-{:04x}-{:04x}{:08x}", parts[0], parts[1] >> 16,
                       parts[1] & 0xFFFF, parts[2] >> 16, parts[2] & 0xFFFF, parts[3]);
}

bool System::OpenAddress(const std::string& address)
{
    if (address.starts_with("https://") || address.starts_with("http://"))
        return Open(address);
    if (!address.empty())
        LogWarning("[System] '{}' is no web address", address);
    return false;
}

bool System::OpenFolder(const std::filesystem::path& folder)
{
    // An absolute path begins with a slash, so xdg-open can't take a folder named "-x" for an
    // option.
    return std::filesystem::is_directory(folder) &&
           Open(std::filesystem::absolute(folder).string());
}
