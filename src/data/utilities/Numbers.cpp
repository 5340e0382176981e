/*
 * Rounds and cuts numbers for the rules, turns them into text, and reads them back from text.
 * Reading goes from strict to lenient: the current culture, then all others, then the bare digits.
 */
#include "data/utilities/Numbers.h"

#include "data/texts/TextManager.h"
#include "engine/core/Culture.h"
#include "engine/core/Format.h"
#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <cmath>

namespace
{
// Digits with group signs between them, and nothing else.
std::optional<int> ParseGroups(std::string_view text, const Culture& culture)
{
    if (text.starts_with(culture.GroupSign))
        return {};
    std::string digits;
    while (!text.empty())
    {
        // The size of a group is not checked: where the comma is the group sign, "1,2" reads as
        // 12.
        if (text.starts_with(culture.GroupSign))
            text.remove_prefix(culture.GroupSign.size());
        else if (text.front() >= '0' && text.front() <= '9')
            digits += text.front(), text.remove_prefix(1);
        else
            return {};
    }
    return ParseNumber<int>(digits);
}
} // namespace

int Round(double value)
{
    if (std::isnan(value))
        return 0;
    // Clamped while still a double, since casting an out-of-range value to int is undefined.
    return static_cast<int>(std::clamp<double>(std::nearbyint(value), INT32_MIN, INT32_MAX));
}

float Truncate(float value, int decimals)
{
    if (decimals < 1 || decimals > 3)
        return value;
    constexpr float Factors[] = {10, 100, 1000}, Steps[] = {0.1f, 0.01f, 0.001f};
    // The nudge points away from zero, so -0.299 to one decimal becomes -3.04 steps and ends at
    // -0.3.
    const float steps = value * Factors[decimals - 1] + (value < 0 ? -0.05f : 0.05f);
    // Written as a negation so that NaN, too, returns unchanged before the cast to int.
    if (!(std::abs(steps) < 2147483648.f))
        return value;
    return static_cast<float>(static_cast<int>(steps)) * Steps[decimals - 1];
}

std::string FloatToFormattedString(float value)
{
    return value == 0 ? "0" : FormatNumber(value, "#,##0.0");
}

std::string IntToFormattedString(std::int64_t value) { return FormatNumber(value, "#,0"); }

std::string SecondsText(float seconds, std::string_view picture)
{
    return TextManager::Format("@Seconds", FormatNumber(seconds, picture));
}

int ParseLocalizedNumber(std::string_view text)
{
    constexpr std::string_view Blanks = " \t\r\n\v\f";
    // A text of blanks alone has no first non-blank; the minimum then removes all of it.
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(Blanks) + 1);

    if (auto number = ParseGroups(text, Culture::Current()))
        return *number;
    for (const Culture& culture : Culture::All())
        if (auto number = ParseGroups(text, culture))
            return *number;
    // Last resort: "12 pcs" gives 12.
    std::string digits(text);
    std::erase_if(digits, [](char sign) { return sign < '0' || sign > '9'; });
    return ParseNumber<int>(digits).value_or(0);
}
