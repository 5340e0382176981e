#include "engine/core/Format.h"

#include "engine/core/Culture.h"
#include "engine/core/Log.h"
#include "engine/core/Utf8.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <optional>
#include <set>
#include <stdexcept>

namespace
{
struct Picture
{
    std::string_view Before, After;                  // what stands around the number
    std::size_t LeastWhole = 1;                      // digits before the point
    std::size_t LeastFraction = 0, MostFraction = 0; // digits behind it
    bool HasGroups = false;
};

bool ReadWhole(std::string_view& text, int& number)
{
    auto read = std::from_chars(text.data(), text.data() + text.size(), number);
    text.remove_prefix(read.ptr - text.data());
    return read.ec == std::errc{};
}

// D3, F1, N0 and the like.
bool ReadLetter(std::string_view text, Picture& picture)
{
    const char letter = static_cast<char>(text.front() & ~('a' - 'A'));
    if (letter != 'D' && letter != 'F' && letter != 'N')
        return false;
    text.remove_prefix(1);
    int digits = letter == 'D' ? 1 : 2;
    if (!text.empty() && (!ReadWhole(text, digits) || !text.empty() || digits < 0 || digits > 99))
        return false;
    if (letter == 'D')
        picture.LeastWhole = digits;
    else
        picture.LeastFraction = picture.MostFraction = digits;
    picture.HasGroups = letter == 'N';
    return true;
}

Picture ReadPicture(std::string_view text)
{
    Picture picture;
    if (text.empty() || ReadLetter(text, picture))
        return picture;

    const auto begin = std::min(text.find_first_of("0#"), text.size());
    const auto end = text.find_last_of("0#") + 1;
    const auto drawn = end > begin ? text.substr(begin, end - begin) : std::string_view{};
    if (drawn.empty() || drawn.find_first_not_of("0#,.") != drawn.npos)
        throw std::invalid_argument(fmt::format("there is no number like '{}'", text));

    const auto point = std::min(drawn.find('.'), drawn.size());
    const auto whole = drawn.substr(0, point);
    const auto fraction = drawn.substr(std::min(point + 1, drawn.size()));
    const auto firstZero = std::min(whole.find('0'), whole.size());
    picture.Before = text.substr(0, begin);
    picture.After = text.substr(end);
    picture.HasGroups = whole.find(',') != whole.npos;
    picture.LeastWhole = std::count_if(whole.begin() + firstZero, whole.end(),
                                       [](char sign) { return sign != ','; });
    picture.LeastFraction = fraction.find_last_of('0') + 1;
    picture.MostFraction = fraction.size();
    return picture;
}

// Halves go away from zero.
void Round(std::string& whole, std::string& fraction, std::size_t places)
{
    if (fraction.size() <= places)
        return;
    const bool goesUp = fraction[places] >= '5';
    std::string digits = '0' + whole + fraction.substr(0, places);
    if (goesUp)
    {
        auto last = digits.rbegin();
        for (; *last == '9'; ++last)
            *last = '0';
        ++*last;
    }
    whole = digits.substr(0, digits.size() - places);
    fraction = digits.substr(digits.size() - places);
}

// The last number that a written text tells: 3 of "2 › ^C9FE56EFF3^R".
std::optional<double> NumberIn(std::string_view text)
{
    constexpr std::string_view Digits = "0123456789";
    constexpr std::size_t ColorLength = 10; // ^C and four bytes
    const Culture& culture = Culture::Current();
    std::string number;
    for (std::size_t i = 0; i < text.size(); ++i)
        if (text.substr(i).starts_with("^C"))
            i += ColorLength - 1;
        else if (Digits.find(text[i]) != Digits.npos)
        {
            number.clear();
            for (; i < text.size(); ++i)
                if (const std::string_view rest = text.substr(i);
                    Digits.find(rest[0]) != Digits.npos)
                    number += rest[0];
                else if (rest.starts_with(culture.DecimalSign))
                    number += '.';
                else if (rest.starts_with(culture.GroupSign))
                    i += culture.GroupSign.size() - 1;
                else
                    break;
            --i;
        }
    double read = 0;
    const auto result = std::from_chars(number.data(), number.data() + number.size(), read);
    return result.ec == std::errc{} ? std::optional(read) : std::nullopt;
}

// Whoever counts 1.004 shows 1.
std::string_view ChooseForm(std::string_view forms, const FormatArgument& argument)
{
    constexpr double Shown = 100;
    const Culture& culture = Culture::Current();
    const auto number = argument.IsText() ? NumberIn(argument.Text())
                                          : std::round(argument.Number() * Shown) / Shown;
    std::size_t form =
        number && !culture.HasEndings()
            ? culture.FormFor(*number)
            : culture.FormBehind(argument.IsText() ? argument.Text() : argument.Digits(),
                                 forms.substr(0, forms.find('|')));
    for (std::size_t next; form > 0 && (next = forms.find('|')) != forms.npos; --form)
        forms.remove_prefix(next + 1);
    return forms.substr(0, forms.find('|'));
}

std::string FillGap(std::string_view gap, std::span<const FormatArgument> arguments,
                    std::string_view usual)
{
    int number = 0, width = 0;
    if (!ReadWhole(gap, number) || number < 0 || number >= static_cast<int>(arguments.size()))
        throw std::invalid_argument("nothing belongs there");
    if (gap.starts_with('|'))
        return std::string(ChooseForm(gap.substr(1), arguments[number]));
    if (gap.starts_with(','))
    {
        gap.remove_prefix(std::min(gap.find_first_not_of(' ', 1), gap.size()));
        if (!ReadWhole(gap, width) || std::abs(width) > 999)
            throw std::invalid_argument("the width is no number");
    }
    if (!gap.empty() && gap.front() != ':')
        throw std::invalid_argument("it goes on strangely");

    const FormatArgument& argument = arguments[number];
    const std::string_view picture = !gap.empty() ? gap.substr(1) : argument.IsWhole() ? usual : "";
    std::string filled =
        argument.IsText() ? std::string(argument.Text()) : FormatNumber(argument, picture);
    const std::size_t length = CountCharacters(filled), wanted = std::abs(width);
    if (length < wanted)
        filled.insert(width > 0 ? 0 : filled.size(), wanted - length, ' ');
    return filled;
}

std::string Fill(std::string_view text, std::span<const FormatArgument> arguments,
                 std::string_view usual)
{
    std::string filled;
    while (!text.empty())
    {
        const auto brace = std::min(text.find_first_of("{}"), text.size());
        filled += text.substr(0, brace);
        text.remove_prefix(brace);
        if (text.empty())
            break;
        if (text.size() > 1 && text[1] == text[0])
        {
            filled += text[0];
            text.remove_prefix(2);
            continue;
        }
        const auto end = text.find('}');
        if (text[0] == '}' || end == text.npos)
            throw std::invalid_argument("a brace stands alone");
        filled += FillGap(text.substr(1, end - 1), arguments, usual);
        text.remove_prefix(end + 1);
    }
    return filled;
}
} // namespace

