#include "engine/core/Json.h"

#include "engine/core/Utf8.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

const Json* Json::Find(std::string_view name) const
{
    if (Is(Type::Map))
        for (const Json& member : *this)
            if (member._name == name)
                return &member;
    return nullptr;
}

class JsonParser
{
public:
    JsonParser(std::string& text, std::vector<JsonDocument::Value>& values)
        : _at(text.data()), _end(_at + text.size()), _lineBegin(_at), _values(values)
    {
        ReadValue({}, 0);
        if (Next() || _at != _end)
            Fail("nothing may follow the value");
    }

private:
    static constexpr int MaxDepth = 200; // a reply from outside must not exhaust the stack

    [[noreturn]] void Fail(const char* reason) const
    {
        throw std::runtime_error("line " + std::to_string(_line) + ", column " +
                                 std::to_string(_at - _lineBegin + 1) + ": " + reason);
    }

    char Next() // the next character that counts; 0 at the end
    {
        for (; _at != _end && (*_at == ' ' || *_at == '\n' || *_at == '\r' || *_at == '\t'); ++_at)
            if (*_at == '\n')
                ++_line, _lineBegin = _at + 1;
        return _at == _end ? '\0' : *_at;
    }

    bool Take(char expected) { return Next() == expected && ++_at; }

    void ReadValue(std::string_view name, int depth)
    {
        // By number, as the list moves while it grows.
        auto place = _values.size();
        JsonDocument::Value value;
        value._name = name;
        switch (char first = Next())
        {
        case '{':
        case '[':
            value._type = first == '{' ? Json::Type::Map : Json::Type::List;
            _values.push_back(value);
            ReadInside(first == '{', depth + 1);
            _values[place]._span = static_cast<std::uint32_t>(_values.size() - place);
            return;
        case '"':
        {
            auto text = ReadText();
            value._type = Json::Type::Text;
            value._text = text.data();
            value._length = static_cast<std::uint32_t>(text.size());
            break;
        }
        case 't':
        case 'f':
            value._type = Json::Type::Bool;
            value._whole = first == 't';
            ReadWord(first == 't' ? "true" : "false");
            break;
        case 'n':
            ReadWord("null");
            break;
        default:
            ReadNumber(value);
        }
        _values.push_back(value);
    }

    void ReadInside(bool isMap, int depth)
    {
        const char end = isMap ? '}' : ']';
        ++_at;
        if (depth > MaxDepth)
            Fail("nested too deeply");
        if (Take(end))
            return;
        do
        {
            std::string_view name;
            if (isMap)
            {
                if (Next() != '"')
                    Fail("a name in quotes is missing");
                name = ReadText();
                if (!Take(':'))
                    Fail("':' is missing");
            }
            ReadValue(name, depth);
        } while (Take(','));
        if (!Take(end))
            Fail(isMap ? "',' or '}' is missing" : "',' or ']' is missing");
    }

    void ReadWord(std::string_view word)
    {
        if (std::string_view(_at, _end - _at).substr(0, word.size()) != word)
            Fail("a value is missing");
        _at += word.size();
    }

    void ReadNumber(Json& value)
    {
        const char* digits = _at + (_at != _end && *_at == '-');
        if (digits == _end || *digits < '0' || *digits > '9')
            Fail("a value is missing");
        value._type = Json::Type::Whole;
        auto read = std::from_chars(_at, _end, value._whole);
        if (read.ec != std::errc{} || (read.ptr != _end && std::strchr(".eE", *read.ptr)))
        {
            value._type = Json::Type::Real;
            read = std::from_chars(_at, _end, value._real);
            if (read.ec != std::errc{})
                Fail("the number is out of range");

            // Some editors write 500.0 where they mean 500.
            constexpr double MostExact = 9007199254740992; // 2^53
            if (const double real = value._real;
                real == std::trunc(real) && std::abs(real) < MostExact && !std::signbit(real))
            {
                value._type = Json::Type::Whole;
                value._whole = static_cast<std::int64_t>(real);
            }
        }
        _at += read.ptr - _at;
    }

