// A moment, as saves keep it: in steps of 100 nanoseconds since the year 1, or written out as
// "2024-05-31T18:20:05.25Z", also with a blank in its middle.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

class Json;
class JsonWriter;
class Reading;

struct UtcTime
{
    std::int64_t Ticks = 0;

    static constexpr std::int64_t TicksPerSecond = 10'000'000;
    static UtcTime Now();
    float SecondsSince(UtcTime other) const;
    std::string Text() const;
    std::string LocalText() const; // "2024-05-31 20:20", where the player lives; empty: the year 1
    static UtcTime Parse(std::string_view text); // the year 1 for what is no time
};
void Read(const Json& json, UtcTime& time, Reading& reading);
void Write(UtcTime time, JsonWriter& json);
