#include "engine/core/Log.h"

#include <cstdio>
#include <mutex>

namespace
{
std::mutex _lock; // threads that save or load write too
std::function<void(LogLevel, std::string_view)> _listener;
LogLevel _least = LogLevel::Info;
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
        std::fprintf(stderr, "%s%.*s\n", Signs[static_cast<int>(level)],
                     static_cast<int>(line.size()), line.data());
    if (_listener)
        _listener(level, line);
}
