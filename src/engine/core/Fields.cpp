#include "engine/core/Fields.h"

#include "engine/core/ParseNumber.h"

#include <algorithm>
#include <fmt/ranges.h>
#include <numeric>
#include <strings.h>

namespace
{
// How many letters differ between two names.
std::size_t Distance(std::string_view one, std::string_view other)
{
    std::vector<std::size_t> row(other.size() + 1);
    std::iota(row.begin(), row.end(), 0);
    for (std::size_t i = 0; i < one.size(); ++i)
    {
        std::size_t diagonal = std::exchange(row[0], i + 1);
        for (std::size_t j = 0; j < other.size(); ++j)
        {
            auto replaced = diagonal + (one[i] != other[j]);
            diagonal = row[j + 1];
            row[j + 1] = std::min({replaced, diagonal + 1, row[j] + 1});
        }
    }
    return row.back();
}
bool AreAlikeButForCase(std::string_view one, std::string_view other)
{
    return one.size() == other.size() && strncasecmp(one.data(), other.data(), one.size()) == 0;
}
// A file may give anything as a name.
std::string_view Shortened(std::string_view name)
{
    constexpr std::size_t Most = 60; // bytes
    std::size_t length = std::min(name.size(), Most);
    while (length < name.size() && length > 0 && (name[length] & 0xC0) == 0x80)
        --length; // not in the middle of a letter
    return name.substr(0, length);
}

constexpr std::size_t MostErrors = 100; // nobody reads more, and a bad file has millions
} // namespace

// ------------------------------------------------------------------------------------- reading

Reading::Step::Step(Reading& reading, std::string_view name)
    : _path(reading._path), _length(_path.size())
{
    (_path += _path.empty() ? "" : "/") += Shortened(name);
    std::replace(_path.begin() + static_cast<std::ptrdiff_t>(_length), _path.end(), '\n', ' ');
}

Reading::Step::Step(Reading& reading, int number) : Step(reading, std::to_string(number)) {}

void Reading::Fail(std::string_view reason)
{
    if (_errors.size() < MostErrors)
        _errors.push_back(_file + _path + (_path.empty() ? "" : ": ") + std::string(reason));
}

void Reading::FailUnknown(std::string_view what, std::string_view name,
                          const std::vector<std::string_view>& known)
{
    if (_errors.size() >= MostErrors)
        return;
    name = Shortened(name);
    std::string reason = "no such " + std::string(what);
    std::size_t nearest = 1 + name.size() / 3;
    std::string_view meant;
    for (auto candidate : known)
        if (auto distance = Distance(name, candidate); distance <= nearest)
            nearest = distance - !!distance, meant = candidate;
    if (!meant.empty())
        reason += "; did you mean '" + std::string(meant) + "'?";
    Fail(reason);
}

void Reading::ThrowErrors() const
{
    if (!_errors.empty())
        throw std::runtime_error(fmt::format("{}", fmt::join(_errors, "\n")));
}

bool Reading::Expect(const Json& json, Json::Type type)
{
    static constexpr const char* Names[] = {"null",   "true or false", "a whole number", "a number",
                                            "a text", "a list",        "a map"};
    if (json.Is(type))
        return true;
    if (IsStrict() || !json.Is(Json::Type::Null))
        Fail(std::string("must be ") + Names[static_cast<int>(type)]);
    return false;
}

Living* Copies::Of(const Living* original) const
{
    for (auto [from, to] : Pairs)
        if (from == original)
            return to;
    return nullptr;
}

// -------------------------------------------------------------------------------------- fields

Fields::Fields(void (*describe)(Fields&), void (*noteDefaults)(Fields&))
{
    describe(*this);
    noteDefaults(*this);
}

Fields::~Fields() = default;

Fields::Field& Fields::Add(std::string_view name, std::ptrdiff_t place, const MemberKind& kind)
{
    return _all[name] = {_inside + place, &kind};
}

// Whoever wrote a save or a reply may have written a name in another case.
const Fields::Field* Fields::Find(std::string_view name, const Reading& reading) const
{
    const Field* found = _all.Find(name);
    if (!found && !reading.IsStrict())
        for (const auto& [known, field] : _all)
            if (AreAlikeButForCase(known, name))
                return &field;
    return found;
}

void Fields::Read(const Json& json, void* record, Reading& reading) const
{
    if (!reading.Expect(json, Json::Type::Map))
        return;
    for (const Json& member : json)
    {
        auto name = member.Name();
        Reading::Step step(reading, name);
        bool appends = name.starts_with('+');
        name.remove_prefix(appends);

        const Field* field = Find(name, reading);
        if (field && field->IsRead)
        {
            reading.Appends = appends;
            field->Type->Read(member, static_cast<char*>(record) + field->Place, reading);
            if (std::exchange(reading.Appends, false))
                reading.Fail("only lists can be added to");
        }
        else if (!field && reading.IsStrict())
            reading.FailUnknown("member", name, _all.Keys());
    }
}

