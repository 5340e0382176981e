// Texts with numbered gaps, filled the way the player's language writes numbers:
//     Format("{0} costs {1:#,0} gold", name, price)
#pragma once

#include "engine/core/Enum.h"

#include <concepts>
#include <cstdint>
#include <ctime>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

// What goes into a gap: a number, a text or the name of a value. Texts are only looked at.
class FormatArgument
{
public:
    FormatArgument(std::integral auto value) : _type(Type::Whole), _whole(value) {}
    FormatArgument(float value) : _type(Type::Single), _real(value) {}
    FormatArgument(double value) : _type(Type::Real), _real(value) {}
    FormatArgument(std::string_view text) : _type(Type::Text), _text(text) {}
    FormatArgument(const std::string& text) : FormatArgument(std::string_view(text)) {}
    FormatArgument(const char* text) : FormatArgument(std::string_view(text)) {}
    FormatArgument(IsEnumeration auto value) : FormatArgument(NameOf(value)) {}

    bool IsText() const { return _type == Type::Text; }
    bool IsWhole() const { return _type == Type::Whole; }
    std::string_view Text() const { return _text; }
    std::string Digits() const; // "-1234.5", the shortest that mean this number
    double Number() const { return _type == Type::Whole ? static_cast<double>(_whole) : _real; }

private:
    enum class Type { Whole, Single, Real, Text } _type;
    union
    {
        std::int64_t _whole;
        double _real;
        std::string_view _text;
    };
};

// A gap is {number}, {number,width} or {number:picture}; a negative width fills up on the right,
// and doubled braces stand for one. "{0} {0|wave|waves}" chooses the form that goes with a number;
// where a language has fewer forms than another, the last one serves for the rest. A text with a
// wrong gap stands as it is, and the log tells so once. Whole numbers take the usual picture where
// their gap has none.
std::string Format(std::string_view text, std::span<const FormatArgument> arguments,
                   std::string_view usual = {});
template <std::convertible_to<FormatArgument>... Args>
std::string Format(std::string_view text, const Args&... arguments)
{
    std::initializer_list<FormatArgument> all = {FormatArgument(arguments)...};
    return Format(text, std::span(all.begin(), all.size()));
}

// Pictures of numbers are D, F and N with a count of digits (D3, F1, n0), or drawn with 0 for a
// digit, # for a digit that may be missing, and "," for groups: "0.#", "#,##0.0". With "%" behind
// it, a share is written in hundredths. Halves are rounded away from zero, as one reads the digits.
// Throws std::invalid_argument at another picture.
std::string FormatNumber(FormatArgument number, std::string_view picture);

// Pictures of times: yyyy MM dd, HH or hh with tt, mm ss. All else stands as it is.
std::string FormatTime(const std::tm& time, std::string_view picture);