std::string FormatArgument::Digits() const
{
    char digits[400];
    auto written = _type == Type::Whole ? std::to_chars(digits, std::end(digits), _whole)
                   : _type == Type::Single
                       ? std::to_chars(digits, std::end(digits), static_cast<float>(_real),
                                       std::chars_format::fixed)
                       : std::to_chars(digits, std::end(digits), _real, std::chars_format::fixed);
    return {digits, written.ptr};
}

std::string FormatNumber(FormatArgument number, std::string_view text)
{
    const Picture picture = ReadPicture(text);
    std::string whole = number.Digits(), fraction;
    const bool isNegative = whole.front() == '-';
    whole.erase(0, isNegative);
    if (whole.front() < '0' || whole.front() > '9')
        return isNegative ? '-' + whole : whole; // endless, or no number at all
    if (auto point = whole.find('.'); point != whole.npos)
    {
        fraction = whole.substr(point + 1);
        whole.resize(point);
    }

    if (picture.After.starts_with('%'))
    {
        fraction.resize(std::max<std::size_t>(fraction.size(), 2), '0');
        whole += fraction.substr(0, 2);
        fraction.erase(0, 2);
    }
    if (!text.empty())
        Round(whole, fraction, picture.MostFraction);
    fraction.resize(std::max(fraction.find_last_not_of('0') + 1, picture.LeastFraction), '0');
    whole.erase(0, std::min(whole.find_first_not_of('0'), whole.size()));
    if (whole.size() < picture.LeastWhole)
        whole.insert(0, picture.LeastWhole - whole.size(), '0');

    const bool isZero = (whole + fraction).find_first_not_of('0') == whole.npos;
    const Culture& culture = Culture::Current();
    if (picture.HasGroups)
        for (auto place = static_cast<int>(whole.size()) - 3; place > 0; place -= 3)
            whole.insert(place, culture.GroupSign);
    if (!fraction.empty())
        whole.append(culture.DecimalSign) += fraction;
    const std::string sign(isNegative && !isZero ? "-" : "");
    std::string written = (sign + whole).insert(sign.size(), picture.Before);
    if (picture.After.starts_with('%'))
        written.append(culture.PercentSign) += picture.After.substr(1);
    else
        written += picture.After;
    return written;
}

std::string Format(std::string_view text, std::span<const FormatArgument> arguments,
                   std::string_view usual)
{
    try
    {
        return Fill(text, arguments, usual);
    }
    catch (const std::invalid_argument& error)
    {
        static std::set<std::string, std::less<>> told;
        if (told.emplace(text).second)
            LogWarning("[Format] '{}' has a wrong gap: {}", text, error.what());
        return std::string(text);
    }
}

std::string FormatTime(const std::tm& time, std::string_view picture)
{
    const Culture& culture = Culture::Current();
    std::string written;
    while (!picture.empty())
    {
        const char sign = picture.front();
        const auto length = std::min(picture.find_first_not_of(sign), picture.size());
        picture.remove_prefix(length);
        if (sign == 'y')
            written += fmt::format("{:0{}}", time.tm_year + 1900, length);
        else if (sign == 'M')
            written += fmt::format("{:0{}}", time.tm_mon + 1, length);
        else if (sign == 'd')
            written += fmt::format("{:0{}}", time.tm_mday, length);
        else if (sign == 'H')
            written += fmt::format("{:0{}}", time.tm_hour, length);
        else if (sign == 'h')
            written += fmt::format("{:0{}}", (time.tm_hour + 11) % 12 + 1, length);
        else if (sign == 'm')
            written += fmt::format("{:0{}}", time.tm_min, length);
        else if (sign == 's')
            written += fmt::format("{:0{}}", time.tm_sec, length);
        else if (sign == 't')
            written += time.tm_hour < 12 ? culture.Morning : culture.Afternoon;
        else
            written.append(length, sign);
    }
    return written;
}