void Fields::Write(const void* record, JsonWriter& json) const
{
    json.BeginMap();
    for (const auto& [name, field] : _all)
    {
        auto before = json.Written().size();
        json.Name(name);
        auto begin = json.Written().size();
        field.Type->Write(static_cast<const char*>(record) + field.Place, json);
        if (field.IsLeftOutAtDefault && json.Written().substr(begin) == field.Default)
            json.TakeBack(before);
    }
    json.EndMap();
}

void Fields::Copy(const void* from, void* to, const Copies& copies) const
{
    for (const auto& [name, field] : _all)
        if (field.Type->Copy)
            field.Type->Copy(static_cast<const char*>(from) + field.Place,
                             static_cast<char*>(to) + field.Place, copies);
}

void Fields::NoteDefaults(const void* record)
{
    for (auto& [name, field] : _all)
        if (field.IsLeftOutAtDefault)
        {
            JsonWriter json;
            field.Type->Write(static_cast<const char*>(record) + field.Place, json);
            field.Default = json.Written();
        }
}

std::string_view Fields::NameAt(std::ptrdiff_t place) const
{
    for (const auto& [name, field] : _all)
        if (field.Place == place && field.IsRead)
            return name;
    return {};
}

// --------------------------------------------------------------------------------- known types

namespace
{
// A list of so many numbers.
template <std::size_t Count, class T>
bool ReadNumbers(const Json& json, T (&numbers)[Count], Reading& reading)
{
    if (!reading.Expect(json, Json::Type::List))
        return false;
    std::size_t count = 0;
    for (const Json& item : json)
    {
        if (count < Count)
            Read(item, numbers[count], reading);
        ++count;
    }
    if (count != Count)
        reading.Fail("must hold " + std::to_string(Count) + " numbers");
    return count == Count;
}
} // namespace

void Read(const Json& json, Vec2& value, Reading& reading)
{
    float parts[] = {value.X, value.Y};
    if (ReadNumbers(json, parts, reading))
        value = {parts[0], parts[1]};
}
void Write(Vec2 value, JsonWriter& json)
{
    json.BeginList();
    json.Real(value.X);
    json.Real(value.Y);
    json.EndList();
}

void Read(const Json& json, Cell& value, Reading& reading)
{
    int parts[] = {value.Column, value.Row};
    if (ReadNumbers(json, parts, reading))
        value = {parts[0], parts[1]};
}
void Write(Cell value, JsonWriter& json)
{
    json.BeginList();
    json.Whole(value.Column);
    json.Whole(value.Row);
    json.EndList();
}

void Read(const Json& json, Color& value, Reading& reading)
{
    if (json.Is(Json::Type::List))
    {
        float parts[] = {value.R, value.G, value.B, value.A};
        if (ReadNumbers(json, parts, reading))
            value = {parts[0], parts[1], parts[2], parts[3]};
        return;
    }
    if (!reading.Expect(json, Json::Type::Text))
        return;
    const std::string_view text = json.Text();
    const bool isColor = (text.size() == 7 || text.size() == 9) && text[0] == '#';
    const auto bytes = isColor ? ParseNumber<std::uint32_t>(text.substr(1), 16) : std::nullopt;
    if (bytes)
        value = Color::FromBytes(text.size() == 7 ? *bytes << 8 | 255 : *bytes);
    else
        reading.Fail("must be a colour, as #RRGGBB or #RRGGBBAA");
}
void Write(Color value, JsonWriter& json)
{
    const float parts[] = {value.R, value.G, value.B, value.A};
    if (Color::FromBytes(value.ToBytes()) == value)
    {
        json.Text(fmt::format("#{:08X}", value.ToBytes()));
        return;
    }
    json.BeginList();
    for (float part : parts)
        json.Real(part);
    json.EndList();
}

void Read(const Json& json, std::string& value, Reading& reading)
{
    if (reading.Empties(json))
        value.clear();
    if (reading.Expect(json, Json::Type::Text))
        value = json.Text();
}

std::optional<int> ReadNamed(std::string_view text, const EnumNames* names, Reading& reading)
{
    if (auto found = names ? names->Find(text) : std::nullopt)
        return found;
    if (names && !reading.IsStrict())
        for (auto name : names->All())
            if (AreAlikeButForCase(name, text))
                return names->Find(name);
    if (const auto number = ParseNumber<int>(text))
        return number;
    if (names && reading.UnknownName)
        return reading.UnknownName;
    names ? reading.FailUnknown("value", text, names->All())
          : reading.Fail("must be a whole number");
    return std::nullopt;
}

std::string WriteNamed(int value, const EnumNames* names)
{
    auto name = names ? names->Name(value) : std::string_view{};
    return name.empty() ? std::to_string(value) : std::string(name);
}
