// The file is a diary: each change adds a line, and the last line about a key holds. So a change
// costs one short write, and an interrupted one costs only itself. Reading it makes it short again.
//     {"key":"VolumeBGM","real":0.5}
//     {"key":"Language","text":"de"}
//     {"key":"MuteSFX"}               is deleted
#include "engine/storage/Preferences.h"

#include "engine/core/Json.h"
#include "engine/core/Log.h"
#include "engine/core/OrderedMap.h"
#include "engine/storage/FileWriter.h"
#include "engine/storage/Files.h"

#include <utility>
#include <variant>

namespace
{
using Value = std::variant<int, float, std::string>;

Files::Path _name; // of the file whose values are known
Files::Path _file; // itself: the player may keep it elsewhere, and link to it
OrderedMap<std::string, Value> _values;
bool _isWhole = true;   // the file holds all of them
std::size_t _added = 0; // bytes, since it was last written as a whole

std::string LineOf(std::string_view key, const Value* value)
{
    JsonWriter json;
    json.BeginMap();
    json.Name("key");
    json.Text(key);
    if (value)
    {
        static constexpr const char* Kinds[] = {"whole", "real", "text"};
        json.Name(Kinds[value->index()]);
        if (auto whole = std::get_if<int>(value))
            json.Whole(*whole);
        else if (auto real = std::get_if<float>(value))
            json.Real(*real);
        else
            json.Text(std::get<std::string>(*value));
    }
    json.EndMap();
    return std::string(json.Written());
}

void ReadLine(const std::string& line)
{
    const JsonDocument document(line);
    const Json* key = document.Root().Find("key");
    if (!key || !key->Is(Json::Type::Text))
        throw std::runtime_error("the key is missing");

    const Json* whole = document.Root().Find("whole");
    const Json* real = document.Root().Find("real");
    const Json* text = document.Root().Find("text");
    if (whole && whole->Is(Json::Type::Whole) && std::in_range<int>(whole->Whole()))
        _values[key->Text()] = static_cast<int>(whole->Whole());
    else if (real && real->Is(Json::Type::Real))
        _values[key->Text()] = static_cast<float>(real->Real());
    else if (text && text->Is(Json::Type::Text))
        _values[key->Text()] = std::string(text->Text());
    else if (whole || real || text)
        throw std::runtime_error("the value is of another kind than it says");
    else
        _values.Remove(key->Text());
}

void WriteAll()
{
    std::string lines;
    for (const auto& [key, value] : _values)
        (lines += LineOf(key, &value)) += '\n';
    try
    {
        Files::Write(_file, lines);
        _isWhole = true;
        _added = 0;
    }
    catch (const std::exception& error)
    {
        LogError("[Preferences] are not kept: {}", error.what());
        _isWhole = false;
    }
}

// What can't be read would go with the next change. A link goes aside as such: where it leads,
// there may be something else than options.
void SetAside()
{
    try
    {
        std::filesystem::rename(_name, Files::Path(_name) += ".damaged");
        Preferences::WereSetAside = true;
    }
    catch (const std::exception& error)
    {
        LogError("[Preferences] can't be set aside: {}", error.what());
    }
    _file = _name;
}

void Open()
{
    auto name = Files::PersistentFolder() / "preferences.jsonl";
    if (name == _name)
        return;
    _file = _name = std::move(name);
    _values.Clear();
    _isWhole = true;
    std::error_code error;
    const auto kind = std::filesystem::symlink_status(_name, error).type();
    if (kind == std::filesystem::file_type::not_found)
        return;

    constexpr int MostFaults = 100; // then it is another file, and may have millions
    std::size_t lineCount = 0;
    int faultCount = 0;
    try
    {
        if (kind == std::filesystem::file_type::symlink)
            _file = std::filesystem::canonical(_name);
        for (const auto& line : Files::ReadLines(_file))
            try
            {
                ++lineCount;
                ReadLine(line);
            }
            catch (const std::exception& error)
            {
                LogWarning("[Preferences] line {} is left out: {}", lineCount, error.what());
                if (++faultCount == MostFaults)
                    break;
            }
    }
    catch (const std::exception& error)
    {
        LogError("[Preferences] cannot be read: {}", error.what());
        ++faultCount;
    }
    if (faultCount > 0)
        SetAside();
    if (lineCount > _values.Size())
        WriteAll();
}

// A game may run for weeks, and the next start refuses a file that has grown without end.
void Append(std::string_view key, const Value* value)
{
    constexpr std::size_t MostAdded = 1 << 20; // bytes
    const std::string line = LineOf(key, value);
    if (!_isWhole || (_added += line.size()) > MostAdded)
        return WriteAll();
    try
    {
        Files::AppendLine(_file, line);
        FileWriter::Run([file = _file] { Files::Sync(file); }); // for a power cut
    }
    catch (const std::exception& error)
    {
        LogError("[Preferences] '{}' is not kept: {}", key, error.what());
        _isWhole = false;
    }
}

template <class T> const T* Find(std::string_view key)
{
    Open();
    const Value* value = _values.Find(key);
    return value ? std::get_if<T>(value) : nullptr;
}

void SetValue(std::string_view key, Value value)
{
    Open();
    const Value* old = _values.Find(key);
    if (old && *old == value && _isWhole)
        return;
    _values[key] = value;
    Append(key, &value);
}
} // namespace

int Preferences::Whole(std::string_view key, int otherwise)
{
    auto value = Find<int>(key);
    return value ? *value : otherwise;
}

float Preferences::Real(std::string_view key, float otherwise)
{
    auto value = Find<float>(key);
    return value ? *value : otherwise;
}

std::string Preferences::Text(std::string_view key, std::string_view otherwise)
{
    auto value = Find<std::string>(key);
    return value ? *value : std::string(otherwise);
}

bool Preferences::Flag(std::string_view key, bool otherwise) { return Whole(key, otherwise) == 1; }

bool Preferences::Has(std::string_view key)
{
    Open();
    return _values.Contains(key);
}

void Preferences::Set(std::string_view key, int value) { SetValue(key, value); }
void Preferences::Set(std::string_view key, float value) { SetValue(key, value); }
void Preferences::Set(std::string_view key, std::string_view value)
{
    SetValue(key, std::string(value));
}

void Preferences::Delete(std::string_view key)
{
    if (!Has(key))
        return;
    _values.Remove(key);
    Append(key, nullptr);
}

void Preferences::DeleteAll()
{
    Open();
    _values.Clear();
    WriteAll();
}
