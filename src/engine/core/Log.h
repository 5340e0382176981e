// What the developer and the curious player may read. One line for each event:
//     LogWarning("[Field] row {} is shorter than the others", row);
#pragma once

#include <fmt/format.h>

#include <functional>
#include <string_view>

enum class LogLevel { Info, Warning, Error };

// Lines go to the standard error stream, and to whoever listens (tests, the debug window).
void WriteLog(LogLevel level, std::string_view line);
void HushLog(LogLevel least); // what weighs less is told to listeners only
void ListenToLog(std::function<void(LogLevel, std::string_view)> listener); // none: nobody

template <class... Args> void LogInfo(fmt::format_string<Args...> format, Args&&... args)
{
    WriteLog(LogLevel::Info, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args> void LogWarning(fmt::format_string<Args...> format, Args&&... args)
{
    WriteLog(LogLevel::Warning, fmt::format(format, std::forward<Args>(args)...));
}
template <class... Args> void LogError(fmt::format_string<Args...> format, Args&&... args)
{
    WriteLog(LogLevel::Error, fmt::format(format, std::forward<Args>(args)...));
}