    // Unescapes in place: what is meant is never longer than what is written.
    std::string_view ReadText()
    {
        char* begin = ++_at;
        char* to = begin;
        for (; _at != _end && *_at != '"'; ++_at)
        {
            if (static_cast<unsigned char>(*_at) < ' ')
                Fail("a text must end in its line");
            if (*_at != '\\')
                *to++ = *_at;
            else
                ReadEscape(to);
        }
        if (_at == _end)
            Fail("a text does not end");
        ++_at;
        return {begin, static_cast<std::size_t>(to - begin)};
    }

    void ReadEscape(char*& to)
    {
        static constexpr std::string_view Written = "\"\\/bfnrt", Meant = "\"\\/\b\f\n\r\t";
        if (++_at == _end)
            Fail("a text does not end");
        if (auto place = Written.find(*_at); place != Written.npos)
        {
            *to++ = Meant[place];
            return;
        }
        auto code = ReadCode();
        if (code >= 0xD800 && code < 0xDC00 && _end - _at > 2 && _at[1] == '\\' && _at[2] == 'u')
        {
            _at += 2;
            auto second = ReadCode();
            const bool isPair = second >= 0xDC00 && second < 0xE000;
            code = isPair ? 0x10000 + ((code - 0xD800) << 10) + (second - 0xDC00) : 0xFFFD;
        }
        std::string meant;
        AppendCharacter(meant, code);
        to = std::copy(meant.begin(), meant.end(), to);
    }

    std::uint32_t ReadCode() // at the 'u' of \u0041; leaves the last digit to the caller
    {
        std::uint32_t code = 0;
        if (*_at != 'u' || _end - _at < 5 ||
            std::from_chars(_at + 1, _at + 5, code, 16).ptr != _at + 5)
            Fail("no such escape");
        _at += 4;
        return code;
    }

    char* _at;
    char* _end;
    char* _lineBegin;
    int _line = 1;
    std::vector<JsonDocument::Value>& _values;
};

JsonDocument::JsonDocument(std::string text) : _text(std::move(text))
{
    _values.reserve(_text.size() / 16 + 1);
    JsonParser(_text, _values);
}

// ------------------------------------------------------------------------------------- writing

char* JsonWriter::Room(std::size_t length)
{
    if (_length + length > _room)
    {
        _room = std::max(_length + length, _room * 2);
        auto larger = std::make_unique_for_overwrite<char[]>(_room);
        std::copy_n(_text.get(), _length, larger.get());
        _text = std::move(larger);
    }
    return _text.get() + _length;
}

char* JsonWriter::Begin(std::size_t length)
{
    char* at = Room(length + 1);
    const char last = _length == 0 ? '{' : at[-1];
    if (last != '{' && last != '[' && last != ':')
        *at++ = ',';
    return at;
}

void JsonWriter::Add(std::string_view piece)
{
    char* end = std::copy(piece.begin(), piece.end(), Begin(piece.size()));
    _length = static_cast<std::size_t>(end - _text.get());
}

template <class T> void JsonWriter::AddDigits(T value)
{
    constexpr std::size_t Most = 32;
    char* at = Begin(Most);
    _length = static_cast<std::size_t>(std::to_chars(at, at + Most, value).ptr - _text.get());
}
template void JsonWriter::AddDigits(std::int64_t);
template void JsonWriter::AddDigits(double);
template void JsonWriter::AddDigits(float);

void JsonWriter::Text(std::string_view text)
{
    constexpr std::string_view LongestEscape = "\\u0000";
    char* at = Begin(text.size() * LongestEscape.size() + 2);
    *at++ = '"';
    for (char c : text)
        if (c == '"' || c == '\\')
        {
            *at++ = '\\';
            *at++ = c;
        }
        else if (static_cast<unsigned char>(c) < ' ')
        {
            static constexpr char Digits[] = "0123456789abcdef";
            for (char piece : {'\\', 'u', '0', '0', Digits[c >> 4], Digits[c & 15]})
                *at++ = piece;
        }
        else
            *at++ = c;
    *at++ = '"';
    _length = static_cast<std::size_t>(at - _text.get());
}

void JsonWriter::Name(std::string_view name)
{
    Text(name);
    *Room(1) = ':';
    ++_length;
}
