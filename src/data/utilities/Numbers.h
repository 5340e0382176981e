// How the rules round, and how numbers are shown and typed.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

// To the nearest whole number, halves to the even one; what is out of range ends at its edge.
int Round(double value);

// Cuts to 1, 2 or 3 decimals, except that what nearly reaches the next step goes there: to one
// decimal, 0.29 is 0.2 and 0.299 is 0.3. For other counts of decimals the value stays.
float Truncate(float value, int decimals);

std::string FloatToFormattedString(float value);      // "1,234.6", and "0" for nothing
std::string IntToFormattedString(std::int64_t value); // "1,234"
std::string SecondsText(float seconds, std::string_view picture = "F1"); // "0.9 s"

// The whole number in a text that a player typed or another language wrote, with its groups; 0 if
// there is none.
int ParseLocalizedNumber(std::string_view text);
