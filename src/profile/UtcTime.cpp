/*
 * Turns a count of 100-nanosecond steps since the year 1 into text and back. Text and Parse are
 * the pair that Write and Read use for saves, while LocalText is for display. Unreadable text
 * becomes zero steps, which LocalText shows as nothing.
 */
#include "profile/UtcTime.h"

#include "engine/core/Format.h"
#include "engine/core/Json.h"

#include <chrono>
#include <cstdio>
#include <ctime>

using Steps = std::chrono::duration<std::int64_t, std::ratio<1, UtcTime::TicksPerSecond>>;

// Days are counted from the first one of the year 1.
static const auto Beginning = std::chrono::sys_days(std::chrono::January / 1 / 1);

UtcTime UtcTime::Now()
{
    // In nanoseconds, so many years would not fit.
    const auto now = std::chrono::floor<Steps>(std::chrono::system_clock::now());
    return {(now - Beginning).count()};
}

float UtcTime::SecondsSince(UtcTime other) const
{
    // The steps are subtracted as integers and only the difference is narrowed, since a float
    // can't tell two present-day counts a second apart.
    return static_cast<float>(static_cast<double>(Ticks - other.Ticks) / TicksPerSecond);
}

std::string UtcTime::Text() const
{
    const auto time = Beginning + Steps(Ticks);
    const auto day = std::chrono::floor<std::chrono::days>(time);
    const std::chrono::year_month_day date(day);
    const std::chrono::hh_mm_ss<Steps> clock(time - day);
    std::string text = Format("{0:D4}-{1:D2}-{2:D2}T{3:D2}:{4:D2}:{5:D2}", int(date.year()),
                              unsigned(date.month()), unsigned(date.day()), clock.hours().count(),
                              clock.minutes().count(), clock.seconds().count());
    if (const auto fraction = clock.subseconds().count())
    {
        text += Format(".{0:D7}", fraction);
        // Seven digits, less the zeros at the end: 2500000 steps give ".2500000", then ".25".
        text.erase(text.find_last_not_of('0') + 1);
    }
    return text + 'Z';
}

std::string UtcTime::LocalText() const
{
    if (Ticks <= 0)
        return {};
    const auto since1970 = Beginning + Steps(Ticks) - std::chrono::sys_days();
    const auto time =
        static_cast<std::time_t>(duration_cast<std::chrono::seconds>(since1970).count());
    char text[32];
    std::strftime(text, sizeof(text), "%Y-%m-%d %H:%M", std::localtime(&time));
    return text;
}

UtcTime UtcTime::Parse(std::string_view text)
{
    int year, month, day, hour, minute;
    double second;
    // The T or blank is skipped without being counted, so six values make a full match. A fraction
    // goes into the seconds, and a Z after them is ignored.
    if (std::sscanf(std::string(text).c_str(), "%d-%d-%d%*1[T ]%d:%d:%lf", &year, &month, &day,
                    &hour, &minute, &second) != 6)
        return {};
    using namespace std::chrono;
    const auto date = std::chrono::year(year) / month / day;
    if (!date.ok())
        return {};
    const auto time = sys_days(date) - Beginning + hours(hour) + minutes(minute);
    // The half rounds to the nearest step, as a decimal fraction may lie a hair below its whole
    // step.
    return {duration_cast<Steps>(time).count() +
            static_cast<std::int64_t>(second * TicksPerSecond + 0.5)};
}

void Read(const Json& json, UtcTime& time, Reading&) { time = UtcTime::Parse(json.Text()); }
void Write(UtcTime time, JsonWriter& json) { json.Text(time.Text()); }
