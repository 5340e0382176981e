#include "engine/core/Log.h"

#include <cstdio>
#include <mutex>

namespace
{
std::mutex _lock; // threads that save or load write too
std::function<void(LogLevel, std::string_view)> _listener;
LogLevel _least = LogLevel::Info;

// A line may quote a file of somebody else's, and terminals obey what stands between the letters.
std::string WithoutOrders(std::string_view line)
{
    std::string clean(line);
    for (std::size_t i = 0; i < clean.size(); ++i)
    {
        const auto byte = static_cast<unsigned char>(clean[i]);
        const auto next = static_cast<unsigned char>(i + 1 < clean.size() ? clean[i + 1] : 0);
        if ((byte < ' ' && byte != '\n' && byte != '\t') || byte == 0x7F)
            clean[i] = '?';
        else if (byte == 0xC2 && next >= 0x80 && next < 0xA0) // the same orders as one letter
            clean[i] = clean[i + 1] = '?';
    }
    return clean;
}
} // namespace

void HushLog(LogLevel least)
{
    std::lock_guard guard(_lock);
    _least = least;
}

void ListenToLog(std::function<void(LogLevel, std::string_view)> listener)
{
    std::lock_guard guard(_lock);
    _listener = std::move(listener);
}

void WriteLog(LogLevel level, std::string_view line)
{
    static constexpr const char* Signs[] = {"", "warning: ", "error: "};
    std::lock_guard guard(_lock);
    if (level >= _least)
        std::fprintf(stderr, "%s%s\n", Signs[static_cast<int>(level)], WithoutOrders(line).c_str());
    if (_listener)
        _listener(level, line);
}
